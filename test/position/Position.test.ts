/*
 * Tests when the position of a crew is reported to the desk, and when it sets off the automatic
 * steps. The geolocation of the browser is replaced: move changes place and hands a fix to the
 * callback that watchPosition was given. The mocked sendPutRequest turns each report into a short
 * string in reports, and the two app events go into steps. Reading through reported or taken
 * empties the list, so an expectation covers only what came since the last reading. Time is fake
 * and goes on through pass.
 */
import { app } from 'Mobile/app';
import { AuthController } from 'Mobile/controller/AuthController';
import { UserBusinessController } from 'Mobile/controller/UserBusinessController';
import { getStore } from 'Mobile/store/getStore';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { Login } from 'Morlan/mobile/logic/Login';
import { createUserSettingsInfo, getSession } from 'Morlan/mobile/logic/login/session';
import { Position } from 'Morlan/mobile/logic/Position';
import { Task } from 'Morlan/mobile/logic/Task';
import { UserBusiness } from 'Morlan/mobile/logic/UserBusiness';
import { backgroundLocation } from 'platform/BackgroundLocation';
import { device } from 'platform/Device';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { bring, emptyDevice, signIn, startOrders } from '../orders/support';

/**
 * One degree of latitude on a sphere with a radius of 6,371 km, about 111,195 metres. The crew
 * moves along a meridian only, so longitude needs no conversion.
 */
const METRES_PER_DEGREE = (6_371_000 * Math.PI) / 180;
const HOME = 54;

/** What the desk has got since it was last asked: "Location 120", with the metres from home. */
const reports: string[] = [];
const steps: string[] = [];
/** The clock goes on from test to test. */
let now = Date.now();
let place = { metres: 0, accuracy: 5 };
/**
 * Undefined while nobody watches the position; move then changes place without telling anybody.
 */
let tell: PositionCallback | undefined;

const present = () => {
  const latitude = HOME + place.metres / METRES_PER_DEGREE;
  return { coords: { latitude, longitude: -2, accuracy: place.accuracy } } as GeolocationPosition;
};

/** Brings the device so many metres away from home. */
async function move(metres: number, accuracy = 5): Promise<void> {
  place = { metres, accuracy };
  tell?.(present());
  // Advancing by 0 milliseconds lets due timers and pending promises run before the test goes on.
  await vi.advanceTimersByTimeAsync(0);
}

const pass = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);
const reported = () => reports.splice(0);
const taken = () => steps.splice(0);

function show(isShown: boolean): void {
  // Replaced before the event goes out, so that a listener that reads document.hidden finds the
  // new value.
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(!isShown);
  document.dispatchEvent(new Event('visibilitychange'));
}

beforeAll(async () => {
  await startOrders();
  app.start({ controllers: [AuthController, UserBusinessController] });
  Object.assign(device, { system: 'Android' });
  const { geolocation } = navigator;
  geolocation.watchPosition = (onFix) => {
    tell = onFix;
    return 1;
  };
  geolocation.clearWatch = () => {
    tell = undefined;
  };
  geolocation.getCurrentPosition = (onFix) => onFix(present());
  // The geolocation stubs above have to be in place before anything asks for a position.
  Position.start();
  for (const event of ['autoEnroute', 'autoOnsite'] as const) app.on(event, () => steps.push(event));
  vi.spyOn(Comm, 'sendPutRequest').mockImplementation(async (url, body) => {
    const { Latitude, EventType } = JSON.parse(body);
    expect(new URL(url).pathname).toBe('/ZVWeb/resources/users/crew%201/position');
    reports.push(`${EventType} ${Math.round((Latitude - HOME) * METRES_PER_DEGREE)}`);
    return { status: 204, statusText: '', responseText: '' };
  });
});

beforeEach(async () => {
  await emptyDevice();
  // Only the date, the timeouts and the intervals are faked; everything else goes on in real time.
  vi.useFakeTimers({ now, toFake: ['Date', 'setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] });
});

afterEach(async () => {
  Position.stopPositionService();
  // What was scheduled comes to its end.
  await pass(1000);
  // Read while the clock is still fake. After useRealTimers it would be the real time, and the
  // next test could start earlier than this one ended.
  now = Date.now();
  vi.useRealTimers();
});

/** Begins a session, in which the server wants reports after so many seconds and metres. */
async function begin(GpsTimeInterval: number, GpsDistanceInterval: number, automatic = false): Promise<void> {
  signIn({ LoginID: 'crew 1', GpsTimeInterval, GpsDistanceInterval });
  createUserSettingsInfo({ AutoEnroute: automatic, AutoOnsite: automatic });
  await move(0);
  // The last report of the test before is old.
  await pass(GpsTimeInterval);
  await move(0);
  // Strikes out the way, the reports and the steps that the preparation itself has caused, so that
  // the test begins with nothing.
  backgroundLocation.resetOdometer();
  reported();
  taken();
}

test('the desk hears of the crew after so many seconds, moved or not, and after so many metres', async () => {
  await begin(90, 100);
  await move(99);
  expect(reported()).toEqual([]);
  await move(101);
  expect(reported()).toEqual(['Location 101']);
  // Counts from the report at 101 metres. After 89 seconds and 49 metres neither limit is reached;
  // after 90 seconds the time is up, though the crew is only 50 metres further.
  await pass(89);
  await move(150);
  expect(reported()).toEqual([]);
  await pass(1);
  await move(151);
  expect(reported()).toEqual(['Location 151']);
  // 200 seconds hold two whole intervals of 90, hence two heartbeats without any new fix.
  await pass(200);
  expect(reported()).toEqual([expect.stringMatching(/Heartbeat 151$/), expect.stringMatching(/Heartbeat 151$/)]);
});

test('intervals below zero are off', async () => {
  await begin(0, 0, true);
  // Set after begin, because begin waits for GpsTimeInterval seconds, and a wait can't be
  // negative.
  getSession()!.set({ GpsTimeInterval: -1, GpsDistanceInterval: -1 });
  await move(100);
  await pass(10);
  expect(reported()).toEqual([]);
});

test.each([10, 30, 50])('a crew that parks %i seconds into the minute is heard of again in time', async (seconds) => {
  await begin(60, 100);
  await pass(seconds);
  await move(200);
  expect(reported()).toEqual(['Location 200']);
  // The next report is due a minute after the one at 200 metres, with 3 seconds to spare, however
  // far the minute had run when the crew parked.
  await pass(63);
  expect(reported()).toEqual([expect.stringContaining('200')]);
});

test('while nobody sees the client nothing is reported, and afterwards only where the crew is by then', async () => {
  await begin(60, 100);
  show(false);
  await move(1000);
  await pass(300);
  // Being seen again brings no report by itself, not even in five times the interval. It takes a
  // new fix.
  show(true);
  await pass(300);
  expect(reported()).toEqual([]);
  await move(2000);
  expect(reported()).toEqual(['Location 2000']);
});

test('after a start, a crew that stands still is where the client last saw it', async () => {
  const { geolocation } = navigator;
  // The browser gives no answer here, so what is reported right after the start can only be a
  // position seen earlier.
  const ask = vi.spyOn(geolocation, 'getCurrentPosition').mockImplementation(() => {});
  signIn({ LoginID: 'crew 1', GpsDistanceInterval: 100 });
  await move(3000);
  Position.startPositionService();
  expect(reported()).toEqual(['Location 3000']);
  Position.stopPositionService();
  await move(4000);
  // Once the client has been hidden, the second start reports nothing, neither 3000 nor 4000
  // metres.
  show(false);
  show(true);
  signIn({ LoginID: 'crew 1', GpsDistanceInterval: 100 });
  Position.startPositionService();
  expect(reported()).toEqual([]);
  ask.mockRestore();
});

test('a client that has started again reports nothing before the crew member has signed in', async () => {
  signIn({ LoginID: 'crew 1', GpsTimeInterval: 60 });
  // In this state neither the move nor 300 seconds, five times the interval, lead to a report.
  // M_ON below lets them through.
  app.getController('AuthController')!.mobileNextState('M_IN');
  await device.start();
  await pass(5);
  await move(700);
  await pass(300);
  expect(reported()).toEqual([]);
  app.getController('AuthController')!.mobileNextState('M_ON');
  await pass(60);
  expect(reported()).toEqual([expect.stringContaining('700')]);
});

test('a crew sets out when it has travelled 200 metres since it was free, not when its position wanders', async () => {
  await begin(0, 0, true);
  // The fixes jump to and fro by 19 metres at an accuracy of 10. Added up, that would be 49 × 19 =
  // 931 metres, far more than 200, and it must not count.
  for (let fix = 0; fix < 50; fix++) await move(fix % 2 ? 19 : 0, 10);
  expect(taken()).toEqual([]);
  await move(150);
  UserBusiness.changeUserState('1');
  // The crew was free at 150 metres, so this is 199 metres on, one too few. The two moves that
  // follow pass the limit, and together give one event, not two.
  await move(349);
  expect(taken()).toEqual([]);
  await move(370);
  await move(390);
  expect([taken(), reported()]).toEqual([['autoEnroute'], []]);
});

test.each([
  ['its session goes on', () => app.fire('appActivated')],
  ['it is free again', () => UserBusiness.changeUserState('1')],
])('what a crew has travelled before %s doesn’t count', async (_, goOn) => {
  await begin(0, 0, true);
  await move(150);
  goOn();
  await move(300);
  show(false);
  show(true);
  goOn();
  // The leap from 300 to 5000 metres spans the time in which the client was hidden, and isn't
  // counted. From 5000 on, 5150 makes 150 metres and 5250 makes 250.
  await move(5000);
  await move(5150);
  expect(taken()).toEqual([]);
  await move(5250);
  expect(taken()).toEqual(['autoEnroute']);
});

test('a rough first fix doesn’t keep the crew from setting out', async () => {
  await begin(0, 0, true);
  await move(100_000, 40_000);
  // Drops whatever the rough fix has set off. The event has to come from the three exact fixes,
  // which span 250 metres.
  taken();
  for (const metres of [99_000, 99_100, 99_250]) await move(metres);
  expect(taken()).toEqual(['autoEnroute']);
});

test('a crew has arrived within 200 metres of the active order, if that has a position', async () => {
  await begin(0, 0, true);
  const order = bring('a');
  Task.enroute(order, false);
  taken();
  // The order lies at home, so the metres are the distance to it. No position means no arrival
  // even at 0 metres, 202 is too far, an accuracy of 3000 is too rough, and exactly 200 is near
  // enough.
  for (const [latitude, metres, accuracy, step] of [
    [null, 0, 5, []],
    [HOME, 202, 5, []],
    [HOME, 0, 3000, []],
    [HOME, 200, 5, ['autoOnsite']],
  ] as const) {
    // Without a latitude the longitude becomes null too, so the order has a whole position or
    // none.
    order.set({ PositionLatitude: latitude, PositionLongitude: latitude && -2 });
    await move(metres, accuracy);
    expect(taken().filter((event) => event === 'autoOnsite')).toEqual(step);
  }
});

test('nobody is followed who has signed off, also not after the next start', async () => {
  await begin(60, 100, true);
  await Login.logOff();
  const settings = getStore('UserSettingsStore').first!.data;
  expect([getSession()!.data, settings]).toMatchObject([
    { LoggedOn: false, GpsTimeInterval: 0, GpsDistanceInterval: 0 },
    { AutoEnroute: false, AutoOnsite: false },
  ]);
  // Reads the session back as the next start would, so the zero has to be stored and not just set
  // in memory.
  await getStore('UserSessionStore').load();
  expect(getSession()!.data.GpsTimeInterval).toBe(0);
  Position.startPositionService();
  await move(5000);
  expect([reported(), taken()]).toEqual([[], []]);
});
