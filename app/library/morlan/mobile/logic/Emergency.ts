import { PRIORITY } from 'Mobile/model/MessageQueueLowPriorityModel';
import { getStore } from 'Mobile/store/getStore';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { Queue } from 'Morlan/mobile/comm/Queue';
import { isOutage, type ServerResponse } from 'Morlan/mobile/comm/request';
import { Logger } from 'Morlan/mobile/common/Logger';
import { resource } from 'Morlan/mobile/common/utilities/address';
import { isRequestNotAuthorize } from 'Morlan/mobile/common/utilities/serverMessages';
import { sentFrom } from 'Morlan/mobile/common/utilities/submission';
import { getCurrentTimestamp } from 'Morlan/mobile/common/utilities/timestamps';
import { toMessageText } from 'Morlan/mobile/common/utilities/toMessageText';
import { Observable } from 'framework/events/Observable';
import { changeSession, currentUser, getSession } from './login/session';

declare module 'Morlan/mobile/comm/Comm' {
  interface CommEvents {
    setEmergencyResponse: AttemptOutcome;
    clearEmergencyResponse: AttemptOutcome;
    emergencyFailure: Refusal;
  }
}

const SECONDS_BEFORE_EMERGENCY = 10;

/** After so many milliseconds without the server's answer the message is tried again. */
const URGING_INTERVAL = 30_000;

/** Milliseconds before the end of an emergency is sent again, at first and at most: it ends the photo that is under way. */
const END_PAUSE = { FIRST: 30_000, LONGEST: 600_000 };

const CALLBACKS = { Emergency: 'setEmergencyResponse', ClearEmergency: 'clearEmergencyResponse' } as const;
type Message = keyof typeof CALLBACKS;

/**
 * The crew member is in danger. What the screen makes of it hangs on events, so that the alarm goes out whatever fails
 * there.
 */
export const Emergency = new (class Emergency extends Observable {
  declare readonly events: {
    /** So many seconds are left to call it off. */
    countdown: [seconds: number];
    /** Nobody may use the device until the crew member is safe. */
    raised: [];
    /** The server takes the alarm only after another sign-in, which the crew member can't make on a locked device. */
    signInNeeded: [];
    /** The server knows of it. */
    confirmed: [];
    /** It was called off, or the crew member is safe. */
    ended: [];
  };

  #isUnderWay = false;
  #countdown: ReturnType<typeof setInterval> | undefined;
  /** Runs until the server has confirmed the emergency. */
  #urging: ReturnType<typeof setInterval> | undefined;
  /** So that a server that refuses everything is asked once in each interval. */
  #isSignInDue = false;
  #endTimer: ReturnType<typeof setTimeout> | undefined;
  #endPause = END_PAUSE.FIRST;

  start(): void {
    Queue.on('messageQueued', () => this.urge());
    Comm.on('setEmergencyResponse', (isSuccessful, response) => {
      if (!isSuccessful || isWebPage(response)) {
        if (isRequestNotAuthorize(response)) this.#askForSignIn();
        return;
      }
      Logger.info('Successfully set emergency state.');
      // An earlier emergency is still to be cleared: the answer is for that one.
      if (this.#urging && !isWaiting('ClearEmergency')) this.#confirm();
    });
    Comm.on('clearEmergencyResponse', (isSuccessful, response) => {
      if (isSuccessful) {
        Logger.info('Successfully cleared emergency state');
        this.#forgetEnd();
      } else if (!isOutage(response.status) && !getSession()?.data.IsInEmergency) {
        // Where the credential is refused, each further try would sign the crew out.
        changeSession({ IsEmergencyEndRefused: !isRequestNotAuthorize(response) });
        if (!isWaiting('ClearEmergency')) this.repeatEnd();
      }
    });
    Comm.on('emergencyFailure', ({ responseText }) => {
      Logger.error(`Failed changing emergency state: [${responseText}]`);
    });
  }

  /** An emergency is raised, or about to be. */
  get isUnderWay(): boolean {
    return this.#isUnderWay;
  }

  /** Raises the emergency in ten seconds, unless it is called off. */
  countDown(): void {
    if (this.#isUnderWay) return;
    this.#isUnderWay = true;
    changeSession({ IsEmergencyUnconfirmed: true });
    let left = SECONDS_BEFORE_EMERGENCY;
    const end = Date.now() + left * 1000;
    this.#countdown = setInterval(() => {
      // The timers of a sleeping page stand still, and a clock can be set back.
      left = Math.min(left - 1, Math.ceil((end - Date.now()) / 1000));
      if (left > 0) this.fire('countdown', left);
      else this.setEmergency();
    }, 1000);
    this.fire('countdown', left);
  }

  callOff(): void {
    if (this.#countdown) this.#end();
  }

  /** The lock screen, the session's mark and the message come in one turn. */
  setEmergency(): void {
    this.#stopTimers();
    this.#isUnderWay = true;
    Logger.info('Set Emergency.');
    // The alarm doesn't wait behind what the server refuses.
    const refusedEnds = getSession()?.data.IsEmergencyEndRefused ? waiting('ClearEmergency') : [];
    for (const message of refusedEnds) Queue.dequeueMessage(message);
    this.#forgetEnd();
    changeSession({ IsInEmergency: true });
    this.fire('raised');
    this.#isSignInDue = true;
    this.#urging = setInterval(() => {
      this.#isSignInDue = true;
      this.urge();
    }, URGING_INTERVAL);
    send('Emergency');
  }

  clearEmergency(): void {
    Logger.info('Clear Emergency.');
    changeSession({ IsInEmergency: false });
    // It goes at once, whatever was to be tried again first.
    Queue.once('messageQueued', () => Comm.getNetworkConnectivity() && Comm.restartTimer());
    send('ClearEmergency');
    this.#end();
  }

  /** If the server has refused the end of the last emergency, it is sent again later: the desk may still be sending help. */
  repeatEnd(): void {
    if (!getSession()?.data.IsEmergencyEndRefused) return;
    clearTimeout(this.#endTimer);
    this.#endTimer = setTimeout(() => isWaiting('ClearEmergency') || send('ClearEmergency'), this.#endPause);
    this.#endPause = Math.min(2 * this.#endPause, END_PAUSE.LONGEST);
  }

  /** Fulfilled as soon as no emergency is raised or about to be. */
  async whenOver(): Promise<void> {
    if (this.#isUnderWay) await new Promise<void>((resolve) => this.once('ended', resolve));
  }

  /** Lets the message go at once, whatever was to be tried again first. One that was refused for good is sent anew. */
  urge(): void {
    if (!this.#urging || !Comm.getNetworkConnectivity()) return;
    if (isWaiting('Emergency')) Comm.restartTimer();
    else send('Emergency');
  }

  #forgetEnd(): void {
    clearTimeout(this.#endTimer);
    this.#endPause = END_PAUSE.FIRST;
    changeSession({ IsEmergencyEndRefused: false });
  }

  #askForSignIn(): void {
    if (!this.#urging || !this.#isSignInDue) return;
    this.#isSignInDue = false;
    this.fire('signInNeeded');
  }

  #confirm(): void {
    this.#stopTimers();
    changeSession({ IsEmergencyUnconfirmed: false });
    this.fire('confirmed');
  }

  #end(): void {
    this.#stopTimers();
    this.#isUnderWay = false;
    changeSession({ IsEmergencyUnconfirmed: false });
    this.fire('ended');
  }

  #stopTimers(): void {
    clearInterval(this.#countdown);
    clearInterval(this.#urging);
    this.#countdown = undefined;
    this.#urging = undefined;
  }
})();

/** A proxy answers so in place of the server, which may never have got the message. */
const isWebPage = ({ responseText }: ServerResponse) => /^\s*<(!doctype|html)/i.test(responseText);

const waiting = (message: Message) => getStore('MessageHiStore').findAllRecords('callbackEvent', CALLBACKS[message]);

const isWaiting = (message: Message) => waiting(message).length > 0;

function send(message: Message): void {
  const url = resource`users/${currentUser()}/state`;
  const body = toMessageText({ [message]: { ...sentFrom.numbers(), SubmittedAt: getCurrentTimestamp() } });
  Comm.queuePutRequest(url, body, {
    callbackEvent: CALLBACKS[message],
    failureEvent: 'emergencyFailure',
    priority: PRIORITY.high,
  });
}
