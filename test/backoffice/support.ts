/*
 * Puts a `BackOffice` behind a real HTTP server, so that tests reach it and its desk through one
 * origin.
 */
import { createServer } from 'node:http';
import type { AddressInfo, Socket } from 'node:net';
import { BackOffice } from '../../backoffice/BackOffice.ts';
import { Desk } from './Desk.ts';

/** Starts a back office of its own on a free port of this machine. */
export async function startBackOffice() {
  const office = new BackOffice();
  const server = createServer((request, response) =>
    office.handle(request, response, () => response.writeHead(404).end()),
  );
  server.on('upgrade', office.upgrade);
  const sockets = new Set<Socket>();
  server.on('connection', (socket) => sockets.add(socket));
  // With port 0 the system picks a free one, which `address()` knows only after listening has
  // begun.
  await new Promise<void>((ready) => server.listen(0, 'localhost', ready));
  const origin = `http://localhost:${(server.address() as AddressInfo).port}`;
  return {
    origin,
    desk: new Desk(origin),
    deployment: () => office.state.deployment,
    stop() {
      server.close();
      // `close` alone would wait for connections still open, such as upgraded ones.
      for (const socket of sockets) socket.destroy();
    },
  };
}
