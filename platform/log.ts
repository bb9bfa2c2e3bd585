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

/** Logs an error that was caught: what failed, such as a class and its operation, then the stack. */
export function logFailure(what: string, failure: unknown): void {
  const detail = failure instanceof Error ? (failure.stack ?? String(failure)) : String(failure);
  log('ERROR', `${what}: ${detail}`);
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
