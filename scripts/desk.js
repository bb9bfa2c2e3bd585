/**
 * Asks the desk of the back office to change something.
 *
 * @param {string} address Where the client is served.
 * @param {string} method
 * @param {string} path
 * @param {object} body
 */
export async function askDesk(address, method, path, body) {
  const answer = await fetch(new URL(`/backoffice/${path}`, address), { method, body: JSON.stringify(body) });
  if (!answer.ok) throw new Error(`${method} ${path}: ${await answer.text()}`);
}

/**
 * Gives the crew so many orders, and has the server answer everything so many milliseconds late.
 *
 * @param {string} address
 * @param {{ orders?: number, delay?: number }} conditions
 */
export async function prepareDesk(address, { orders, delay }) {
  await askDesk(address, 'POST', 'reset', { orders });
  if (delay) await askDesk(address, 'POST', 'faults', { delay, times: 100_000 });
}
