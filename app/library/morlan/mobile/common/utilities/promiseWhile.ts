/** Runs the action again and again while the condition holds, each time after the one before has ended. */
export async function promiseWhile(condition: () => boolean, action: () => PromiseLike<unknown>): Promise<void> {
  await new Promise((resolve) => setTimeout(resolve, 1));
  while (condition()) await action();
}
