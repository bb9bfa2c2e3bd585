import { getStore } from 'Mobile/store/getStore';

const ADDRESS = /\/orders\/([^/]+)\/(?:state|acknowledgement)$/;

/** What the crew did to orders and the server doesn't know yet, each as the message calls it: `Enroute`, `Refer`. */
export function unsentSteps(): { orderNumber: string; step: string }[] {
  return getStore('MessageLoStore').allRecords.flatMap(({ data: { method, url, params } }) => {
    const [, orderNumber] = (method === 'PUT' && ADDRESS.exec(url)) || [];
    if (!orderNumber) return [];
    return { orderNumber: decodeURIComponent(orderNumber), step: Object.keys(JSON.parse(String(params)))[0] ?? '' };
  });
}

export function isStepUnsent(step: string, orderNumber: string): boolean {
  return unsentSteps().some((unsent) => unsent.step === step && unsent.orderNumber === orderNumber);
}
