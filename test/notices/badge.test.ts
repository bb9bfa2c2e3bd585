/*
 * Takes one order store through the same steps under each system and notes the last count that
 * each step hands to push.setBadge. The final removal empties the store for the next round.
 */
import { app } from 'Mobile/app';
import { BadgeController } from 'Mobile/controller/BadgeController';
import { getStore } from 'Mobile/store/getStore';
import { loadConfigs } from 'Morlan/mobile/common/config/loadConfigs';
import { device } from 'platform/Device';
import { push } from 'platform/Push';
import { expect, test, vi } from 'vitest';
import { configure, downloadConfiguration } from '../configuration/sample';

test('on Windows alone, the icon counts the orders on the list from the sign-in to the sign-off', async () => {
  configure(await downloadConfiguration());
  loadConfigs();
  const orders = getStore('TaskDetailStore');
  // The filter keeps one order off the list: after the second addition the store holds three, but
  // the badge says 2.
  orders.filters = [({ data }) => data.OrderNumber !== 'hidden'];
  const setBadge = vi.spyOn(push, 'setBadge').mockResolvedValue(true);
  for (const system of ['iOS', 'Windows'] as const) {
    Object.assign(device, { system });
    new BadgeController().init();
    const steps = {
      early: () => orders.add({ OrderNumber: 'a' }),
      signedIn: () => app.fire('appActivated'),
      added: () => orders.add([{ OrderNumber: 'b' }, { OrderNumber: 'hidden' }]),
      removed: () => orders.remove(orders.first!),
      signedOff: () => app.fire('signoffCleanup'),
      late: () => orders.removeAll(),
    };
    const counts = Object.entries(steps).map(([name, step]) => {
      setBadge.mockClear();
      step();
      return [name, setBadge.mock.lastCall?.[0]];
    });
    const expected = system === 'Windows' ? { added: 2, removed: 1, signedOff: 0 } : {};
    // A step that sets no badge gives undefined and drops out, while the 0 at the sign-off stays.
    // Signing in sets none, although a is there already.
    expect(Object.fromEntries(counts.filter(([, count]) => count !== undefined))).toEqual(expected);
  }
});
