import { app } from 'Mobile/app';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { Queue } from 'Morlan/mobile/comm/Queue';
import { text } from 'Morlan/mobile/common/Localization';
import { askYesNo, showAlert } from 'framework/ui/MessageBox';
import { hideAllBusyMask, hideMask, showMask } from 'framework/ui/masks';
import { logFailure } from 'platform/log';
import { formsBeingLocated } from './forms/formsBeingSent';
import { Login } from './Login';
import { type ExtendedData, SignOnForm } from './SignOnForm';
import { Timesheet } from './Timesheet';
import { UserRecord } from './UserRecord';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** The crew member wants to sign off. On a phone that has been confirmed. */
    performLogout: [];
  }
}

/** Messages on their way get so many times so many milliseconds to reach the server. */
const QUEUE_CHECKS = { count: 3, interval: 1000 };

const SIGN_OFF = 'sign-off';

/** What comes between the downloads of a sign-in and its message to the server, and before that of a sign-off. */
export const ExtendedLogOnOff = new (class ExtendedLogOnOff {
  readonly logOnForm = new SignOnForm({
    name: 'LogOn',
    send(extendedData) {
      showMask('screen', { text: text('SignInMask') });
      Login.loginRequest(extendedData);
      return true;
    },
    fail() {
      hideAllBusyMask();
      Login.fire('showLoginPane');
      showAlert(text('ErrorHeader'), text('SynchronizationErrorMsg'));
    },
  });

  readonly logOffForm = new SignOnForm({
    name: 'LogOff',
    send: (extendedData) => {
      this.#signOff(extendedData);
      // The server may refuse the sign-off, and then it can be sent again.
      return false;
    },
    fail: refuseSignOff,
  });

  #logOff: Promise<void> | undefined;
  /** The crew member has agreed to lose changes of timesheets. One that the server refuses later isn't among them. */
  #areChangesGivenUp = false;

  start(): void {
    app.on('performLogin', () => this.performLogOn());
    app.on('performLogout', () => this.performLogOff());
  }

  /** A session that goes on has had its form. */
  performLogOn(): void {
    if (Login.isResuming() || !this.logOnForm.isConfigured) {
      Login.loginRequest();
      return;
    }
    this.logOnForm.open();
    hideMask('screen');
  }

  /** Signs off once the server has everything that was done; else the crew member stays signed in. */
  performLogOff(): void {
    this.#logOff ??= this.#confirmLogOff().finally(() => {
      this.#logOff = undefined;
    });
  }

  async #confirmLogOff(): Promise<void> {
    const hasForm = this.logOffForm.isConfigured;
    this.#areChangesGivenUp = Timesheet.promptUnsavedTimesheet();
    if (needsConfirmation(hasForm) && !(await confirmsSignOut())) return;
    if (hasForm) this.logOffForm.open();
    else await this.#signOff();
  }

  async #signOff(extendedData?: ExtendedData): Promise<void> {
    if (Timesheet.beginLogOff({ areChangesGivenUp: this.#areChangesGivenUp })) {
      await new Promise<void>((resolve) => app.fire('openInlineTimesheet', resolve));
    }
    showMask('screen', { work: SIGN_OFF, text: text('SignOutMask') });
    try {
      if ((await isQueueEmptied()) && Comm.getNetworkConnectivity()) {
        await UserRecord.sendUserDetails(false);
        await Login.submitLogOff(extendedData);
        return;
      }
    } catch (failure) {
      logFailure('ExtendedLogOnOff.signOff', failure);
    }
    hideMask('screen', SIGN_OFF);
    refuseSignOff();
  }
})();

async function refuseSignOff(): Promise<void> {
  await showAlert(text('ErrorHeader'), text('SignOutWithMessages'));
  Login.fire('logOffFailed');
}

/** On a phone the crew member has been asked, and a form can be cancelled. Neither says that something will be lost. */
const needsConfirmation = (hasForm: boolean): boolean =>
  Timesheet.promptUnsavedTimesheet() || !(hasForm || app.profile?.name === 'Phone');

async function confirmsSignOut(): Promise<boolean> {
  const question = Timesheet.promptUnsavedTimesheet() ? 'TimesheetLogOffWarning' : 'ConfirmSignOutMsg';
  return (await askYesNo(text('ConfirmSignOut'), text(question))) === 'yes';
}

/** Once only the crew member's time is left to be sent, the next answer counts, however late or early it comes. */
async function isQueueEmptied(): Promise<boolean> {
  let hasFailed = false;
  const stopListening = Timesheet.on('unsent', () => {
    hasFailed = true;
  });
  try {
    for (let check = 1; ; check++) {
      await new Promise((resolve) => setTimeout(resolve, QUEUE_CHECKS.interval));
      // A form that waits for its position isn't in the queue yet.
      if (formsBeingLocated.size) return false;
      if (!Queue.allCount()) return true;
      const isAnswerDue = Timesheet.isLastToSend() && Comm.getNetworkConnectivity();
      if (isAnswerDue ? hasFailed : check >= QUEUE_CHECKS.count) return false;
      // After an earlier failure the queue may pause for minutes.
      if (isAnswerDue) Comm.restartTimer();
    }
  } finally {
    stopListening();
  }
}
