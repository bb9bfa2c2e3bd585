/*
 * Follows one request for follow-up work from a tablet to the desk, and the desk's answer back.
 * The form is filled in and sent while the browser context is offline, so the request has to wait
 * on the device. Once the network is back, the test waits with allSent before it reads what the
 * desk received. The order number found in that request then leads through the menu to the
 * response.
 */
import { expect } from 'vitest';
import { chooseRow, openOrder, SURPRISE, takePhoto, tap, unmasked } from '../../scripts/browser.js';
import { allSent, begin } from './support/begin.ts';
import { test } from './support/client.ts';
import { choose } from './support/filling.ts';

test('a tablet asks for follow-up work, with a photo, without a network, and the crew reads the answer', async ({
  tablet,
  server,
}) => {
  const desk = await begin(tablet, server.address);
  await openOrder(tablet, 'Check low voltage');
  // The order is opened beforehand; from here until the form has closed after Send, nothing can
  // reach the server.
  await tablet.context().setOffline(true);
  await chooseRow(tablet, 'Back office');
  await tablet.locator('#hostrequestlist').getByText('Follow-up work').tap();
  await unmasked(tablet);
  await choose(tablet, 'Who is needed', 'Tree surgeons');
  await takePhoto(tablet);
  await tap(tablet, 'Send');
  await tablet.getByText('Select a request to fill it in.').waitFor();
  await tablet.context().setOffline(false);

  await tablet.getByText('New information has arrived.').waitFor();
  await allSent(tablet);
  const [request] = (await desk.requests()).filter(({ path }) => path.endsWith('host/request'));
  // The number comes from the request itself, because the option with the responses carries it
  // further down.
  const { OrderNumber, HostData, Attachments } = request!.body.HostRequest.HostRequestData;
  expect(HostData.WorkRequest).toMatchObject({ ResourceCode: 'TREE', WorkRequestType: 'CLEARANCE' });
  expect(Attachments.FormAttachmentInfo).toHaveLength(1);
  // The photo travels apart from the form: the request holds one attachment entry, and the picture
  // follows in a PUT that has to end with 204.
  const upload = (await desk.requests()).find(({ method, path }) => method === 'PUT' && path === '/Vuv/upload');
  expect(upload!.status).toBe(204);
  await tablet.locator('.m-main-menu-badge').waitFor();
  await tablet.locator('#btnmainmenu').tap();
  await tablet.waitForTimeout(SURPRISE);
  expect(await tablet.locator('#menulist .m-item-extra-info').textContent()).toBe('1');
  await tablet.locator('#menulist').getByText('Back office').tap();
  await tablet.waitForTimeout(SURPRISE);
  await tablet.locator('#hostleftpaneselector').getByRole('combobox').tap();
  await tablet.waitForTimeout(SURPRISE);
  await tablet.getByRole('option', { name: `Responses: ${OrderNumber}` }).tap();
  await tablet.waitForTimeout(SURPRISE);
  await tablet.locator('#hostresponselist').getByText('Follow-up work is planned').tap();
  await tablet.getByText('A crew has been booked.').waitFor();
});
