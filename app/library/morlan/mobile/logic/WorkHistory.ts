import type { WorkHistoryDetailData } from 'Mobile/model/WorkHistoryDetailModel';
import { getStore } from 'Mobile/store/getStore';
import { Comm } from 'Morlan/mobile/comm/Comm';
import { isSuccess, type ServerResponse } from 'Morlan/mobile/comm/request';
import { Globals } from 'Morlan/mobile/common/Globals';
import { text } from 'Morlan/mobile/common/Localization';
import { Logger } from 'Morlan/mobile/common/Logger';
import { resource } from 'Morlan/mobile/common/utilities/address';
import type { DataRecord } from 'framework/data/DataRecord';
import { elementsOf } from 'framework/data/fields';
import { logFailure } from 'platform/log';
import { getOrderRecord } from './task/orders';

/** What to tell the crew when there is nothing to show. */
type Refusal = string | undefined;

/** Stores what an answer has brought. */
type Take = (response: ServerResponse) => Refusal;

const { BAD_REQUEST } = Globals.httpStatus;

const USER_CLASSES = [
  'UserClassTechnician',
  'UserClassSupervisor',
  'UserClassDispatcher',
  'UserClassCallTaker',
  'UserClassManager',
  'UserClassSystemAdministrator',
  'UserClassCrew',
];

/** The forms that were sent for the crew's orders, by whomever. What was read once stays on the device with its order. */
export const WorkHistory = new (class WorkHistory {
  /** What is being read, by its address. */
  readonly #reading = new Map<string, Promise<Refusal>>();

  /** What the user who sent a form is; the server says it as a number. */
  translateUserClassEnum(userClass: string | number): string {
    return text(USER_CLASSES[userClass as number]);
  }

  /** The icon of a form whose details are on the device. */
  setDetailsReceived(formId: string): string {
    const form = getStore('WorkHistorySummaryStore').findAllExact('FormId', formId);
    return form?.data.DetailsReceived ? 'kep-icon-chevron-right' : '';
  }

  /** Finds out which forms were sent for an order, from the server if the device doesn't know. */
  async retrieveWorkHistorySummary(orderNumber: string): Promise<Refusal> {
    if (!getStore('WorkHistorySummaryStore').findAllExact('OrderNumber', orderNumber)) {
      return this.refreshWorkHistorySummary(orderNumber);
    }
    Logger.info(`History for ${orderNumber} found. Return saved data.`);
    return undefined;
  }

  /** Asks the server for them once more. */
  refreshWorkHistorySummary(orderNumber: string): Promise<Refusal> {
    return this.#read(resource`orders/${orderNumber}/workhistory`, (response) => takeForms(orderNumber, response));
  }

  /** Gets what was entered in a form, from the server if it isn't on the device. */
  async retrieveWorkHistoryDetail(formId: string): Promise<Refusal> {
    if (!this.getDetail(formId)) {
      return this.#read(resource`orders/${formId}/workhistorydetails`, (response) => takeDetail(formId, response));
    }
    Logger.info(`History detail for ${formId} found. Return record.`);
    return undefined;
  }

  getDetail(formId: string): DataRecord<WorkHistoryDetailData> | null {
    return getStore('WorkHistoryDetailStore').findAllExact('FormId', formId);
  }

  /** Whoever asks for the same again waits for the same answer. */
  #read(address: string, take: Take): Promise<Refusal> {
    const present = this.#reading.get(address);
    if (present) {
      Logger.verbose(`${address} is being read already`);
      return present;
    }
    const reading = read(address, take).finally(() => this.#reading.delete(address));
    this.#reading.set(address, reading);
    return reading;
  }
})();

async function read(address: string, take: Take): Promise<Refusal> {
  if (!Comm.getNetworkConnectivity()) {
    Logger.info('No network connection');
    return text('ServerNotRespondingMsg');
  }
  const response = await Comm.sendGetRequest(address);
  Logger.info(`Response from server for ${address}: ${response.status}`);
  try {
    return take(response);
  } catch (failure) {
    logFailure(`The answer for ${address} can't be read`, failure);
    return text('ServerNotRespondingMsg');
  }
}

function takeForms(orderNumber: string, response: ServerResponse): Refusal {
  if (!isSuccess(response)) return text('ServerNotRespondingMsg');
  // The order may have left the device meanwhile, with all that belongs to it.
  if (!getOrderRecord(orderNumber)) return undefined;
  const store = getStore('WorkHistorySummaryStore');
  const forms = formsIn(response.responseText).map((form) =>
    store.type!.read({
      ...form,
      OrderNumber: orderNumber,
      DetailsReceived: !!WorkHistory.getDetail(form.WorkHistorySummaryData.FormId),
    }),
  );
  store.batch(() => {
    store.remove(store.findAllRecords('OrderNumber', orderNumber));
    store.add(forms);
  });
  store.sync();
  return forms.length ? undefined : text('NoWorkHistory');
}

/** An order without a history has an empty answer. */
function formsIn(answer: string): any[] {
  const activities = answer && JSON.parse(answer).WorkHistorySummary?.Activities;
  return elementsOf(activities).flatMap(({ ActivityNumber, WorkHistorySummaries }) =>
    elementsOf(WorkHistorySummaries).map((form) => ({ ...form, ActivityNumber })),
  );
}

function takeDetail(formId: string, response: ServerResponse): Refusal {
  if (!isSuccess(response)) {
    return (response.status === BAD_REQUEST && response.statusText) || text('ServerNotRespondingMsg');
  }
  const form = getStore('WorkHistorySummaryStore').findAllExact('FormId', formId);
  if (!form) {
    Logger.error(`Cannot find the work history summary record for form ID ${formId}`);
    return undefined;
  }
  const { WorkHistoryDetails } = JSON.parse(response.responseText);
  const details = getStore('WorkHistoryDetailStore');
  const { OrderNumber } = form.data;
  details.add(details.type!.read({ ...WorkHistoryDetails, FormId: formId, OrderNumber }));
  form.set({ DetailsReceived: true });
  getStore('WorkHistorySummaryStore').sync();
  details.sync();
  return undefined;
}
