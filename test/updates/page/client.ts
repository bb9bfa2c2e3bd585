import { getStore } from 'Mobile/store/getStore';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { Queue } from 'Morlan/mobile/comm/Queue';
import { TaskUpdate } from 'Morlan/mobile/logic/TaskUpdate';
import { downloadOrders, fillIn, openForm, startWork } from '../filling';

export const client = { getStore, startWork, downloadOrders, openForm, fillIn, Comm, Queue, TaskUpdate };

Object.assign(window, { client });
