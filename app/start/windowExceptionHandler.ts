import { Logger } from 'Morlan/mobile/common/Logger';

/** Logs every failure that nobody caught. The client carries on. */
export function installWindowExceptionHandler(): void {
  addEventListener('error', ({ message, filename, lineno, error }) => {
    // The browser's own notice, when a size is told a frame late.
    if (!message.startsWith('ResizeObserver loop')) windowExceptionHandler(message, filename, lineno, error);
  });
  addEventListener('unhandledrejection', ({ reason }) => {
    windowExceptionHandler(String(reason), location.href, 0, reason);
  });
}

function windowExceptionHandler(message: string, url: string, line: number, failure: unknown): void {
  const stack = failure instanceof Error && failure.stack ? ` error stack: ${failure.stack}` : '';
  Logger.error(`Mobile unhandled onerror - message: ${message} url: ${url} line number: ${line}${stack}`);
}
