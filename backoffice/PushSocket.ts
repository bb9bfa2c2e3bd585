/*
 * Pushes notifications to clients over web sockets. A socket belongs to nobody until its first
 * message names a user with the right session key; then it joins a map of sockets to logon IDs,
 * which both waking and cutting search. The map outlasts a reset, so older sockets also hear from
 * the new deployment.
 */
import type { IncomingMessage } from 'node:http';
import type { Duplex } from 'node:stream';
import { type WebSocket, WebSocketServer } from 'ws';
import type { State } from './BackOffice.ts';
import { jsonBody, text } from './check.ts';
import { decode } from './credential.ts';
import type { Deployment, Notification } from './deployment/Deployment.ts';
import { legible, note } from './record.ts';

const PATIENCE = 5000;
const NOT_SIGNED_IN = 4401;

const greetingBody = jsonBody({ user: text, sessionKey: text });

/** Who greets, if that is a crew member with the right session key. The user name arrives percent-encoded. */
function greeter(greeting: Buffer, deployment: Deployment): string | undefined {
  try {
    const { user, sessionKey } = greetingBody.read(greeting);
    // Gives back the member's own spelling, since `identify` ignores letter case but `cut` and
    // `wake` compare exactly: "CREW1" is kept as "crew1".
    return deployment.identify(decode(user) ?? '', 'sessionKey', sessionKey)?.logonID;
  } catch {
    return undefined;
  }
}

/** Wakes clients through web sockets. A client's first message says who it is. */
export class PushSocket {
  readonly #server = new WebSocketServer({ noServer: true, maxPayload: 4096 });
  readonly #users = new Map<WebSocket, string>();

  connect(request: IncomingMessage, stream: Duplex, head: Buffer, { deployment, requests }: State): void {
    this.#server.handleUpgrade(request, stream, head, (socket) => {
      const record = note(requests, request);
      const admit = (user?: string) => {
        record.status = user ? 101 : NOT_SIGNED_IN;
        record.user = user;
        if (user) this.#users.set(socket, user);
        else socket.close(NOT_SIGNED_IN, 'The user or the session key is wrong or missing.');
      };
      // The timer passes no user, so a client silent for 5000 ms is turned away like one with a
      // wrong key.
      const timer = setTimeout(admit, PATIENCE);
      socket.once('message', (greeting: Buffer) => {
        clearTimeout(timer);
        record.body = legible(greeting);
        admit(greeter(greeting, deployment));
      });
      // Without a listener, an `error` event would be thrown and could end the process.
      socket.on('error', () => socket.terminate());
      socket.on('close', () => {
        // A client that leaves before its greeting must not be judged later by the timer.
        clearTimeout(timer);
        this.#users.delete(socket);
      });
    });
  }

  cut(logonID: string): void {
    for (const [socket, user] of this.#users) {
      if (user === logonID) socket.terminate();
    }
  }

  wake(logonID: string, notification: Notification): void {
    for (const [socket, user] of this.#users) {
      // One user may have several sockets, and each gets the notification.
      if (user === logonID) socket.send(JSON.stringify(notification));
    }
  }
}
