import { type LogLevel, log } from 'platform/log';

/** The levels that `log` knows, by the names of the console's channels. */
const PRIORITIES: { [priority: string]: LogLevel } = { info: 'INFO', warn: 'WARN', error: 'ERROR' };

/** Where every part of the application writes its diagnostic lines, each at one of five levels. */
export const Logger = {
  Level: {
    VERBOSE: 'VERBOSE',
    INFO: 'INFO',
    DEPRECATE: 'DEPRECATE',
    WARN: 'WARN',
    ERROR: 'ERROR',
  } satisfies Record<LogLevel, LogLevel>,

  verbose: (message: string) => log('VERBOSE', message),
  info: (message: string) => log('INFO', message),
  deprecate: (message: string) => log('DEPRECATE', message),
  warn: (message: string) => log('WARN', message),
  error: (message: string) => log('ERROR', message),

  /** @deprecated A line should say its level. */
  log: (message: string, priority = '') => log(PRIORITIES[priority] ?? 'VERBOSE', message),
};
