/*
 * Checks the links that tell another application about an order, a form or the position of the
 * device, and when they are opened. buildAppURL puts the facts into the query, setAppURIs sets the
 * addresses that go with steps of an order, and openExtApp opens a link. Tests about opening watch
 * otherApps.openLink, and the device is emptied before each test.
 */
import { TaskUpdateModel } from 'Mobile/model/TaskUpdateModel';
import { ExternalInterface } from 'Morlan/mobile/common/ExternalInterface';
import { DevicePosition } from 'Morlan/mobile/common/Map';
import { Task } from 'Morlan/mobile/logic/Task';
import { otherApps } from 'platform/Apps';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { bring, emptyDevice, startOrders } from '../orders/support';
import { expectError, lines } from '../support/setup';

/**
 * The longitude of 0 leaves its place in the link empty, while 45.5 is passed on.
 */
const data = { PositionLatitude: 45.5, PositionLongitude: 0 };

/**
 * Reads the query back decoded, as name=value pairs in the order in which they stand in the link.
 */
const factsIn = (url: string) => [...new URL(url).searchParams].map(([name, value]) => `${name}=${value}`).join(' ');

beforeAll(startOrders);
beforeEach(async () => {
  await emptyDevice();
});
afterEach(() => vi.restoreAllMocks());

test('another application is told of an order: its state, and where it is', () => {
  Task.enroute(bring('7 a', { data }));
  const url = ExternalInterface.buildAppURL('gauge://pole', '7 a');
  // Without a form its facts stay in the link with nothing behind them, so the names and their
  // order are the same for each link. The blank in the order number travels as %20.
  expect(url).toBe(
    'gauge://pole?formname=&formid=&ordernumber=7%20a&orderstate=3&activitynumber=&latitude=45.5&longitude=&data=',
  );
});

test('the applications of the deployment open with the steps of an order, also with those taken elsewhere', () => {
  const openLink = vi.spyOn(otherApps, 'openLink').mockResolvedValue(true);
  const order = bring('7');
  ExternalInterface.setAppURIs({ EnRouteURI: 'way to://x?', OnSiteURI: '' });
  Task.acknowledgement(order);
  Task.enroute(order, false);
  Task.onsite(order);
  // This call names no EnRouteURI, and the enroute after it opens nothing: the new settings
  // replace the earlier ones instead of adding to them.
  ExternalInterface.setAppURIs({ OnSiteURI: 'clock://' });
  Task.enroute(order);
  Task.onsite(order);
  // Takes the addresses away again, so that later steps of orders open nothing.
  ExternalInterface.setAppURIs({});
  // Keeps the address and the state of each link: 3 after enroute, 4 after onsite.
  const opened = openLink.mock.calls.map(([link]) => /^(.*)\?formname=.*&orderstate=(\d)/.exec(link)!.slice(1));
  expect(opened).toEqual([
    ['way%20to://x?', '3'],
    ['clock://', '4'],
  ]);
});

test('of a form it is told what stands in it, and where its activity is', () => {
  const order = bring('7', { activities: 2, data });
  // The form belongs to activity 2, the second in the list, so its position 46, -73 goes ahead of
  // that of the order.
  order.data.Activities[1].ActivityData.BusinessRuleData = { PositionLatitude: 46, PositionLongitude: -73 };
  const form = TaskUpdateModel.create({
    OrderNumber: '7',
    ActivityNumber: '2',
    FormId: 'f1',
    FormName: 'JobReport',
    WorkDoneNotes: 'a & b',
    IsSupplyOn: true,
    Materials: [{ MaterialCode: 'M1' }],
  });
  const facts = factsIn(ExternalInterface.buildAppURL('gauge://pole', '7', form));
  // The JSON contains blanks itself, so it is split off by its name. The & in the notes must have
  // been escaped, or it would have cut the query short.
  const [, head, json] = /^(.*) data=(.*)$/.exec(facts)!;
  expect(head).toBe(
    'formname=JobReport formid=f1 ordernumber=7 orderstate=1 activitynumber=2 latitude=46 longitude=-73',
  );
  expect(JSON.parse(json!)).toEqual({
    WorkDoneNotes: 'a & b',
    IsSupplyOn: true,
    IsSiteSafe: false,
    Materials: [{ MaterialCode: 'M1' }],
  });
  // A group is exported only as a list; a single object in its place is left out.
  form.set('Materials' as never, { MaterialCode: 'M1' } as never);
  expect(JSON.parse(ExternalInterface.exportRecordJsonString(form))).not.toHaveProperty('Materials');
});

test('without an order it is told where the device is', () => {
  vi.spyOn(DevicePosition, 'getGeoLatLong').mockReturnValue({ latitude: 1.5, longitude: 2 });
  expect(factsIn(ExternalInterface.buildAppURL('gauge://pole'))).toContain(
    'ordernumber= orderstate= activitynumber= latitude=1.5 longitude=2',
  );
});

test('nothing is opened for an order that has gone, or where no application is named', async () => {
  const openLink = vi.spyOn(otherApps, 'openLink');
  expectError('Unable to get order record');
  for (const url of [ExternalInterface.buildAppURL('gauge://', 'gone'), ExternalInterface.buildAppURL('', 'gone')]) {
    await ExternalInterface.openExtApp(url);
  }
  expect(openLink).not.toHaveBeenCalled();
  // The spy has no replacement, so this call reaches the real openLink, and the failure ends up in
  // the log.
  await ExternalInterface.openExtApp('javascript:alert(1)');
  expect(lines.map(({ message }) => message)).toContain('Error opening external app : javascript:alert(1)');
});
