import { Comm } from 'Morlan/mobile/comm/Comm';
import type { ServerResponse } from 'Morlan/mobile/comm/request';
import { vi } from 'vitest';

const waiting: { url: string; resolve: (response: ServerResponse) => void }[] = [];

/** What is asked for directly from now on waits until the test answers. */
export function holdRequests(): void {
  waiting.length = 0;
  vi.spyOn(Comm, 'sendGetRequest').mockImplementation(
    (url) => new Promise((resolve) => waiting.push({ url, resolve })),
  );
}

/** Answers the request whose address ends so, once it is there. */
export async function answer(path: string, body?: unknown, status = 200): Promise<void> {
  const request = await vi.waitUntil(() => waiting.find(({ url }) => url.endsWith(path)));
  waiting.splice(waiting.indexOf(request), 1);
  request.resolve({ status, statusText: '', responseText: body ? JSON.stringify(body) : '' });
}

/** The history of an order with an activity in which these forms were sent. */
export const historyOf = (OrderNumber: string, ...formIds: string[]) => ({
  WorkHistorySummary: {
    OrderNumber,
    Activities: [
      {
        ActivityNumber: '1',
        WorkHistorySummaries: formIds.map((FormId) => ({ WorkHistorySummaryData: { FormId, FormName: 'JobReport' } })),
      },
    ],
  },
});

export const masked = () => [...document.querySelectorAll('.ui-masked')].map(({ id }) => id);
