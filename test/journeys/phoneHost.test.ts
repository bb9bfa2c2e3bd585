/*
 * Sends a request for parts with a photo from the phone to the back office, and has the desk
 * answer about two orders. The desk's record of requests shows what arrived, and the tab of
 * responses shows what came back. After that the client is killed, and the responses have to be
 * there and readable in the new session.
 */
import { expect } from 'vitest';
import { chooseRow, SURPRISE, signIn, takePhoto, tap, unmasked } from '../../scripts/browser.js';
import { allSent, begin } from './support/begin.ts';
import { test } from './support/client.ts';
import { kill } from './support/kill.ts';

test('a phone asks for parts, with a photo, and after a restart the crew reads what was said about two orders', async ({
  phone,
  server,
}) => {
  const desk = await begin(phone, server.address);
  await chooseRow(phone, 'Back office');
  await phone.getByText('Spare parts').tap();
  await unmasked(phone);
  await phone.getByLabel('Part number').fill('F-80');
  await phone.getByLabel('Quantity').fill('2');
  await takePhoto(phone);
  await tap(phone, 'Send');
  await phone.getByRole('tab', { name: 'Requests' }).waitFor();
  // The desk notes other requests as well, so just those to the host are kept. The poll then wants
  // exactly one, answered with 204, and so finds a request that was sent twice.
  const sent = async () => (await desk.requests()).filter(({ path }) => path.endsWith('host/request'));
  await expect.poll(async () => (await sent()).map(({ status }) => status)).toEqual([204]);
  const { OrderNumber, HostData, Attachments } = (await sent())[0]!.body.HostRequest.HostRequestData;
  // The request was begun from the main list and not from an order. A missing number and a null
  // count as the same here.
  expect([OrderNumber ?? null, HostData.PartRequest.PartNumber]).toEqual([null, 'F-80']);
  expect(Attachments.FormAttachmentInfo).toHaveLength(1);

  // Keys that are whole numbers are gone through in ascending order, so the answers are sent, and
  // later read, for 4170002 first.
  const subjects = { '4170002': 'The key is with the neighbour', '4170003': 'The meter is in the cellar' };
  for (const [order, SubjectLine] of Object.entries(subjects)) {
    const HostData = { WorkRequestAnswer: { AnswerText: `Said about ${order}.` } };
    const response = { OrderNumber: order, SubjectLine, FormName: 'WorkRequestAnswer', HostData };
    await desk.respond('crew1', response);
  }
  await phone.getByRole('tab', { name: 'Responses' }).filter({ hasText: '3' }).waitFor();
  await tap(phone, 'Back');
  // Nothing may be left to send when the client is killed, so that the restart is about the
  // responses alone.
  await allSent(phone);

  const next = await kill(phone);
  await signIn(next, server.address);
  await chooseRow(next, 'Back office');
  await next.getByRole('tab', { name: 'Responses' }).tap();
  await next.waitForTimeout(SURPRISE);
  for (const [order, subject] of Object.entries(subjects)) {
    await next.getByText(subject).tap();
    await next.getByText(`Said about ${order}.`).waitFor();
    // After going to a response and back, the list needs a moment before it can be tapped again.
    await next.waitForTimeout(SURPRISE);
    await tap(next, 'Back');
  }
  // None looks as if a finger were still on it.
  const bars = next
    .locator('#hostResponseList .ui-list-row')
    .evaluateAll((rows) => rows.map((row) => getComputedStyle(row).boxShadow));
  // The set joins equal values, so it is ['none'] when no row has a shadow. With no rows at all it
  // would be empty, and the test would fail.
  expect(new Set(await bars)).toEqual(new Set(['none']));
});
