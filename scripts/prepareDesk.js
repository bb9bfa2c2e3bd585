/**
 * Gives the crew so many orders, and has the server answer everything so many milliseconds late.
 *
 * @param {string} address
 * @param {{ orders?: number, delay?: number }} conditions
 */
export async function prepareDesk(address, { orders, delay }) {
  /** @param {string} path @param {object} body */
  const post = (path, body) =>
    fetch(new URL(`/backoffice/${path}`, address), { method: 'POST', body: JSON.stringify(body) });
  await post('reset', { orders });
  if (delay) await post('faults', { delay, times: 100_000 });
}
