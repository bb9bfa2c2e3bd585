import { app } from 'Mobile/app';
import type { UserSessionData } from 'Mobile/model/UserSessionModel';
import { getStore } from 'Mobile/store/getStore';
import { PickListUtil } from 'Morlan/common/PickListUtil';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { Queue } from 'Morlan/mobile/comm/Queue';
import type { ServerResponse } from 'Morlan/mobile/comm/request';
import { getOpValue } from 'Morlan/mobile/common/config/access';
import { loadConfigs } from 'Morlan/mobile/common/config/loadConfigs';
import { setHostUrl } from 'Morlan/mobile/common/utilities/address';
import { CompletionModel } from 'Morlan/mobile/logic/CompletionModel';
import { Step } from 'Morlan/mobile/logic/Step';
import { Task } from 'Morlan/mobile/logic/Task';
import { TaskPersist } from 'Morlan/mobile/logic/TaskPersist';
import { TaskRefresh } from 'Morlan/mobile/logic/TaskRefresh';
import type { Release } from 'framework/events/Observable';
import { configure, downloadConfiguration } from '../configuration/sample';

interface OrderSettings {
  /** The server's state of the order. */
  state?: string;
  activities?: number;
  isEmergency?: boolean;
  workOrder?: string;
  /** What else stands among the order's business data. */
  data?: object;
}

/** The details of an order as the server sends them. */
export const details = (
  OrderNumber: string,
  { state = '1', activities = 1, isEmergency = false, workOrder = `W${OrderNumber}`, data }: OrderSettings = {},
) => ({
  Order: {
    OrderNumber,
    WorkOrderData: { WorkOrderNumber: workOrder },
    InternalData: { ActivityCount: activities, SimpleWorkflow: true },
    OrderData: {
      BusinessRuleData: { OrderClass: '1', IsSingleActivity: activities === 1, IsEmergency: isEmergency, ...data },
      OrderStateData: { OrderState: state },
    },
  },
});

export const activity = (number: number, Equipment = 'Pole') => ({
  ActivityNumber: String(number),
  ActivityType: 'NetworkWork',
  ActivityName: 'Repair',
  ActivityData: { BusinessRuleData: { SequenceNumber: number }, ExtendedData: { Repair: { Equipment } } },
});

export const activities = (OrderNumber: string, ...Activity: object[]) => ({
  Order: { OrderNumber, Activities: { Activity } },
});

/** What a server answers that has these orders for the crew, each with so many activities, and in these states. */
export function answerTo(path: string, onServer: Record<string, number>, states: Record<string, string> = {}) {
  if (path === 'users/crew1/currentorders') {
    return { CurrentOrders: { Order: Object.keys(onServer).map((OrderNumber) => ({ OrderNumber })) } };
  }
  const [, number = '', resource, first, last] = path.split('/').map(decodeURIComponent);
  if (resource === 'detailsonly') return details(number, { activities: onServer[number], state: states[number] });
  const length = Number(last) - Number(first) + 1;
  return activities(number, ...Array.from({ length }, (_, index) => activity(Number(first) + index + 1)));
}

const response = (body: unknown): ServerResponse => ({
  status: 200,
  statusText: '',
  responseText: typeof body === 'string' ? body : JSON.stringify(body),
});

export const answerDetails = (body: unknown) => Comm.fire('loadTaskDetailResponse', true, response(body));
export const answerActivities = (body: unknown) => Comm.fire('activityDetailResponse', true, response(body));

/** A step of the switching order "SO" as the server sends it: "2 crew1". One without a crew member is done. */
function stepOf(text: string) {
  const [number, user = ''] = text.split(' ');
  const step = details(`step ${number}`, {
    workOrder: 'SO',
    data: { OrderClass: '3', SequenceNumber: Number(number) },
  });
  step.Order.OrderData.OrderStateData = { OrderState: user ? '1' : '5', CurrentAssignedMobileUserId: user } as any;
  return step;
}

/** The server answers with these steps, as a whole list unless the request was for one. */
export function answerSteps(
  steps: readonly string[],
  event: StepAnswer = 'loadStepResponse',
  WorkOrderNumber: unknown = 'SO',
): void {
  Comm.fire(event, true, response({ SwitchingSteps: { WorkOrderNumber, Steps: steps.map(stepOf) } }));
}

type StepAnswer = 'loadStepResponse' | 'loadStepDetailsResponse';

/** Puts a step of the switching order "SO" on the device that is the crew's own. */
export const bringStep = (number: number) =>
  bring(`step ${number}`, { workOrder: 'SO', data: { OrderClass: '3', SequenceNumber: number } });

/** Puts an order on the device, as it is after its download. */
export function bring(orderNumber: string, settings: OrderSettings = {}) {
  answerDetails(details(orderNumber, settings));
  const numbers = Array.from({ length: settings.activities ?? 1 }, (_, index) => index + 1);
  answerActivities(activities(orderNumber, ...numbers.map((number) => activity(number))));
  getStore('MessageLoStore').removeAll();
  heard.length = 0;
  return Task.getOrderRecord(orderNumber)!;
}

/** The server has changed an order, and the device fetches it. */
export function fetchChanged(orderNumber: string, settings: OrderSettings): void {
  TaskRefresh.fetch([orderNumber]);
  answerDetails(details(orderNumber, settings));
  answerActivities(activities(orderNumber, activity(1)));
  emptyQueue();
}

/** Nothing waits any more, and a refresh is over by that. */
function emptyQueue(): void {
  for (const message of getStore('MessageLoStore').allRecords) Queue.dequeueMessage(message);
}

/** What waits to be sent: "PUT orders/7/state Enroute". */
export const queued = () =>
  getStore('MessageLoStore').allRecords.map(({ data: { method, url, params } }) => {
    const step = params ? ` ${Object.keys(JSON.parse(String(params)))[0]}` : '';
    return `${method} ${url.split('/resources/')[1]}${step}`;
  });

/** What the application was told, each with its plain values: "taskListLoaded 3". */
export const heard: string[] = [];

const EVENTS = [
  'taskListLoaded',
  'taskDetailsLoaded',
  'activityDetailsReceived',
  'taskRefreshComplete',
  'taskRefreshTimeout',
  'acknowledgeOrder',
  'enrouteOrder',
  'onsiteOrder',
  'clearActiveOrder',
  'orderRemoved',
] as const;

function plain(value: any): unknown {
  if (Array.isArray(value)) return value.map(plain).join();
  return value?.data?.OrderNumber ?? value?.name ?? (typeof value === 'object' ? '' : value);
}

/** Makes the stores and record types of the sample deployment, and follows what happens to orders. */
export async function startOrders(): Promise<void> {
  configure(await downloadConfiguration());
  loadConfigs();
  for (const name of getOpValue('Order_Detail')!.picklist!) PickListUtil.setEntries(name, []);
  setHostUrl(location.hostname, location.port, 'http');
  getStore('CurrentUserStore').add({ LogonID: 'crew1' });
  Comm.start();
  CompletionModel.start();
  Task.start();
  TaskRefresh.start();
  Step.start();
  TaskPersist.listenToStore();
  for (const event of EVENTS) {
    app.on(event, (...values: unknown[]) => heard.push([event, ...values.map(plain)].join(' ').trim()));
  }
}

/** Signs a crew member in who is free for work, unless the session says otherwise. */
export function signIn(session: Partial<UserSessionData> = {}): void {
  app.getController('AuthController')!.mobileNextState('M_ON');
  getStore('UserSessionStore').removeAll();
  getStore('UserSessionStore').add({ State: '1', ...session });
}

/** Leaves no order, no message and no refresh under way. Nothing is sent until the release. */
export async function emptyDevice(): Promise<Release> {
  const release = Comm.holdQueue();
  emptyQueue();
  getStore('CurrentOrderStateStore').clearActiveOrder();
  getStore('TaskDetailStore').removeAll();
  await getStore('MessageLoStore').clearAllData('');
  await TaskPersist.flush();
  heard.length = 0;
  return release;
}
