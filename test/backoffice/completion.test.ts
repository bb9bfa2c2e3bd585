/*
 * Sends the messages of a crew member's client to a running back office and checks what the server
 * answers and what it keeps. The builders at the top make messages that the server accepts, and
 * the tests override single members to get a variant or a refusal. `crew1` sends over the client's
 * interface, while `desk` resets the data before each test and reads the result from the other
 * side. Several tests send the same message twice, since a repeat must be accepted without taking
 * effect again.
 */
import { afterAll, beforeEach, describe, expect, test } from 'vitest';
import { CrewClient, uploadHeaders } from './CrewClient.ts';
import { startBackOffice } from './support.ts';

const { origin, desk, stop } = await startBackOffice();
const crew1 = new CrewClient(origin, 'crew1');
afterAll(stop);
beforeEach(() => desk.reset());

const METER = '4170001';
const EMERGENCY = '4190001';
const INSPECTION = '4190004';
const SubmittedAt = '2026-03-01T08:00:00Z';

/**
 * The server checks the namespace of a record, so each record built here carries the one that ends
 * in its own name.
 */
const xmlns = (record: string) => ({ '@xmlns': `http://tarnbridge.example/records/${record}` });
const state = (OrderNumber: string, action: string, members: object) =>
  crew1.put(`orders/${OrderNumber}/state`, { [action]: members });
const numbers = async () => (await desk.orders('crew1')).map(({ Order }) => Order.OrderNumber);
const stateOf = (order: any) => order.Order.OrderData.OrderStateData.OrderState;
/**
 * Gives the bare status of a success, such as 204, and a pair of status and message for a refusal,
 * such as [400, '"Force" must be …']. One comparison thus covers both, and a refusal can't pass
 * for a success.
 */
const outcome = async (answer: Promise<Response>) => {
  const response = await answer;
  return response.ok ? response.status : [response.status, (await response.json()).Message];
};
/**
 * The numbers of the orders that the server tells the client to remove. A number would be listed
 * twice if a repeated message caused a second notice.
 */
const removals = async () => {
  const { Notifications } = await crew1.get('users/crew1/notification');
  return Notifications.Notification.filter(({ Action }: any) => Action === 'REM').map((one: any) => one.CorrelationKey);
};

/**
 * The value is `unknown` so that a test can also send a wrong type, such as the text '4711' in
 * place of the number 4711.
 */
const reading = (MeterReadingValue: unknown) => ({ MeterReading: { MeterReadingValue, ...xmlns('MeterReading') } });
/**
 * `form` overrides members of the inner `ActivityUpdateData`, `head` those of the message around
 * it. Both are spread last and therefore win. A member set to `undefined` is dropped by
 * `JSON.stringify`, which is how a test leaves one out. Flags and positions are texts in this
 * message.
 */
const form = (form: object = {}, head: object = {}) => ({
  OrderUpdate: {
    MobileUserId: 'crew1',
    OrderNumber: METER,
    ActivityNumber: '0001',
    CompleteActivity: 'false',
    SubmittedAt,
    Latitude: '54.52',
    Longitude: '-1.55',
    ...head,
    ActivityUpdateData: {
      FormId: 'form-1',
      FormName: 'MeterReading',
      ConfigVersion: '21.3',
      BusinessRuleData: {},
      UpdateData: reading(4711),
      ...form,
    },
  },
});
const poleCheck = (Defect: object) =>
  form({ FormName: 'PoleCheck', UpdateData: { PoleCheck: { Defect, ...xmlns('PoleCheck') } } });
const update = (body: object, order = METER) => crew1.put(`orders/${order}/update`, body);

/**
 * Here too the flags are texts. `CompleteActivities` decides whether open activities are completed
 * along with the order or stand in its way.
 */
const complete = (OrderNumber: string, CompleteActivities: string) => ({
  Force: 'false',
  CompleteActivities,
  UserID: 'crew1',
  SubmittedAt,
  OrderNumber,
  ReasonCode: '',
  Notes: '',
});

/**
 * The name of the action recurs at each level: 'Refer' gives `ReferData`, in it another
 * `ReferData`, then `ReferRecord` with `ReferReasonCode`. The id and the time are fixed, so
 * sending the result twice is the same message again. An empty position is accepted, but one that
 * is left out is not.
 */
const reason = (root: string, FormName: string, OrderNumber: string, others: object = {}) => ({
  [`${root}Data`]: {
    FormId: `${root}-1`,
    FormName,
    ConfigVersion: '21.3',
    OrderNumber,
    UserID: 'crew1',
    SubmittedAt,
    Latitude: '',
    Longitude: '',
    [`${root}Data`]: {
      [`${root}Record`]: { [`${root}ReasonCode`]: 'SKILL', ...xmlns(`${root}Record`) },
    },
    ...others,
  },
});

describe('a completion model', () => {
  const model = async (name: string) => (await crew1.get(`orders/completionmodels/${name}`)).CompletionModel;

  test('says which forms an activity asks for, a single one without a list', async () => {
    expect(await model('EMERGENCY')).toEqual({
      Name: 'EMERGENCY',
      Version: 1,
      IsOneStep: true,
      Forms: { Form: { Name: 'JobReport', IsMandatory: 'true', Ordinal: 1 } },
    });
    expect((await model('METER')).Forms.Form).toHaveLength(4);
    // `toString` is a name that every plain JavaScript object inherits. It must be refused like an
    // unknown model and not be found by a lookup in an object.
    expect((await crew1.request('GET', 'orders/completionmodels/toString')).status).toBe(500);
  });

  test('exists for every activity, in the version that the order asks for', async () => {
    // The request for a model names no version, so the 3 can only come from the order.
    await desk.putOrder('crew1', METER, { CompletionModelVersion: 3 });
    expect((await model('METER')).Version).toBe(3);
    // `flatMap` takes a list of activities apart and keeps a single activity that comes without a
    // list as it is.
    const activities = (await desk.orders('crew1')).flatMap(({ Order }) => Order.Activities.Activity);
    for (const name of new Set<string>(
      activities.map(({ ActivityData }) => ActivityData.BusinessRuleData.CompletionModel),
    ))
      expect((await model(name)).Name).toBe(name);
  });
});

describe('a form', () => {
  test('is kept, and replaced when its id comes again', async () => {
    await update(form());
    // The same `FormId` with another reading. A list with exactly one form, holding the second
    // value, shows that the first was replaced and not joined.
    await update(form({ UpdateData: reading(12_345_678) }));
    const head = {
      OrderNumber: METER,
      ActivityNumber: '0001',
      FormId: 'form-1',
      FormName: 'MeterReading',
      SubmittedAt,
      SubmittedBy: 'crew1',
    };
    expect((await desk.order(METER)).forms).toEqual([{ ...head, data: reading(12_345_678).MeterReading }]);
  });

  test('has days without a time', async () => {
    expect(await outcome(update(poleCheck({ RepairBy: '2027-01-20' })))).toBe(204);
  });

  test('changes its order and activity where its rules did', async () => {
    const before = await desk.order(METER);
    const { ExtendedData } = before.Order.OrderData;
    // `AccessNotes` is left out of what is sent and is expected to be gone afterwards: the record
    // sent replaces the stored one as a whole, without merging.
    const { AccessNotes, ...others } = ExtendedData.OrderRecord;
    // The server wraps some values as `{ content: 4711 }`, while a client sends the plain 4711.
    // `??` keeps values such as 0 or false that are wrapped, and passes on a value without
    // `content` as it is.
    const plain = (record: object) =>
      Object.fromEntries(Object.entries(record).map(([name, value]) => [name, value.content ?? value]));
    const ExtendedOrderData = { OrderRecord: { ...plain(others), AccessCode: 'KEY', ...xmlns('OrderRecord') } };
    const ExtendedActivityData = { Meter: { LastReading: 4711, ...xmlns('Meter') } };
    expect(await outcome(update(form({ ExtendedOrderData, ExtendedActivityData })))).toBe(204);
    const { Order } = await desk.order(METER);
    expect(Order.OrderData.ExtendedData.OrderRecord).toEqual({ ...others, AccessCode: 'KEY' });
    expect([Order.Activities.Activity].flat()[0].ActivityData.ExtendedData.Meter).toEqual({
      LastReading: { content: 4711 },
    });
  });

  test('has its photos beside it', async () => {
    // Addresses count photos from 0, the `Sequence` of an upload from 1. The form announces
    // form-1_0 and form-1_1, then only the upload with `Sequence` 2 follows, so just form-1_1 is
    // there.
    const url = `${origin}/Vuv/Attachment/form-1_`;
    const photos = [0, 1].map((place) => ({ FileName: 'a.jpg', Description: '', Size: 0, Url: url + place }));
    expect(await outcome(update(form({ Attachments: { FormAttachmentInfo: photos } })))).toBe(204);
    const headers = { ...crew1.headers, ...uploadHeaders({ Sequence: '2' }) };
    await fetch(`${origin}/Vuv/upload`, { method: 'PUT', headers });
    expect((await desk.order(METER)).photos).toEqual(['form-1_1']);
  });

  // The first in its list, yet its address ends in _1, where the first photo above has _0.
  const photo = { FileName: 'a.jpg', Description: '', Size: 3, Url: 'http://localhost/Vuv/Attachment/form-1_1' };

  // Each row has a label, a message that departs from an accepted one, and a part of the refusal
  // expected for it.
  test.each([
    ['a number where a text belongs', form({}, { Latitude: 54.52 }), '"Latitude" must be a text with a number'],
    ['half a position', form({}, { Longitude: undefined }), '"Latitude" and "Longitude" belong together.'],
    ['another order', form({}, { OrderNumber: EMERGENCY }), '"OrderNumber" and the path must be the same.'],
    ['another user', form({}, { MobileUserId: 'crew2' }), 'The message must be from the user who sends it.'],
    ['true or false', form({}, { CompleteActivity: false }), '"CompleteActivity" must be one of "false".'],
    ['data of another form', form({ FormName: 'JobReport' }), '"MeterReading" does not belong to "JobReport".'],
    ['a field of the wrong type', form({ UpdateData: reading('4711') }), 'MeterReadingValue" must be a whole number'],
    ['a time for a day', poleCheck({ RepairBy: '2027-01-19T23:20:00Z' }), 'RepairBy" must be a day such as'],
    ['no namespace', form({ UpdateData: { MeterReading: {} } }), 'must be http://tarnbridge.example/records/Meter'],
    ['what is for the device alone', form({ LocalFileUrls: [] }), '"LocalFileUrls" is not allowed here.'],
    ['a mark of the device', form({}, { RefreshAvailable: false }), '"RefreshAvailable" is not allowed here.'],
    ['what only a good activity has', { ...form(), Validating: false }, '"Validating" is not allowed here.'],
    ['less than that', form({ FormName: 'MobileActivityCheckUpdate_sr' }), '"Attachments" is missing.'],
    ['a photo out of place', form({ Attachments: { FormAttachmentInfo: [photo] } }), 'is not where the photo will be.'],
  ])('with %s is refused', async (_, body, message) => {
    expect(await outcome(update(body))).toEqual([400, expect.stringContaining(message)]);
    // A refused message must leave nothing behind, not even the parts of it that were valid.
    expect((await desk.order(METER)).forms).toEqual([]);
  });
});

describe('an order', () => {
  test('is completed after its activity, and only once', async () => {
    const early = complete(METER, 'false');
    expect(await outcome(state(METER, 'Complete', early))).toEqual([500, expect.stringContaining('not completed')]);
    const activity = { Complete: { SubmittedAt, UserID: 'crew1', Latitude: 54.52, Longitude: -1.55 } };
    expect(await outcome(crew1.put(`orders/${METER}/0001/state`, activity))).toBe(204);
    const late = { ...early, SubmittedAt: '2026-03-01T08:00:01Z' };
    expect(await outcome(state(METER, 'Complete', late))).toBe(204);
    // An exact repeat gets 204 again, though the order is closed by now, and the client still
    // finds a single removal.
    expect([await outcome(state(METER, 'Complete', late)), await removals()]).toEqual([204, [METER]]);
    expect([stateOf(await desk.order(METER)), await numbers()]).toEqual(['5', expect.not.arrayContaining([METER])]);
    // Well formed but too late: the state of the order answers with 500, whereas a malformed
    // message gets 400.
    expect(await outcome(update(form()))).toEqual([500, expect.stringContaining('not one of your open orders')]);
  });

  test('can be completed with all its activities', async () => {
    expect(await outcome(state(INSPECTION, 'Complete', complete(INSPECTION, 'true')))).toBe(204);
    const { Order } = await desk.order(INSPECTION);
    const states = Order.Activities.Activity.map(
      ({ ActivityData }: any) => ActivityData.ActivityStateData.ActivityState,
    );
    // The set folds equal states into one, so it equals {'1'} only if no activity is in another
    // state.
    expect(new Set(states)).toEqual(new Set(['1']));
  });

  test('that is referred goes back to the desk, with the reason', async () => {
    const refer = reason('Refer', 'RejectFormPanel', EMERGENCY);
    expect(await outcome(state(EMERGENCY, 'Refer', refer))).toBe(204);
    expect([await outcome(state(EMERGENCY, 'Refer', refer)), await removals()]).toEqual([204, [EMERGENCY]]);
    const order = await desk.order(EMERGENCY);
    // The order belongs to nobody and has its first state back. The reason is kept without the
    // namespace it was sent with.
    expect([order.user, stateOf(order), order.Refer]).toEqual([null, '0', { ReferReasonCode: 'SKILL' }]);
  });

  test('that is suspended waits on the list, also after the same message once more', async () => {
    const onsite = () => crew1.send(`orders/${EMERGENCY}/state`, 'Onsite', { OrderNumber: EMERGENCY, UserID: 'crew1' });
    const suspend = reason('Suspend', 'SuspendFormPanel', EMERGENCY);
    await onsite();
    expect(await outcome(state(EMERGENCY, 'Suspend', suspend))).toBe(204);
    expect(stateOf(await desk.order(EMERGENCY))).toBe('1');
    await onsite();
    // This is the message already handled above, sent after the crew member went on site again. It
    // must not suspend the order a second time, so the state is '4' and not '1'.
    await state(EMERGENCY, 'Suspend', suspend);
    expect([stateOf(await desk.order(EMERGENCY)), await numbers()]).toEqual(['4', expect.arrayContaining([EMERGENCY])]);
  });

  test('shows how long it will still take', async () => {
    const etc = { SubmittedAt, UserID: 'crew1', OrderNumber: METER, ActivityNumber: '0001', EstimatedToComplete: 45 };
    expect(await outcome(state(METER, 'UpdateEtc', etc))).toBe(204);
    expect((await desk.order(METER)).EstimatedToComplete).toBe(45);
  });

  // The title shows the row's index through `%#`, because two rows have the same action. A
  // position is refused when an order is completed, although completing an activity takes one.
  test.each([
    ['Complete', { ...complete(METER, 'true'), Force: false }, '"Force"'],
    ['Complete', { ...complete(METER, 'true'), Latitude: '54.52', Longitude: '-1.55' }, '"Latitude"'],
    ['Refer', reason('Refer', 'RejectFormPanel', METER, { Latitude: undefined, Longitude: undefined }), '"Latitude"'],
    ['Suspend', reason('Suspend', 'RejectFormPanel', METER), '"FormName"'],
  ])('takes no %s with a wrong member %#', async (action, members, name) => {
    // Anchored at the start, so the refusal has to be about this very member and not merely
    // mention it.
    expect(await outcome(state(METER, action, members))).toEqual([400, expect.stringMatching(`^${name} `)]);
  });
});
