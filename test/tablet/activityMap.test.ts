/*
 * Reviews activities on the map of the order, through the buttons of a marker's pop-up and through
 * those of the details beside the map. One MapView is built for the whole file, so each test
 * starts by loading order 'a' and polling until its own markers are there. From then on taps,
 * events and server replies change the selection or the review states, and seen turns markers,
 * buttons and message into one string. The map and the markings take time, which is why that
 * string is mostly polled.
 */
import { app } from 'Mobile/app';
import { MapView } from 'Mobile/view/MapView';
import { Activities } from 'Morlan/mobile/logic/Activities';
import { Task } from 'Morlan/mobile/logic/Task';
import { UserPreference } from 'Morlan/mobile/logic/UserPreference';
import type { Release } from 'framework/events/Observable';
import { paintedFrame } from 'framework/ui/frames';
import { find } from 'framework/ui/registry';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { activities, activity, answerActivities, answerDetails, details, signIn } from '../orders/support';
import { touch } from '../support/finger';
import { standingAt } from '../support/standingAt';
import { forgetForms } from '../updates/support';
import { arriveAtActivities, emptyTablet, startTablet, tap } from './support';

const HERE = { latitude: 54.5, longitude: -2.6 };

let view: MapView;
let release: Release;

beforeAll(async () => {
  await startTablet();
  view = new MapView(standingAt(HERE), { hasPopups: true });
  find('#mappane')!.add(view);
  await vi.waitUntil(() => view.isReady);
});
beforeEach(async () => {
  forgetForms('a');
  release = await emptyTablet();
  signIn();
});
afterEach(() => {
  UserPreference.saveQuickNotesOption(true);
  Task.removeTasks(['a'], true);
  release();
});

const records = () => Task.getActivitiesStore('a')!.records;
const states = () => records().map(({ data }) => data.ReviewState);

/** Shows the activities on the map, a kilometre apart. The third one has no position. */
async function arrive({ isInspection = true } = {}): Promise<void> {
  arriveAtActivities(isInspection);
  for (const [index, one] of records().slice(0, 2).entries()) {
    // A degree of latitude is about 111.2 km, so index 1 lands 1/111.2 ≈ 0.009 degrees north, at
    // about 54.509.
    const ActivityPositionLatitude = HERE.latitude + index / 111.2;
    one.set({ ActivityPositionLatitude, ActivityPositionLongitude: HERE.longitude });
  }
  records()[2]!.set({ PoleNumber: 'LF-103' } as object);
  tap('btnmap');
  // Until the next frame, the markers of the test before are there, which look the same.
  await paintedFrame();
  await paintedFrame();
  await expect.poll(seen).toBe('1 2 | - | -');
}

/** The server has so many activities of the order now. */
function change(count: number): void {
  answerDetails(details('a', { activities: count, state: '4' }));
  // The list ends at 4, so a higher count would announce more activities than it delivers.
  answerActivities(activities('a', ...[1, 2, 3, 4].slice(0, count).map((number) => activity(number))));
}

/**
 * The list of activities has a panel with the same id, so the map pane has to be part of the
 * selector.
 */
const panel = () => find('#mappane #slideoutdetails')!;
const visible = (selector: string, around: Element = view.element) =>
  [...around.querySelectorAll<HTMLElement>(selector)].filter((one) => one.checkVisibility());
const labels = (around: Element) => visible('button', around).map(({ textContent }) => textContent);

/** The markers, the selected one with a star; what can be done with it, in its pop-up or beside the map; and the message. */
function seen(): string {
  const markers = visible('.leaflet-marker-icon[role=button]').map((one) => {
    const isSelected = one.classList.contains('m-selected');
    return isSelected ? `${one.title}*` : one.title;
  });
  const popup = visible('.leaflet-popup').flatMap(labels);
  // The toolbar is only read while the panel is expanded. '1* 2 | beside: Good Issue | -' has the
  // first marker selected, two buttons beside the map and no message.
  const beside = panel().isExpanded ? ['beside:', ...labels(panel().toolbar.element)] : [];
  const message = visible('.m-map-message :is(.md-fld, [data-item-id=mapmessagepanel], button)').map(
    ({ textContent }) => textContent,
  );
  return [markers.sort(), [...popup, ...beside], message].map((part) => part.join(' ') || '-').join(' | ');
}

const shows = (expected: string) => expect.poll(seen).toBe(expected);
const locate = (index: number) => view.locateMarker('current-activities', records()[index]!);
const press = (label: string, around = view.element) =>
  visible('button', around)
    .find(({ textContent }) => textContent === label)!
    .click();
const pressBeside = (label: string) => press(label, panel().element);
const alerts = () => [...document.querySelectorAll('[role=alertdialog]')].map(({ textContent }) => textContent);

test('from marker to marker, until nothing is left to do', async () => {
  await arrive();
  locate(0);
  await shows('1* 2 | Details Good Issue | -');
  press('Good');
  await shows('1 2* | Details Good Issue | -');
  press('Issue');
  tap('btnsavenotes');
  // The third activity is next but has no marker to go to, so a message with its own Details
  // button takes the place of the pop-up.
  await shows('1 2 | - | LF-103 This activity has no position. Details');
  find('#mapmessagecontainer #detailsbutton')!.element.click();
  await shows('1 2 | beside: Good Issue | This activity has no position.');
  pressBeside('Good');
  await shows('1 2 | - | All activities have been reviewed.');
  expect(states()).toEqual(['Good', 'Bad', 'Good']);
  change(4);
  expect(seen()).toMatch(/ - \| -$/);
});

test('a finger that taps twice on Good marks one activity, in the pop-up and beside the map', async () => {
  await arrive();
  const { latitude, longitude } = HERE;
  // So close in, the second activity, a kilometre off, is outside the view and only 1 is seen.
  view.map!.setView([latitude, longitude], 18, { animate: false });
  locate(0);
  await shows('1* | Details Good Issue | -');
  // What has just appeared takes no taps.
  await new Promise((done) => setTimeout(done, 450));
  // The next one comes to the same place.
  const [good, map] = [visible('.md-good-btn')[0]!, view.element].map((one) => one.getBoundingClientRect());
  // The offset of the button's centre from the map's. A button at 100, 40 wide, on a map at 0, 600
  // wide, gives 120 - 300 = -180.
  const spot = {
    x: good!.x + good!.width / 2 - map!.x - map!.width / 2,
    y: good!.y + good!.height / 2 - map!.y - map!.height / 2,
  };
  // Two whole taps on one spot. After the first, the pop-up of the next activity stands there, and
  // the second must not reach its Good button.
  for (const type of ['Start', 'End', 'Start', 'End'] as const) await touch(view.element, type, spot);
  await shows('2* | Details Good Issue | -');
  expect(states()).toEqual(['Good', 'Pending', 'Pending']);
  press('Details');
  await shows('2* | beside: Good Issue | -');
  pressBeside('Good');
  pressBeside('Good');
  // It is for the activity that was shown at the tap.
  locate(0);
  await expect.poll(states).toEqual(['Good', 'Good', 'Pending']);
  // The marking of 2 doesn't pull the selection away from 1, which is Good already and so offers
  // Issue alone.
  await shows('1* | beside: Issue | -');
});

test('beside its details, an activity stands in the middle of what is left of the map', async () => {
  await page.viewport(600, 1024);
  await arrive();
  locate(0);
  await shows('1* 2 | Details Good Issue | -');
  press('Details');
  await shows('1* 2 | beside: Good Issue | -');
  const [marker, map] = [visible('.m-selected')[0]!, view.element].map((one) => one.getBoundingClientRect());
  // The rectangles are taken by now, so the size can go back before a failing comparison ends the
  // test.
  await page.viewport(1180, 820);
  expect(Math.abs(marker!.x + marker!.width / 2 - map!.x - map!.width / 2)).toBeLessThan(2);
});

test('an activity is reviewed in its turn, wherever it is shown', async () => {
  await arrive();
  locate(1);
  await shows('1 2* | Details Good Issue | -');
  // The first activity is still to do, so Good on the second has to do nothing; beside the map the
  // button is disabled outright.
  press('Good');
  press('Details');
  await shows('1 2* | beside: Good Issue | -');
  expect(panel().toolbar.down('#btngoodactivity')!.disabled).toBe(true);
  expect(states()).toEqual(['Pending', 'Pending', 'Pending']);
  panel().bar.element.click();
  await shows('1 2* | Details Good Issue | -');
});

test('notes are seen in the pop-up as soon as they are saved', async () => {
  await arrive();
  Activities.markActivityHasIssue(records()[1]);
  locate(1);
  press('Quick notes');
  find('#notesfield')!.value = 'Hot joint';
  tap('btnsavenotes');
  // Read at once and not polled, so saving has to update the open pop-up itself.
  expect(visible('.leaflet-popup')[0]!.textContent).toContain('Hot joint');
});

test('an activity that the desk places or moves is followed there', async () => {
  await arrive();
  // With false the map only turns to the activity and shows the message; with true, as in later
  // tests, the details open too.
  app.fire('locateActivity', records()[2]!, false);
  await shows('1 2 | - | LF-103 This activity has no position. Details');
  const place = (latitude: number) => {
    const placed = activity(3);
    // The desk's position comes within the rule data. Activities 1 and 2 are sent without one, so
    // only 3 keeps a marker.
    Object.assign(placed.ActivityData.BusinessRuleData, {
      PositionLatitude: latitude,
      PositionLongitude: HERE.longitude,
    });
    answerDetails(details('a', { activities: 3, state: '4' }));
    answerActivities(activities('a', activity(1), activity(2), placed));
  };
  place(HERE.latitude);
  await shows('3* | Details Good Issue | -');
  // One degree is some 111 km away, so the map has to move to have it in view.
  place(HERE.latitude + 1);
  expect(view.map!.getBounds().contains([HERE.latitude + 1, HERE.longitude])).toBe(true);
  await shows('3* | Details Good Issue | -');
});

test('the filter chooses what is on the map and what comes next, and makes way for what the crew wants to see', async () => {
  await arrive();
  Activities.markActivityAsGood(records()[0]);
  // With the ones to do filtered out, only the reviewed activity 1 stays, and after its issue
  // there is no next one to select.
  find('#tgltodofilter')!.value = false;
  await shows('1 | - | -');
  locate(0);
  press('Issue');
  tap('btnsavenotes');
  await shows('1 | - | -');
  tap('btnactivitylist');
  await expect.poll(() => labels(find('#activitylist')!.element)).toContain('Show on the map');
  // Activity 2 is to do and was filtered out, but asking for it brings its marker back.
  press('Show on the map', find('#activitylist')!.element);
  await shows('1 2* | Details Good Issue | -');
  tap('btnactivitylist');
  find('#activitiescontainer #slideoutdetails')!.bar.element.click();
  press('Show on the map', find('#activitiescontainer #slideoutdetails')!.element);
  await shows('1 2* | beside: Good Issue | -');
});

test('the forms of an activity lead on when they close', async () => {
  await arrive();
  UserPreference.saveQuickNotesOption(false);
  locate(0);
  press('Issue');
  // In an inspection the tap marks at once and the next activity waits for the forms to close; in
  // the maintenance below, the mark itself waits too.
  expect([states()[0], find('#contentcontainer')!.activeItem!.id]).toEqual(['Bad', 'updateformcontainer']);
  app.fire('closeActiveScreen');
  await shows('1 2* | Details Good Issue | -');
  Task.removeTasks(['a'], true);
  await shows('- | - | -');
  await arrive({ isInspection: false });
  locate(0);
  press('Issue');
  expect(states()[0]).toBe('Pending');
  app.fire('closeActiveScreen');
  await shows('1 2* | Details Issue | -');
});

test('the crew is told once when the activity has gone that it is at, with details, notes or forms', async () => {
  await arrive();
  const dismiss = () => document.querySelector<HTMLElement>('[role=alertdialog] button')!.click();
  app.fire('locateActivity', records()[2]!, true);
  await shows('1 2 | beside: Good Issue | This activity has no position.');
  change(2);
  expect([alerts(), seen()]).toEqual([[expect.stringContaining('has been removed')], expect.stringMatching(/- \| -$/)]);
  dismiss();
  app.fire('showUpdateForms', records()[1]!);
  change(1);
  expect([alerts().length, find('#contentcontainer')!.activeItem!.id]).toEqual([1, 'taskcontentcontainer']);
  dismiss();
});

test('who turns to something else finds the map of its orders, and the details of the order', async () => {
  await arrive();
  app.fire('locateActivity', records()[0]!, true);
  await shows('1* 2 | beside: Good Issue | -');
  // Details of the order take the pane from the activity, and the map that follows has nothing
  // selected.
  tap('btndetails');
  expect(visible('.md-row', find('#righttaskdetailspane')!.element)[0]!.textContent).toBe('Ordera');
  tap('btnmap');
  await shows('1 2 | - | -');
  app.fire('locateActivity', records()[0]!, true);
  await shows('1* 2 | beside: Good Issue | -');
  app.fire('showHomeScreen');
  expect(panel().isVisible).toBe(false);
  await expect.poll(() => labels(view.element)).not.toContain('Show activities');
  expect(seen()).toBe('- | - | -');
});
