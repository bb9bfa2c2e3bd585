import { Comm } from 'Morlan/mobile/comm/Comm';
import type { ServerResponse } from 'Morlan/mobile/comm/request';

interface Content {
  FormId?: string;
  OrderNumber?: unknown;
  ActivityNumber?: unknown;
  FormName?: string;
  SubmittedAt?: string;
  HostData?: object;
  ValidationStatus?: unknown;
  InResponseTo?: string;
}

let count = 0;

/** A response of the host as the server sends it: each with another id, and later than the one before. */
export function responseOf({ OrderNumber, ActivityNumber, SubmittedAt, ...data }: Content = {}): string {
  count++;
  const moment = SubmittedAt ?? new Date(Date.UTC(2026, 0, 1) + count * 60_000).toISOString();
  const HostResponseData = { FormId: `id ${count}`, FormName: 'WorkRequestAnswer', HostData: {}, ...data };
  const head = { OrderNumber, ActivityNumber, SubjectLine: `response ${count}`, SubmittedAt: moment };
  return JSON.stringify({ HostResponse: { ...head, HostResponseData } });
}

/** The server answers the request for a response. */
export function arrive(responseText: string): void {
  const response: ServerResponse = { status: 200, statusText: '', responseText };
  Comm.fire('loadHostResponse', true, response);
}
