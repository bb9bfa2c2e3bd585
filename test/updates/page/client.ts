/*
 * Puts the app, its queue, its form logic and the helpers that fill in forms into one object on
 * the window of this page, so that a test outside the page works with this client's own instances
 * through `page.window.client`.
 */
import { app } from 'Mobile/app';
import { getStore } from 'Mobile/store/getStore';
import { PickListUtil } from 'Morlan/common/PickListUtil';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { Queue } from 'Morlan/mobile/comm/Queue';
import { Features } from 'Morlan/mobile/logic/Features';
import { Host } from 'Morlan/mobile/logic/Host';
import { HostValidation } from 'Morlan/mobile/logic/HostValidation';
import { TaskUpdate } from 'Morlan/mobile/logic/TaskUpdate';
import { downloadOrders, fillIn, openForm, openHostForm, startWork } from '../filling';

export const client = {
  app,
  PickListUtil,
  Features,
  HostValidation,
  getStore,
  startWork,
  downloadOrders,
  openForm,
  openHostForm,
  fillIn,
  Comm,
  Queue,
  TaskUpdate,
  Host,
};

Object.assign(window, { client });
