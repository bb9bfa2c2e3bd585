/*
 * Takes a tablet through a whole day, from the orders by way of the back office and the self
 * dispatch map to the timesheet, while the server's JSON answers are rewritten on their way to the
 * page. The rewriting is in place before the sign-in, so the client meets the altered answers from
 * the beginning. The desk gives out orders, answers the crew and withdraws an order in between. At
 * the end, the steps and the form that the server holds must be the same as if the answers had
 * come in their usual form.
 */
import type { Page } from 'playwright';
import { expect } from 'vitest';
import { chooseRow, openForm, openOrder, SURPRISE, tap, turnTo, work } from '../../scripts/browser.js';
import { allSent, begin } from './support/begin.ts';
import { test } from './support/client.ts';
import { choose, openItem } from './support/filling.ts';
import { answer } from './support/panels.ts';
import { stepsSent } from './support/stepsSent.ts';

/** All but the configuration. */
const ANSWERS = /\/(ZVWeb\/resources\/(?!config\/)|ServerCore\/|viewport\/)/;

/** Has the server write like those that make their JSON of XML: no list of one or none, no empty value, no text of digits. */
async function writeOtherwise(page: Page): Promise<void> {
  // JSON.parse calls this from the innermost values outwards, so a list is looked at after its
  // items: ['7'] first becomes [7] and then 7, and an empty list becomes {}.
  const rewrite = (name: string, value: any) => {
    // Items of a list have their index as the name, so the exception holds for a property called
    // Notification, which stays a list even with one item or none.
    if (Array.isArray(value) && value.length < 2 && name !== 'Notification') return value[0] ?? {};
    if (value === '' || value === null) return {};
    // The pattern leaves digits with a leading zero alone: '4190004' becomes a number, but '0001'
    // stays text, as it would otherwise turn into 1.
    return /^(0|[1-9]\d*)$/.test(value) ? Number(value) : value;
  };
  await page.context().route(ANSWERS, async (route) => {
    const response = await route.fetch();
    const body = await response.text();
    // An empty body goes through as it is, since JSON.parse throws on empty text. Status and
    // headers are those of the real answer.
    await route.fulfill({ response, body: body && JSON.stringify(JSON.parse(body, rewrite)) });
  });
}

test('a crew works a whole day with a server that writes lists, empty values and numbers otherwise', async ({
  tablet,
  server,
}) => {
  // This has to come before begin, or the answers to the sign-in would arrive unaltered.
  await writeOtherwise(tablet);
  const desk = await begin(tablet, server.address);
  await desk.putOrder('crew1', '4190004', { NumberOfActivities: 2 });

  await openOrder(tablet, 'Make fallen line safe');
  await work(tablet, 'Acknowledge', 'En route', 'On site');
  await openForm(tablet, 'Job report');
  await choose(tablet, 'Work done', 'Made safe');
  await tablet.getByRole('switch', { name: 'Site left safe' }).tap();
  await turnTo(tablet, '2');
  await tap(tablet, 'Materials used');
  await tap(tablet, 'Add');
  await openItem(tablet, 'Tap to fill in');
  await choose(tablet, 'Material', 'clamp');
  await tablet.getByLabel('Quantity').fill('3');
  await tap(tablet, 'Done');
  await work(tablet, 'Send + Complete');
  await answer(tablet, 'There are warnings on this form', 'Yes');

  await openOrder(tablet, 'Inspect poles');
  await work(tablet, 'En route', 'On site');
  await tablet.locator('#tasksegmentedbtn').getByRole('button', { name: 'To do' }).tap();
  // Each tap takes the first activity that is still to do. Waiting for the count, first 1 and then
  // 0, keeps the second tap from hitting the row that is just leaving the list.
  for (const left of [1, 0]) {
    await tablet.locator('#activitylist').getByRole('button', { name: 'Good' }).first().tap();
    await tablet.locator('#activitylistheader').getByText(`To do (${left})`, { exact: true }).waitFor();
  }
  await work(tablet, 'Complete');

  const HostData = { WorkRequestAnswer: { AnswerText: 'The depot has fuel again.' } };
  await desk.respond('crew1', { SubjectLine: 'Fuel', FormName: 'WorkRequestAnswer', HostData });
  await tablet.getByText('New information has arrived.').waitFor();
  await chooseRow(tablet, /^Back office/);
  await tablet.locator('#hostleftpaneselector').getByRole('combobox').tap();
  await tablet.waitForTimeout(SURPRISE);
  await tablet.getByRole('option', { name: 'Responses: General' }).tap();
  await tablet.waitForTimeout(SURPRISE);
  await tablet.locator('#hostresponselist').getByText('Fuel').tap();
  await tablet.getByText('The depot has fuel again.').waitFor();

  // On the edge of the town there is nothing to do.
  await chooseRow(tablet, 'Self dispatch');
  await tablet.getByRole('button', { name: 'Search for orders here' }).waitFor();
  await tablet.locator('.m-map-canvas').hover({ position: { x: 600, y: 150 } });
  // The text has two letters, so the wheel turns twice. It acts where the mouse was left hovering,
  // which is why the hover comes first.
  for (const _ of 'ab') {
    await tablet.mouse.wheel(0, -120);
    await tablet.waitForTimeout(SURPRISE);
  }
  await tap(tablet, 'Search for orders here');
  await tablet.getByText('No orders found in the displayed region').waitFor();

  await chooseRow(tablet, 'Timesheet');
  await tap(tablet, 'Submit');
  await answer(tablet, 'Do you want to submit it?', 'Yes');
  // The timesheet has to be at the server before the refresh, which asks for what the server has.
  await allSent(tablet);
  // The only one that is left has the hours of this day.
  await tap(tablet, 'Refresh');
  await tablet.getByRole('row').filter({ hasText: '4190004' }).first().waitFor();

  await chooseRow(tablet, 'Jobs');
  await openOrder(tablet, 'Fit smart meter');
  // The order is withdrawn while it is open on the tablet, and its row has to go without a tap
  // from the crew.
  await desk.withdrawOrder('4170001');
  await tablet.getByRole('row').filter({ hasText: 'Fit smart meter' }).waitFor({ state: 'detached' });
  await allSent(tablet);
  const steps = await stepsSent(desk);
  // The filter leaves the other steps out, and the order of those that remain counts: the activity
  // 4190001/0001 is completed before its order.
  expect(steps.filter((step) => step.endsWith('Complete'))).toEqual([
    '204 4190001/0001 Complete',
    '204 4190001 Complete',
    '204 4190004 Complete',
  ]);
  const [report] = (await desk.order('4190001')).forms;
  // An array in toMatchObject must have the same length, so there is exactly one material, and its
  // quantity is the number 3 and not the text that was typed.
  expect(report.data.Materials).toMatchObject([{ MaterialCode: 'CLAMP', MaterialQuantity: 3 }]);
});
