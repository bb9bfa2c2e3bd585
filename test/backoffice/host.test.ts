/*
 * Checks how crew members ask the host for something and how its responses come back. A request is
 * posted for a form, the server accepts it at once and later stores a response with the member,
 * and a notification carries the key by which the response is fetched. Some steps go over HTTP,
 * while others look straight into the deployment's memory. The reset before each test clears
 * responses and orders.
 */
import { afterAll, beforeEach, expect, test } from 'vitest';
import { CrewClient } from './CrewClient.ts';
import { startBackOffice } from './support.ts';

const { origin, desk, deployment, stop } = await startBackOffice();
const crew1 = new CrewClient(origin, 'crew1');
const crew2 = new CrewClient(origin, 'crew2');
afterAll(stop);
beforeEach(() => desk.reset());

const heard = async () =>
  (await crew1.get('users/crew1/notification')).Notifications.Notification.map(
    ({ Type, CorrelationKey }: any) => `${Type} ${CorrelationKey}`,
  );
/**
 * Read from memory, so looking doesn't send a request. The keys are the ids that notifications and
 * `host/response/` use.
 */
const responses = () => [...deployment().member('crew1')!.responses.keys()];

/**
 * `request` changes the form's data and `others` the envelope around it. Both are spread last, so
 * they replace the defaults. The `FormId` is `a` unless a test gives another.
 */
const ask = (request: object = {}, others: object = {}) =>
  crew1.request('POST', 'host/request', {
    HostRequest: {
      ActionName: 'Post',
      UserID: 'crew1',
      SubmittedAt: '2026-03-10T09:40:00Z',
      Latitude: '',
      Longitude: '',
      HostRequestData: {
        FormId: 'a',
        FormName: 'PartRequest',
        ConfigVersion: '1',
        HostData: {
          PartRequest: {
            '@xmlns': deployment().configuration.namespaceOf('PartRequest'),
            PartNumber: 'F-80',
            PartQuantity: 2,
          },
        },
        ...request,
      },
      ...others,
    },
  });

test('a request is answered once, after a while, to the one who asked', async () => {
  // Both requests have the same `FormId`. The repeated one is accepted too, as a client may send
  // again when it missed the answer, but only one response follows. None is there yet at this
  // point.
  expect([(await ask()).status, (await ask()).status, responses()]).toEqual([204, 204, []]);
  await expect.poll(responses, { timeout: 3000 }).toHaveLength(1);
  const [id] = responses();
  expect(await heard()).toEqual([`HOSTRESPONSE ${id}`]);
  expect(await crew1.get(`host/response/${id}`)).toMatchObject({
    HostResponse: {
      SubjectLine: 'Your parts are on their way',
      HostResponseData: { FormId: id, FormName: 'WorkRequestAnswer' },
    },
  });
  // A response belongs to the one who asked, so its id is of no use to somebody else.
  expect((await crew2.request('GET', `host/response/${id}`)).status).toBe(500);
});

test('a request that is not as it should be is refused', async () => {
  const status = async (...of: Parameters<typeof ask>) => (await ask(...of)).status;
  const photo = { FileName: 'a.jpg', Description: '', Size: 1, Url: '/Vuv/Attachment/b_0' };
  // The first three contradict themselves or the user who sends them and get 400. The last is well
  // formed but names an order that isn't there, which gives 500.
  expect([
    await status({ HostData: { WorkRequest: {} } }),
    await status({ Attachments: { FormAttachmentInfo: [photo] } }),
    await status({}, { UserID: 'crew2' }),
    await status({ OrderNumber: '1' }),
  ]).toEqual([400, 400, 400, 500]);
});

test('a request changes its order as long as that is on the list of the one who asks', async () => {
  const ExtendedOrderData = {
    OrderRecord: { '@xmlns': deployment().configuration.namespaceOf('OrderRecord'), AccessNotes: 'Ring twice' },
  };
  // It is `crew1` who asks both times. Order 2 is on the list of `crew2`, so that request is
  // accepted with 204 but leaves the notes at "Ring once".
  for (const [user, number] of [
    ['crew1', '1'],
    ['crew2', '2'],
  ] as const) {
    await desk.putOrder(user, number, { AccessNotes: 'Ring once' });
    // Each request has its own `FormId`, so the second can't be taken for a repetition of the
    // first.
    expect((await ask({ FormId: number, OrderNumber: number, ExtendedOrderData })).status).toBe(204);
  }
  const notes = ['1', '2'].map((number) => deployment().order(number)!.values.AccessNotes);
  expect(notes).toEqual(['Ring twice', 'Ring once']);
});

test('the desk has the host say something, with as little as is given', async () => {
  await desk.respond('crew1');
  const [id] = responses();
  const { HostResponse } = await crew1.get(`host/response/${id}`);
  // Nothing but the user was given, so there is no subject line and no form name. The id of the
  // response serves as its `FormId`.
  expect(HostResponse).toEqual({ SubmittedAt: expect.any(String), HostResponseData: { FormId: id, HostData: {} } });
});
