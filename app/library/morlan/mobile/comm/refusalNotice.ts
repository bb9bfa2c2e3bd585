import { app } from 'Mobile/app';
import { filledText } from 'Morlan/mobile/common/Localization';
import { attempt } from 'platform/log';
import type { QueuedMessage } from './Queue';
import type { ServerResponse } from './request';

/** Tells the crew that something it did will not reach the server. A message that says nothing of use harms nobody. */
export function tellOfRefusal({ data }: QueuedMessage, response: ServerResponse): void {
  if (data.method === 'GET' || data.method === 'DELETE') return;
  attempt('tellOfRefusal', () => {
    app.fire('onReceiveNotification', filledText('MessageRefused', subjectOf(data), reasonOf(response)), true);
  });
}

/** What was done and to which order, or the name of the photo. */
function subjectOf({ url, params }: QueuedMessage['data']): string {
  if (typeof params === 'object') return params?.FilePath?.split('/').at(-1) ?? '';
  const order = /\/orders\/([^/]+)/.exec(url)?.[1];
  return [Object.keys(parse(params))[0], order && decodeURIComponent(order)].filter(Boolean).join(' ');
}

function reasonOf({ responseText, statusText, status }: ServerResponse): string {
  return String(parse(responseText).Message || statusText || status);
}

function parse(text: string): Record<string, unknown> {
  try {
    return JSON.parse(text) ?? {};
  } catch {
    return {};
  }
}
