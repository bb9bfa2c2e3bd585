/** How serious a line is, from the most talkative to the most serious. */
export type LogLevel = 'VERBOSE' | 'INFO' | 'DEPRECATE' | 'WARN' | 'ERROR';

export type LogSink = (level: LogLevel, message: string) => void;

const CONSOLE_METHOD = {
  VERBOSE: 'debug',
  INFO: 'info',
  DEPRECATE: 'warn',
  WARN: 'warn',
  ERROR: 'error',
} as const;

let sink: LogSink = (level, message) => console[CONSOLE_METHOD[level]](`${level} ${message}`);

/** Sends every later line to `next`, and gives back where they went before. */
export function setLogSink(next: LogSink): LogSink {
  const previous = sink;
  sink = next;
  return previous;
}

/** Writes a line from a layer that doesn't know the application's own log. */
export function log(level: LogLevel, message: string): void {
  sink(level, message);
}

/** The name and message of what failed, then its stack, which in some browsers has only places in the code. */
export function describeFailure(failure: unknown): string {
  const reason = String(failure);
  const { stack } = Object(failure) as Partial<Error>;
  if (!stack) return reason;
  return stack.startsWith(reason) ? stack : `${reason}\n${stack}`;
}

/** Logs an error that was caught: what failed, such as a class and its operation, then the error itself. */
export function logFailure(what: string, failure: unknown): void {
  log('ERROR', `${what}: ${describeFailure(failure)}`);
}

/** Runs a handler. Its failure is logged under the given name, also one that comes later, and stops nobody else. */
export function attempt(name: string, run: () => unknown): void {
  const onFailure = (failure: unknown) => logFailure(`${name} - caught with following exception`, failure);
  try {
    const answer = run();
    if (answer instanceof Promise) answer.catch(onFailure);
  } catch (failure) {
    onFailure(failure);
  }
}
