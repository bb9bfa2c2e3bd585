import { app } from 'Mobile/app';
import { text } from 'Morlan/mobile/common/Localization';
import { showAlert } from 'framework/ui/MessageBox';
import { busyMask, hideAllBusyMask, hideMask, showMask } from 'framework/ui/masks';
import { logFailure } from 'platform/log';
import { Login } from './Login';

type Task = () => Promise<unknown>;

/** After so many milliseconds a phase that still runs may be waiting for the crew, which a mask would keep out. */
const MASK_PATIENCE = 200;

/** What comes between the downloads of a sign-in and its message to the server. */
export const ExtendedLogOnOff = new (class ExtendedLogOnOff {
  /** Done side by side; the log-on needs all of them. */
  readonly #logOnTasks: readonly Task[] = [];

  start(): void {
    app.on('performLogin', () => this.performLogOn());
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
})();
