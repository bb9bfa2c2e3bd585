/*
 * Drives a phone past the place of an order and checks that the order follows by itself: it goes
 * en route and on site as the crew comes nearer, and isn't begun again after its suspension. The
 * settings for the automatic steps and for the reports are made at the desk before the phone
 * opens. The positions are set in the browser, and the desk's record of requests tells which of
 * them were reported and when. From the gaps between these reports the test works out whether
 * distance or time has caused each.
 */
import { devices, type Page } from 'playwright';
import { expect } from 'vitest';
import { metresBetween, type Place } from '../../platform/metresBetween.ts';
import { DEVICES, signIn, tap } from '../../scripts/browser.js';
import { Desk } from '../backoffice/Desk.ts';
import { test } from './support/client.ts';
import { choose } from './support/filling.ts';
import { act } from './support/panels.ts';
import { stepsSent } from './support/stepsSent.ts';

const ANDROID = { ...DEVICES.phone, userAgent: devices['Pixel 7'].userAgent };
const METRES_PER_DEGREE = 111_195;

/** The emergency that leads the lists once those are left out that the crew hasn't acknowledged. */
const FIRST = '4190002';

/**
 * Seconds and metres, as the reckoning of the reasons below uses them.
 */
const INTERVALS = { GpsTimeInterval: 5, GpsDistanceInterval: 250 };

/** Drives to the south, past a place, from so many metres before it to so many behind it. */
async function drive(page: Page, { latitude, longitude }: Place, from: number, to: number): Promise<void> {
  // Both ends are included, so -1500 to -1500 sets one position and -1400 to -1100 sets four.
  // Negative metres lie to the north: -1500 / 111195 is about -0.0135 degrees, and taking that
  // away raises the latitude.
  for (let metres = from; metres <= to; metres += 100) {
    const passed = { latitude: latitude - metres / METRES_PER_DEGREE, longitude, accuracy: 10 };
    await page.context().setGeolocation(passed);
    await page.waitForTimeout(100);
  }
}

test('the orders of a crew follow it through the town, and so does the desk', async ({ open, server }) => {
  const desk = new Desk(new URL(server.address).origin);
  // Half an hour later, a regular order would lead the lists.
  await desk.reset(10, '2026-03-10T08:10:00');
  await desk.setMember('crew1', { AutoEnroute: true, AutoOnsite: true });
  await desk.configure('features', INTERVALS);
  const { PositionLatitude, PositionLongitude } = (await desk.order(FIRST)).Order.OrderData.BusinessRuleData;
  const place = { latitude: PositionLatitude, longitude: PositionLongitude };
  const reports = async () => {
    const sent = (await desk.requests()).filter(({ path }) => path.endsWith('/users/crew1/position'));
    return sent.map(({ body, at }) => ({ latitude: body.Latitude, longitude: body.Longitude, time: Date.parse(at) }));
  };

  const phone = await open(ANDROID);
  // The browser needs a position before the sign-in, so that the first report comes from far off.
  await drive(phone, place, -1500, -1500);
  await signIn(phone, server.address);
  await expect.poll(async () => (await reports()).length).toBeGreaterThan(0);
  await drive(phone, place, -1400, -1100);
  await phone.getByRole('button', { name: 'ON SITE' }).waitFor();

  await act(phone, 'Suspend');
  const notes = phone.getByRole('textbox', { name: 'Notes' });
  await notes.fill('The cable has to be ordered');
  // The crew is writing its notes while the position goes on. The steps that follow from the
  // position must neither close the form nor empty it.
  await drive(phone, place, -1000, -100);
  await expect.poll(() => stepsSent(desk)).toEqual([`204 ${FIRST} Enroute`, `204 ${FIRST} Onsite`]);
  expect(await notes.inputValue()).toBe('The cable has to be ordered');
  await choose(phone, 'Reason', 'Waiting for parts');
  await tap(phone, 'Submit');
  await expect.poll(async () => (await stepsSent(desk)).at(-1)).toBe(`204 ${FIRST} Suspend`);

  await drive(phone, place, 0, 500);
  await expect.poll(async () => (await stepsSent(desk)).length).toBeGreaterThan(3);
  // The first three steps are Enroute, Onsite and Suspend of this order. What comes after them
  // belongs to other orders, though the crew drives right over the place of the suspended one.
  expect((await stepsSent(desk)).slice(3).join()).not.toContain(FIRST);

  /** Why each report came. While the crew stands, only the time makes it tell again. */
  const reasons = async () => {
    const all = await reports();
    return all.slice(1).map((report, index) => {
      // The slice has dropped the first report, so the same index in the whole list gives the one
      // before.
      const before = all[index]!;
      if (metresBetween(before, report) >= INTERVALS.GpsDistanceInterval) return 'distance';
      // Half a second is allowed for, so more than 4500 ms count as time. A report after 100
      // metres and 2 seconds would have no reason and give 'none'.
      return report.time - before.time > INTERVALS.GpsTimeInterval * 1000 - 500 ? 'time' : 'none';
    });
  };
  // The drive is over, so a last report caused by time shows that the crew is standing and still
  // heard of.
  await expect.poll(async () => (await reasons()).at(-1)).toBe('time');
  expect(new Set(await reasons())).toEqual(new Set(['distance', 'time']));
});
