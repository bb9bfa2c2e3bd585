import type { Desk } from '../../backoffice/Desk.ts';

/** What crews have told of their orders, as it came: the answer, which order or activity, what, and in which form. */
export async function stepsSent(desk: Desk): Promise<string[]> {
  const requests = await desk.requests();
  return requests.flatMap(({ method, path, body, status }) => {
    const [, about] = /\/orders\/(\d.*)\/\w+$/.exec(path) ?? [];
    if (!about || method !== 'PUT') return [];
    const [step] = Object.keys(body);
    return [status ?? 'unanswered', about, step, body.OrderUpdate?.ActivityUpdateData.FormName].join(' ').trim();
  });
}
