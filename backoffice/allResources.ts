import type { Resource } from './resource.ts';
import { acknowledgement } from './resources/acknowledgement.ts';
import { attachmentServer } from './resources/attachmentServer.ts';
import { authenticate } from './resources/authenticate.ts';
import { changePassword } from './resources/changePassword.ts';
import { completionModel } from './resources/completionModel.ts';
import { config } from './resources/config.ts';
import { credits } from './resources/credits.ts';
import { available, clearEmergency, emergency, unavailable } from './resources/crewState.ts';
import { documentAt, download, photo } from './resources/documents.ts';
import { featuresList } from './resources/featuresList.ts';
import { phoneHelp, tabletHelp } from './resources/help.ts';
import { hostRequest, hostResponse } from './resources/host.ts';
import { directions, geocoding, mapComponent, mapTile } from './resources/map.ts';
import { mapProperties } from './resources/mapProperties.ts';
import { acknowledgeNotifications, notifications } from './resources/notification.ts';
import { completeActivity, completeOrder, enroute, onsite, updateEtc } from './resources/orderState.ts';
import { activities, currentOrders, orderDetails, wholeOrder } from './resources/orders.ts';
import { orderUpdate } from './resources/orderUpdate.ts';
import { otherApp } from './resources/otherApp.ts';
import { checkPickLists, pickLists } from './resources/pickLists.ts';
import { position } from './resources/position.ts';
import { refer, suspend } from './resources/reasons.ts';
import { resequence } from './resources/resequence.ts';
import { dispatch, searchLogIn, userAssignable } from './resources/selfDispatch.ts';
import { stepDetails, steps } from './resources/switchingOrders.ts';
import { openTimesheet, rejectedTimesheets, saveTimesheet, timesheet, timesheets } from './resources/timesheet.ts';
import { readyForUpload, upload } from './resources/upload.ts';
import { userDetails } from './resources/userDetails.ts';
import { logOff, logOn, reconnect } from './resources/userState.ts';
import { validation } from './resources/validation.ts';
import { workHistory, workHistoryDetails } from './resources/workHistory.ts';

/** All that clients can ask for. Of two whose paths fit, the first one answers. */
export const resources: Resource[] = [
  acknowledgement,
  attachmentServer,
  otherApp,
  authenticate,
  changePassword,
  config,
  checkPickLists,
  pickLists,
  validation,
  featuresList,
  mapProperties,
  mapComponent,
  mapTile,
  geocoding,
  directions,
  notifications,
  acknowledgeNotifications,
  readyForUpload,
  upload,
  download,
  documentAt,
  photo,
  logOn,
  reconnect,
  logOff,
  userDetails,
  position,
  available,
  unavailable,
  emergency,
  clearEmergency,
  saveTimesheet,
  openTimesheet,
  timesheets,
  rejectedTimesheets,
  timesheet,
  currentOrders,
  orderDetails,
  wholeOrder,
  activities,
  steps,
  stepDetails,
  workHistory,
  workHistoryDetails,
  completionModel,
  searchLogIn,
  userAssignable,
  dispatch,
  enroute,
  onsite,
  orderUpdate,
  completeActivity,
  completeOrder,
  refer,
  suspend,
  updateEtc,
  resequence,
  hostRequest,
  hostResponse,
  phoneHelp,
  tabletHelp,
  credits,
];
