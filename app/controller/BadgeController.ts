import { app } from 'Mobile/app';
import { getStore } from 'Mobile/store/getStore';
import { Controller } from 'framework/application/Controller';
import { followRecords } from 'framework/data/followRecords';
import { device } from 'platform/Device';
import { push } from 'platform/Push';

/** On Windows, the icon of the installed client says how many orders the crew has while a user is signed in. */
export class BadgeController extends Controller {
  #isUserSignedOn = false;

  override init(): void {
    if (device.system !== 'Windows') return;
    const orders = getStore('TaskDetailStore');
    followRecords(orders, () => {
      if (this.#isUserSignedOn) push.setBadge(orders.count);
    });
    app.on('appActivated', () => {
      this.#isUserSignedOn = true;
    });
    app.on('signoffCleanup', () => {
      this.#isUserSignedOn = false;
      push.setBadge(0);
    });
  }
}
