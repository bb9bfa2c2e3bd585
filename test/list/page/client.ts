/*
 * Starts the whole client in its page and hands its parts to the tests through window.client. The
 * observer is in place before startClient runs, so masks also records what is shown during the
 * start.
 */
import { app } from 'Mobile/app';
import { startClient } from 'Mobile/application';
import { getStore } from 'Mobile/store/getStore';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { setHostUrl } from 'Morlan/mobile/common/utilities/address';
import { Emergency } from 'Morlan/mobile/logic/Emergency';
import { Login } from 'Morlan/mobile/logic/Login';
import { NotificationHandler } from 'Morlan/mobile/logic/NotificationHandler';
import { Task } from 'Morlan/mobile/logic/Task';
import { TaskPersist } from 'Morlan/mobile/logic/TaskPersist';
import { TaskRefresh } from 'Morlan/mobile/logic/TaskRefresh';

/** What the masks over the screen have said, one after the other. The empty text stands for a free screen. */
const masks: string[] = [''];

new MutationObserver(() => {
  // Without a mask there is no such element, and the empty text is recorded.
  const text = document.querySelector('.ui-modal > .ui-mask .ui-busy span')?.textContent ?? '';
  // Many changes leave the text as it is, so just a new text is added.
  if (text !== masks.at(-1)) masks.push(text);
}).observe(document, { subtree: true, childList: true, characterData: true });

const started = startClient();

async function signIn(user = 'crew1', password = user): Promise<void> {
  // Stores and listeners may not be ready before the start is done.
  await started;
  setHostUrl(location.hostname, location.port, 'http');
  await Login.submitLogin(user, password);
}

export const client = {
  app,
  Comm,
  Emergency,
  getStore,
  masks,
  NotificationHandler,
  signIn,
  started,
  Task,
  TaskPersist,
  TaskRefresh,
};

Object.assign(window, { client });
