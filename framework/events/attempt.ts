import { logFailure } from 'platform/log';

/** Runs a handler. Its failure is logged under the given name, also one that comes later, and stops nobody else. */
export function attempt(name: string, run: () => unknown): void {
  const onFailure = (failure: unknown) => logFailure(name, failure);
  try {
    const answer = run();
    if (answer instanceof Promise) answer.catch(onFailure);
  } catch (failure) {
    onFailure(failure);
  }
}
