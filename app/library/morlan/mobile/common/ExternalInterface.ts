import type { Order } from 'Mobile/model/TaskDetailModel';
import { ModelUtilities } from 'Morlan/common/ModelUtilities';
import { getActivityByNumber } from 'Morlan/mobile/logic/task/activities';
import { getOrderRecord, isMultiActivity } from 'Morlan/mobile/logic/task/orders';
import type { DataRecord } from 'framework/data/DataRecord';
import { unwrap } from 'framework/data/fields';
import { otherApps } from 'platform/Apps';
import { logFailure } from 'platform/log';
import { Logger } from './Logger';
import { DevicePosition } from './Map';

/** Where the messages of forms have a section for each form, by their first member. */
export const SECTIONS = {
  OrderUpdate: 'OrderUpdate.ActivityUpdateData.UpdateData',
  HostRequest: 'HostRequest.HostRequestData.HostData',
} as const;

/** The other applications that the client opens. */
export const ExternalInterface = new (class ExternalInterface {
  /** Where each of them is reached, by key. */
  _AppURIs: { [key: string]: string } | undefined;

  setAppURIs(uris: { [key: string]: string } | null | undefined): void {
    if (uris) this._AppURIs = uris;
  }

  /** Empty where the deployment names no application. */
  getAppURI(key: string): string {
    return encodeURI(this._AppURIs?.[key] ?? '');
  }

  /** Opens the application that the deployment has for this step of an order. Nobody waits for it. */
  launchApp(key: string, orderNumber: string): void {
    this.openExtApp(this.buildAppURL(this.getAppURI(key), orderNumber));
  }

  /**
   * A link that tells another application of an order, and of the form that it is opened from. Empty when there is
   * nothing to open.
   */
  buildAppURL(urlScheme: string, orderNumber?: string | null, form?: DataRecord): string {
    if (!urlScheme) return '';
    const order = orderNumber ? getOrderRecord(orderNumber) : undefined;
    if (order === null) {
      Logger.error('Unable to get order record');
      return '';
    }
    const { FormName, FormId, ActivityNumber } = form?.data ?? {};
    const { latitude, longitude } = order ? positionOf(order, ActivityNumber) : DevicePosition.getGeoLatLong();
    const facts = {
      formname: FormName,
      formid: FormId,
      ordernumber: orderNumber,
      orderstate: order?.data.MyOrderState?.value,
      activitynumber: ActivityNumber,
      latitude,
      longitude,
      data: this.exportRecordJsonString(form),
    };
    const query = Object.entries(facts).map(([key, value]) => `${key}=${encodeURIComponent(value || '')}`);
    const url = `${urlScheme}?${query.join('&')}`;
    Logger.info(`external app URL scheme: ${url}`);
    return url;
  }

  async openExtApp(url: string): Promise<void> {
    if (url && !(await otherApps.openLink(url))) Logger.info(`Error opening external app : ${url}`);
  }

  /** What stands in the form itself, without groups of fields, as JSON. */
  exportRecordJsonString(form: DataRecord | undefined): string {
    if (!form) return '';
    const { FormName } = form.data;
    Logger.info(`External Interface export record: ${FormName}`);
    try {
      const message = ModelUtilities.modelToJsonObject(form);
      const root = (['OrderUpdate', 'HostRequest'] as const).find((name) => name in message);
      if (!root) Logger.error('Unknown record type.');
      const section = root && ModelUtilities.jsonGet(message, `${SECTIONS[root]}.${FormName}`);
      return JSON.stringify(Object.fromEntries(Object.entries(section ?? {}).filter(([, value]) => !isGroup(value))));
    } catch (failure) {
      logFailure('Failed to export record. Exception', failure);
      return '';
    }
  }
})();

function positionOf(order: Order, activityNumber: string | undefined) {
  const activity = isMultiActivity(order) ? getActivityByNumber(order, activityNumber) : undefined;
  const { PositionLatitude, PositionLongitude } =
    (activity && ModelUtilities.jsonGet(activity, 'ActivityData.BusinessRuleData')) ?? order.data;
  return { latitude: unwrap(PositionLatitude) as number, longitude: unwrap(PositionLongitude) as number };
}

const isGroup = (value: unknown) => Object.prototype.toString.call(value) === '[object Object]';
