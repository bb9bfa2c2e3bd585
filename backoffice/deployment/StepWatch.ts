import { isStep, type Order } from './Order.ts';
import { isClosed } from './OrderState.ts';

interface Step {
  number: string;
  workOrder: unknown;
  /** All that is said of it, but for what follows from the other steps. */
  text: string;
}

function read({ values, activities }: Order): Step {
  const { isActiveStep, numberOfStepsBeforeActive, ...own } = values;
  return {
    number: own.OrderNumber as string,
    workOrder: own.WorkOrderNumber,
    text: JSON.stringify([own, activities]),
  };
}

/** The steps of a switching order in their sequence, whoever has them. */
export function stepsOf(workOrder: unknown, orders: readonly Order[]): Order[] {
  const steps = orders.filter((order) => isStep(order) && order.values.WorkOrderNumber === workOrder);
  return steps.toSorted((a, b) => Number(a.values.stepSequenceNumber) - Number(b.values.stepSequenceNumber));
}

/** Says which of the steps has its turn, and how many there are before the next one of whoever has the step. */
function count(steps: readonly Order[]): void {
  const active = steps.find(({ values }) => !isClosed(values.OrderState));
  const left = active ? steps.slice(steps.indexOf(active)) : [];
  for (const step of steps) {
    const { CurrentAssignedMobileUserId: user } = step.values;
    const before = left.findIndex(({ values }) => values.CurrentAssignedMobileUserId === user);
    step.values.isActiveStep = step === active;
    step.values.numberOfStepsBeforeActive = user ? before : undefined;
  }
}

/** Notices what becomes of the steps of switching orders, whoever or whatever changes them. */
export class StepWatch {
  #known = new Map<string, Step>();

  /** The steps that have changed, come or gone since the last look. */
  look(orders: readonly Order[]): Step[] {
    const before = this.#known;
    this.#known = new Map(orders.filter(isStep).map((order) => [order.values.OrderNumber as string, read(order)]));
    const changed = [...this.#known.values()].filter(({ number, text }) => before.get(number)?.text !== text);
    const gone = [...before.values()].filter(({ number }) => !this.#known.has(number));
    const news = [...changed, ...gone];
    for (const workOrder of new Set(news.map((step) => step.workOrder))) count(stepsOf(workOrder, orders));
    return news;
  }
}
