import { app } from 'Mobile/app';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { Queue } from 'Morlan/mobile/comm/Queue';
import { text } from 'Morlan/mobile/common/Localization';
import { askYesNo, showAlert } from 'framework/ui/MessageBox';
import { busyMask, hideAllBusyMask, hideMask, showMask } from 'framework/ui/masks';
import { logFailure } from 'platform/log';
import { Login } from './Login';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** The crew member wants to sign off. On a phone that has been confirmed. */
    performLogout: [];
  }
}

type Task = () => Promise<unknown>;

/** After so many milliseconds a phase that still runs may be waiting for the crew, which a mask would keep out. */
const MASK_PATIENCE = 200;

/** Messages on their way get so many times so many milliseconds to reach the server. */
const QUEUE_CHECKS = { count: 3, interval: 1000 };

const SIGN_OFF = 'sign-off';

/** What comes between the downloads of a sign-in and its message to the server, and before that of a sign-off. */
export const ExtendedLogOnOff = new (class ExtendedLogOnOff {
  /** Done side by side; the log-on needs all of them. */
  readonly #logOnTasks: readonly Task[] = [];
  #logOff: Promise<void> | undefined;

  start(): void {
    app.on('performLogin', () => this.performLogOn());
    app.on('performLogout', () => this.performLogOff());
  }

  async performLogOn(): Promise<void> {
    if (await this.performPreLogOnOff('LogOn', this.#logOnTasks)) {
      await Login.loginRequest();
      return;
    }
    hideAllBusyMask();
    Login.fire('showLoginPane');
    showAlert(text('ErrorHeader'), text('SynchronizationErrorMsg'));
  }

  /** Signs off once the server has everything that was done; else the crew member stays signed in. */
  performLogOff(): Promise<void> {
    this.#logOff ??= this.#tryLogOff().finally(() => {
      this.#logOff = undefined;
    });
    return this.#logOff;
  }

  /** Gives whether all tasks have succeeded. The mask of the screen is off while they last, and on again afterwards. */
  async performPreLogOnOff(phase: 'LogOn' | 'LogOff', tasks: readonly Task[]): Promise<boolean> {
    const mask = busyMask('screen');
    const timer = setTimeout(() => mask && hideMask('screen', mask.work), MASK_PATIENCE);
    try {
      await Promise.all(tasks.map((task) => task()));
      if (mask) showMask('screen', mask);
      return true;
    } catch (failure) {
      logFailure(`ExtendedLogOnOff.performPreLogOnOff (Pre-${phase})`, failure);
      return false;
    } finally {
      clearTimeout(timer);
    }
  }

  async #tryLogOff(): Promise<void> {
    const isConfirmed = app.profile?.name === 'Phone' || (await confirmsSignOut());
    if (!isConfirmed) return;
    showMask('screen', { work: SIGN_OFF, text: text('SignOutMask') });
    if ((await isQueueEmptied()) && Comm.getNetworkConnectivity()) {
      await Login.submitLogOff();
      return;
    }
    hideMask('screen', SIGN_OFF);
    showAlert(text('ErrorHeader'), text('SignOutWithMessages'));
  }
})();

async function confirmsSignOut(): Promise<boolean> {
  return (await askYesNo(text('ConfirmSignOut'), text('ConfirmSignOutMsg'))) === 'yes';
}

async function isQueueEmptied(): Promise<boolean> {
  for (let check = 0; check < QUEUE_CHECKS.count; check++) {
    await new Promise((resolve) => setTimeout(resolve, QUEUE_CHECKS.interval));
    if (!Queue.allCount()) return true;
  }
  return false;
}
