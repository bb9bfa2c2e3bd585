import { app } from 'Mobile/app';
import { NotificationController } from 'Mobile/controller/NotificationController';
import { NotificationHandler } from 'Morlan/mobile/logic/NotificationHandler';
import 'framework/ui/kinds';
import { Root } from 'framework/ui/Root';
import { push } from 'platform/Push';
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';

const controller = new NotificationController();

beforeAll(() => {
  new Root();
  controller.init();
});

afterEach(() => {
  push.stopSocket();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

test('each text is read out as it stands, and shows for five seconds', () => {
  vi.useFakeTimers();
  const shown = () => page.getByRole('alert').query()?.textContent;
  app.fire('onReceiveNotification', 'New information');
  expect(shown()).toBe('New information');
  vi.advanceTimersByTime(4000);
  app.fire('onReceiveNotification', 'Refused: <b>closed</b>');
  vi.advanceTimersByTime(4999);
  expect(shown()).toBe('Refused: <b>closed</b>');
  vi.advanceTimersByTime(1);
  expect(shown()).toBeUndefined();
});

test('once the orders are there, the server and the return to the client start a pull', () => {
  const retrieve = vi.spyOn(NotificationHandler, 'retrieveNotification').mockResolvedValue();
  let socket: { onopen(): void; onmessage(event: { data: string }): void };
  vi.stubGlobal(
    'WebSocket',
    class {
      constructor() {
        socket = this as any;
      }
      send() {}
      close() {}
    },
  );
  push.startSocket('server', 80, 'crew1', 'key', true);
  const wake = () => {
    socket.onopen();
    socket.onmessage({ data: '{}' });
    document.dispatchEvent(new Event('visibilitychange'));
  };
  wake();
  expect(retrieve).not.toHaveBeenCalled();
  for (let i = 0; i < 2; i++) controller.initializeNotificationListeners();
  wake();
  expect(retrieve.mock.calls).toEqual(Array(3).fill([true, false]));
});
