/*
 * Checks what stays on the phone's screen during an emergency and what has to wait until it is
 * over. An emergency begins with a countdown, which is either called off or ends in the lock
 * screen; forced log-offs and alerts that come meanwhile are held back. The set-up runs once, so
 * each test has to end its emergency itself.
 */
import { app } from 'Mobile/app';
import { getStore } from 'Mobile/store/getStore';
import { Emergency } from 'Morlan/mobile/logic/Emergency';
import { Login } from 'Morlan/mobile/logic/Login';
import { showAlert } from 'framework/ui/MessageBox';
import { beforeAll, expect, test, vi } from 'vitest';
import { emptyDevice } from '../orders/support';
import { shown, startPhone } from './support';

beforeAll(async () => {
  await startPhone();
  // The release is dropped, so the queue stays held and the emergency remains unconfirmed on the
  // lock screen.
  await emptyDevice();
  getStore('UserSessionStore').add({ LoginID: 'crew1' });
});

test('nothing that happens by itself takes the countdown or the lock screen away', async () => {
  const submitLogOff = vi.spyOn(Login, 'submitLogOff').mockResolvedValue(false);
  const closePanels = () => app.getController('TaskController')!.closePanels();
  const dialog = () => document.querySelector('dialog');
  app.fire('emergencyTap');
  app.fire('forceLogOff', 'notice');
  closePanels();
  expect(shown('emergencypanel')).toBe('Emergency Your emergency is reported in 00:10 Cancel');
  Emergency.setEmergency();
  closePanels();
  // A dialog opened by a promise or a zero timeout would be there after this turn, so its absence
  // means something.
  await new Promise((resolve) => setTimeout(resolve));
  expect([shown('emergencypanel'), shown('lockscreenpane'), dialog()]).toEqual([
    undefined,
    expect.stringContaining('The server has not confirmed your emergency yet.'),
    null,
  ]);
  Emergency.clearEmergency();
  await vi.waitFor(() => expect(dialog()?.textContent).toContain('The server has ended your session'));
  dialog()!.querySelector('button')!.click();
  await vi.waitFor(() => expect(submitLogOff).toHaveBeenCalledOnce());
  expect(shown('lockscreenpane')).toBeUndefined();

  // That sign-off has failed. A refusal in another emergency doesn't bring it again.
  app.fire('emergencyTap');
  app.fire('forceLogOff');
  Emergency.callOff();
  await new Promise((resolve) => setTimeout(resolve));
  expect(dialog()).toBeNull();
});

test('a message that comes while an emergency counts down opens afterwards', async () => {
  const dialog = () => document.querySelector('dialog');
  // An alert opens as soon as the countdown ends either way, even over a set emergency, whereas
  // the forced log-off above waits until the emergency is cleared.
  for (const end of [() => Emergency.callOff(), () => Emergency.setEmergency()]) {
    app.fire('emergencyTap');
    // Not awaited yet: it settles only after the button is clicked.
    const answer = showAlert('', 'An order was withdrawn');
    expect(dialog()).toBeNull();
    end();
    expect(dialog()?.textContent).toContain('An order was withdrawn');
    dialog()!.querySelector('button')!.click();
    await answer;
  }
  Emergency.clearEmergency();
});
