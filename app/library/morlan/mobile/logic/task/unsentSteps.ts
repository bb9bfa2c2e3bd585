import { getStore } from 'Mobile/store/getStore';
import type { QueuedMessage } from 'Morlan/mobile/comm/Queue';

/** What the crew did to an order, as the message calls it: `Enroute`, `Refer`. */
interface Step {
  /** `Unavailable` names none: it takes the crew off the one that is under way. */
  orderNumber: string;
  step: string;
}

const ADDRESS = /\/(?:orders\/([^/]+)\/(?:state|acknowledgement)|users\/[^/]+\/state)$/;

/** The step that the message tells the server of, if any. */
export function stepOf({ data: { method, url, params } }: QueuedMessage): Step | undefined {
  const address = method === 'PUT' && ADDRESS.exec(url);
  if (!address) return undefined;
  const orderNumber = decodeURIComponent(address[1] ?? '');
  const step = Object.keys(JSON.parse(String(params)))[0] ?? '';
  return orderNumber || step === 'Unavailable' ? { orderNumber, step } : undefined;
}

/** What the crew did to orders and the server doesn't know yet. */
export function unsentSteps(): Step[] {
  return getStore('MessageLoStore').allRecords.flatMap((message) => stepOf(message) ?? []);
}

export function isStepUnsent(step: string, orderNumber: string): boolean {
  return unsentSteps().some((unsent) => unsent.step === step && unsent.orderNumber === orderNumber);
}

/** The orders that the server still has with this crew, which is done with them. */
export function departingOrders(): string[] {
  return unsentSteps()
    .filter(({ step }) => step === 'Refer' || step === 'Complete')
    .map(({ orderNumber }) => orderNumber);
}

/** Does a form wait with what rules have filled in on the order, or on its activity? */
export function isFillUnsent(orderNumber: string): boolean {
  const ofOrder = `"OrderNumber":${JSON.stringify(orderNumber)}`;
  return getStore('MessageLoStore').allRecords.some(({ data: { params } }) => {
    const text = typeof params === 'string' ? params : '';
    return /"Extended(Order|Activity)Data":/.test(text) && text.includes(ofOrder);
  });
}
