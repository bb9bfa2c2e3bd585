import { getStore } from 'Mobile/store/getStore';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { Queue } from 'Morlan/mobile/comm/Queue';
import { Host } from 'Morlan/mobile/logic/Host';
import { TaskUpdate } from 'Morlan/mobile/logic/TaskUpdate';
import { downloadOrders, fillIn, openForm, openHostForm, startWork } from '../filling';

export const client = {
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
