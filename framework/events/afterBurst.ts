/**
 * Makes a listener that calls the handler once for a burst: so many milliseconds after the last call, and with its values.
 */
export function afterBurst<Values extends unknown[]>(time: number, handler: (...values: Values) => unknown) {
  let timer: ReturnType<typeof setTimeout>;
  return async (...values: Values): Promise<void> => {
    clearTimeout(timer);
    await new Promise<void>((resolve) => {
      timer = setTimeout(resolve, time);
    });
    await handler(...values);
  };
}
