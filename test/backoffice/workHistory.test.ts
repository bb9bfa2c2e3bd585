/*
 * Tests what crew members can read of the forms sent for an order, first as a summary by activity
 * and then one form in full. The first test uses the history that the sample data has. The second
 * puts a form straight into the deployment and follows it from the summary to its details.
 */
import { afterAll, beforeEach, expect, test } from 'vitest';
import { CrewClient } from './CrewClient.ts';
import { startBackOffice } from './support.ts';

const { origin, desk, deployment, stop } = await startBackOffice();
afterAll(stop);
beforeEach(() => desk.reset());

const crew1 = new CrewClient(origin, 'crew1');
const ORDER = '4190002';

test('the history of an order has the forms of all crews by their activities', async () => {
  const { WorkHistorySummary } = await crew1.get(`orders/${ORDER}/workhistory`);
  expect(WorkHistorySummary.OrderNumber).toBe(ORDER);
  const [first, second] = WorkHistorySummary.Activities;
  expect([first.ActivityNumber, first.WorkHistorySummaries.length]).toEqual(['0001', 2]);
  // A single form comes as an object, not as a list of one, unlike the two forms of the first
  // activity.
  expect(second).toMatchObject({
    ActivityNumber: '0002',
    WorkHistorySummaries: { WorkHistorySummaryData: { FormName: 'JobReport', SubmittedBy: 'Tom Okafor' } },
  });
  expect((await crew1.request('GET', 'orders/4170001/workhistory')).status).toBe(204);
});

test('a form that was sent just now can be read, as long as its order is the reader’s', async () => {
  const details = 'orders/form-1/workhistorydetails';
  // Before the form exists its id is refused, so the later success must come from the form added
  // here.
  expect((await crew1.request('GET', details)).status).toBe(400);
  const form = { OrderNumber: '4170001', FormId: 'form-1', FormName: 'MeterReading', SubmittedAt: '' };
  deployment().forms.set('form-1', { ...form, SubmittedBy: 'crew1', data: { MeterReadingValue: 7 } });
  const { WorkHistorySummary } = await crew1.get('orders/4170001/workhistory');
  // The form names no activity and is listed under 0001.
  expect(WorkHistorySummary.Activities.map(({ ActivityNumber }: any) => ActivityNumber)).toEqual(['0001']);
  expect((await crew1.get(details)).WorkHistoryDetails).toMatchObject({
    FormId: 'form-1',
    UpdateData: { MeterReading: { MeterReadingValue: 7 } },
  });
  // For crew2 the form is refused just like an unknown one.
  expect((await new CrewClient(origin, 'crew2').request('GET', details)).status).toBe(400);
});
