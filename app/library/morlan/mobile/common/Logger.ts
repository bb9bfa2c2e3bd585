import { type LogLevel, log } from 'platform/log';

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
};
