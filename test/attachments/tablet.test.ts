/*
 * Checks in a browser that the screen listing documents follows the record behind it, whether it
 * was opened from an order, an activity or the photos of a form. The tablet starts once; before
 * each test it is emptied and gets order `a` afresh with its details opened. The tests then change
 * the record directly or fire app events, and compare the title and visible cells that `seen`
 * collects. Opening a list takes time, so those checks poll.
 */
import { app } from 'Mobile/app';
import type { Order } from 'Mobile/model/TaskDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { AttachmentManager } from 'Morlan/common/attachment/AttachmentManager';
import { getAttachments } from 'Morlan/common/attachment/attachments';
import { Task } from 'Morlan/mobile/logic/Task';
import { UpdateSubject } from 'Morlan/mobile/logic/update/openForm';
import type { Release } from 'framework/events/Observable';
import { find, findById } from 'framework/ui/registry';
import { files } from 'platform/Files';
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { bring } from '../orders/support';
import { arriveAtActivities, choose, emptyTablet, screen, startTablet, tap } from '../tablet/support';
import { lookUp, serve } from './support';

let release: Release;
let order: Order;

beforeAll(startTablet);
// Vitest runs the returned function after the test, so what `emptyTablet` set up is released
// before the next test empties the tablet again.
beforeEach(async () => {
  release = await emptyTablet();
  order = bring('a');
  choose(order);
  tap('btndetails');
  return () => release();
});

/**
 * Replaces the whole list of documents. Called without names it sets an empty list, which is how a
 * test takes the last document away.
 */
const offer = (...FileNames: string[]) => order.set({ OrderAttachment: FileNames.map((FileName) => ({ FileName })) });

/** The title, and what is listed. */
const seen = () => [
  find('#maintoolbartitle')!.text,
  ...page
    .getByRole('gridcell')
    .elements()
    .filter((cell) => cell.checkVisibility())
    .map(({ textContent }) => textContent.trim()),
];

test('the documents of an order come over it, and go with the last one also from below another screen', async () => {
  const home = screen();
  expect(find('#orderattachmentbtn')!.isVisible).toBe(false);
  offer('plan.pdf', 'site.jpg');
  tap('orderattachmentbtn');
  await expect.poll(seen).toEqual(['Attachments: a', 'plan.pdf', 'site.jpg']);
  expect(find('#btndownloadall')!.isVisible).toBe(true);
  // Another screen now lies over the documents. Taking the documents away must leave that screen
  // active, and going back must then skip the list and end at the order's details.
  app.fire('openScreen', findById('hostcontainer')!);
  offer();
  expect(find('#contentcontainer')!.activeItem!.id).toBe('hostcontainer');
  tap('btnbackcloseform');
  expect([find('#contentcontainer')!.activeItem!.id, screen()]).toEqual(['taskcontentcontainer', home]);
});

test('a run ends with the screen', async () => {
  offer('plan.pdf');
  tap('orderattachmentbtn');
  await expect.poll(seen).toEqual(['Attachments: a', 'plan.pdf']);
  // The delay keeps the answer away long enough to see `loading`. The later `missing` then comes
  // from leaving the screen, not from a finished download.
  await serve(lookUp('plan.pdf'), { delay: 5000 });
  find('#btndownloadall')!.element.click();
  const state = () => AttachmentManager.stateOf(getAttachments(order)[0]!);
  await expect.poll(state).toBe('loading');
  tap('btnbackcloseform');
  await expect.poll(state).toBe('missing');
});

test('an activity has its documents in its row and over its details, and the screen goes with it', async () => {
  arriveAtActivities();
  tap('btnactivitylist');
  const activity = Task.getActivitiesStore('a')!.first!;
  // Looked up again at each call, because the button is absent at first and the row may be drawn
  // anew when the activity changes.
  const row = () => find('#activitylist')!.rowOf(activity)!.querySelector<HTMLElement>('.md-attachment-btn');
  const overDetails = find('#activitiescontainer #btnactivityattachment')!;
  expect([row(), overDetails.hidden]).toEqual([null, true]);
  activity.set({ ActivityAttachment: { FileName: 'pole.jpg' } });
  app.fire('formsChanged', Task.getOrderRecord('a')!);
  expect([row()!.textContent, overDetails.hidden, overDetails.badgeText]).toEqual(['Attachments1', false, 1]);
  await serve(lookUp('pole.jpg'));
  await AttachmentManager.cacheAndGetFile(getAttachments(activity)[0]!);
  expect([!!row()!.querySelector('.kep-icon-attachment'), overDetails.iconCls]).toEqual([true, 'kep-icon-attachment']);
  row()!.click();
  await expect.poll(seen).toEqual(['Attachments: 1', 'pole.jpg']);
  app.fire('cleanUpActiveScreenHistory', 'a', '1');
  expect(find('#contentcontainer')!.activeItem!.id).toBe('taskcontentcontainer');
});

test('the photos of a form stay listed until none is left, and then the empty list', async () => {
  const LocalFileUrls = [{ FileName: 'pole.jpg', Url: `${files.address}pole.jpg`, Size: 1, Downloaded: true }];
  const { ActivityNumber } = order.data;
  const [form] = getStore('TaskUpdateStore').add({
    OrderNumber: 'a',
    ActivityNumber,
    FormName: 'SiteSafety',
    LocalFileUrls,
  });
  app.getController('AttachmentsController')!.showPhotos(new UpdateSubject(order, 'SiteSafety'));
  await expect.poll(seen).toEqual(['Attachments: Safety on site', 'pole.jpg']);
  expect(find('#btndownloadall')!.isVisible).toBe(false);
  form!.set({ LocalFileUrls: [] });
  // Read without polling: the open list has to follow the change of the record at once. The title
  // stays, unlike with orders and activities, whose screen closes.
  expect(seen()).toEqual(['Attachments: Safety on site']);
});
