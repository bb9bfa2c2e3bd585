/*
 * Checks how models fill in and convert the data they are given, and how the attachments store
 * matches new data to the records it has. Models are built with `create` or, for a task as the
 * server nests it, with `read`.
 */
import { HostRequestModel } from 'Mobile/model/HostRequestModel';
import { HostResponseListModel } from 'Mobile/model/HostResponseListModel';
import { MapSelfDispatchTaskModel } from 'Mobile/model/MapSelfDispatchTaskModel';
import { TaskUpdateModel } from 'Mobile/model/TaskUpdateModel';
import { AttachmentsStore } from 'Mobile/store/AttachmentsStore';
import { describe, expect, test } from 'vitest';

describe('a form', () => {
  test('has a key of its own, and says nothing that was not filled in', () => {
    const [form, other] = [TaskUpdateModel.create(), TaskUpdateModel.create({ FormId: 'given' })];
    // A form without a `FormId` gets a generated key in the shape of a UUID; a given one becomes
    // the id unchanged.
    expect(form.id).toMatch(/^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/);
    expect(other.id).toBe('given');
    expect(form.data).toMatchObject({ OrderNumber: null, LastHostValidationStatus: null, Validating: false });
    expect(HostRequestModel.create().data).toMatchObject({ OrderNumber: null, SubmittedAt: null });
  });

  test('keeps its list of changed fields to itself', () => {
    // If the records shared one default array, F1 would turn up in the next form as well.
    TaskUpdateModel.create().data.ModifiedHVFields.push('F1');
    expect(TaskUpdateModel.create().data.ModifiedHVFields).toEqual([]);
  });
});

test('a moment that the server wraps is read all the same', () => {
  const moment = '2026-05-14T08:00:00Z';
  const response = HostResponseListModel.create({ SubmittedAt: { content: moment } as any });
  const order = MapSelfDispatchTaskModel.read({
    OrderData: { BusinessRuleData: { Location: [28.97, 41.01], LatestOnSiteAt: { content: moment } } },
  });
  expect([response.data.SubmittedAt, order.data.LatestOnSiteAt]).toEqual([new Date(moment), new Date(moment)]);
  // `Location` puts the longitude first, so [28.97, 41.01] gives latitude 41.01.
  expect(order.data).toMatchObject({ PositionLatitude: 41.01, PositionLongitude: 28.97 });
});

test('a list of attachments that changes keeps the records of those that stay', () => {
  const store = new AttachmentsStore();
  const plan = { FileName: 'plan.pdf', Url: '' };
  store.setData([{ FileName: 'old.pdf' }, plan]);
  const shown = store.last!;
  store.setData([plan, { FileName: 'plan.pdf', Url: 'https://server/plan.pdf' }]);
  // `plan` was last and is now first, still as the same record object. The other plan.pdf has a
  // different `Url` and so counts as another attachment. The object passed in must also come out
  // unaltered.
  expect([store.count, store.first === shown, plan]).toEqual([2, true, { FileName: 'plan.pdf', Url: '' }]);
});
