import type { TaskDetailData } from 'Mobile/model/TaskDetailModel';
import { DateTimeUtil } from 'Morlan/common/DateTimeUtil';
import { text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import type { DataRecord } from 'framework/data/DataRecord';
import type { Grouper } from 'framework/data/StoreBase';

type Order = DataRecord<TaskDetailData>;

const EMERGENCY = 0;
const SCHEDULED = 1;
const UNSCHEDULED = 2;

/** Emergencies come first, then the orders of each two hours, then those without a time. */
export const orderGrouper: Grouper<TaskDetailData> = {
  group(order) {
    const kind = kindOf(order);
    if (kind === SCHEDULED) return labelOfHours(order);
    return text(kind === EMERGENCY ? 'EmergencyOrders' : 'Unscheduled');
  },

  compare(a, b) {
    const [kindA, kindB] = [kindOf(a), kindOf(b)];
    if (kindA === UNSCHEDULED && kindB === SCHEDULED) reportMissingTime(a, b);
    if (kindB === UNSCHEDULED && kindA === SCHEDULED) reportMissingTime(b, a);
    return kindA - kindB || (a.data._taskSortField < b.data._taskSortField ? -1 : 1);
  },
};

const kindOf = ({ data }: Order) => (data.IsEmergency ? EMERGENCY : data._taskSortField ? SCHEDULED : UNSCHEDULED);

/** By the start of the two hours. Thousands of orders share a few dozen labels, and formatting dates takes long. */
const labels = new Map<number, string>();

function labelOfHours(order: Order): string {
  const time = DateTimeUtil.convertToDate(order.data._taskSortField);
  if (!time) {
    report(order, Logger.error, `TaskList.grouper: no time can be read from ${order.data._taskSortField}`);
    return '';
  }
  const hour = time.getHours() - (time.getHours() % 2);
  const start = new Date(time.getFullYear(), time.getMonth(), time.getDate(), hour);
  let label = labels.get(start.getTime());
  if (label === undefined) {
    const end = new Date(time.getFullYear(), time.getMonth(), time.getDate(), hour + 2);
    const [from, to] = [start, end].map((moment) => DateTimeUtil.getFormattedDateValue(moment, 'time'));
    label = `${from} - ${to}, ${DateTimeUtil.getFormattedDateValue(start, 'date')}`;
    labels.set(start.getTime(), label);
  }
  return label;
}

function reportMissingTime(order: Order, other: Order): void {
  const [first, second] = [order, other].map(({ data }) => `${data.OrderNumber} sorting value=${data._taskSortField}`);
  const message = `TaskList.grouper: missing the sorting value for the field [_taskSortField] ${first} ${second}`;
  report(order, Logger.warn, message);
}

const reported = new Set<string>();

/** An order is reported once: the list is put in order anew after each change. */
function report(order: Order, log: (message: string) => void, message: string): void {
  if (reported.has(order.id)) return;
  reported.add(order.id);
  log(message);
}
