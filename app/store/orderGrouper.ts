import type { Order, TaskDetailData } from 'Mobile/model/TaskDetailModel';
import { DateTimeUtil } from 'Morlan/common/DateTimeUtil';
import { text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import type { Direction, Grouper } from 'framework/data/StoreBase';

const EMERGENCY = 0;
const SCHEDULED = 1;
const UNSCHEDULED = 2;

/** Emergencies come first, then the orders of each two hours, in this direction, then those without a time. */
export const orderGrouper = (direction: Direction = 'ASC'): Grouper<TaskDetailData> => ({
  group(order) {
    const kind = kindOf(order);
    if (kind === SCHEDULED) return labelOfHours(order);
    return text(kind === EMERGENCY ? 'EmergencyOrders' : 'Unscheduled');
  },

  compare(a, b) {
    const [kindA, kindB] = [kindOf(a), kindOf(b)];
    if (kindA === UNSCHEDULED && kindB === SCHEDULED) reportMissingTime(a, b);
    if (kindB === UNSCHEDULED && kindA === SCHEDULED) reportMissingTime(b, a);
    const isEarlier = a.data._taskSortField < b.data._taskSortField;
    return kindA - kindB || (isEarlier === (direction === 'ASC') ? -1 : 1);
  },
});

const kindOf = ({ data }: Order) => (data.IsEmergency ? EMERGENCY : data._taskSortField ? SCHEDULED : UNSCHEDULED);

/** By moment and time zone. Lists are put in order anew after each change, and writing dates takes long. */
const labels = new Map<string, string>();

function labelOfHours(order: Order): string {
  const value: unknown = order.data._taskSortField;
  const date = DateTimeUtil.convertToDate(value);
  if (!date) {
    report(order.id, Logger.error, `TaskList.grouper: no time can be read from ${value}`);
    return '';
  }
  // A copy: in another time zone, Chromium's dates can keep the hour that they had.
  const time = new Date(date);
  const key = `${time.getTime()} ${time.getTimezoneOffset()}`;
  let label = labels.get(key);
  if (label !== undefined) return label;
  const hour = time.getHours() - (time.getHours() % 2);
  const [start, end] = [hour, hour + 2].map(
    (hours) => new Date(time.getFullYear(), time.getMonth(), time.getDate(), hours),
  );
  const [from, to] = [start, end].map((moment) => DateTimeUtil.getFormattedDateValue(moment, 'time'));
  label = `${from} - ${to}, ${DateTimeUtil.getFormattedDateValue(start, 'date')}`;
  labels.set(key, label);
  return label;
}

/** Said once: that some orders have no time is nothing unusual. */
function reportMissingTime(order: Order, other: Order): void {
  const [first, second] = [order, other].map(({ data }) => `${data.OrderNumber} sorting value=${data._taskSortField}`);
  const field = '_taskSortField';
  report(field, Logger.warn, `TaskList.grouper: missing the sorting value for the field [${field}] ${first} ${second}`);
}

const reported = new Set<string>();

/** The list is put in order anew after each change: what is wrong with an order, for example, is reported once. */
function report(subject: string, log: (message: string) => void, message: string): void {
  if (reported.has(subject)) return;
  reported.add(subject);
  log(message);
}
