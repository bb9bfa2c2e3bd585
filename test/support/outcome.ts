/** How some work ends: "done", or the code of its failure, or else the text. */
export const outcome = (work: Promise<unknown>): Promise<string> =>
  work.then(
    () => 'done',
    ({ code, message }: Error & { code?: string }) => code ?? message,
  );
