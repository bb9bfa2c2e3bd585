import { getStore } from 'Mobile/store/getStore';
import { HostResponseIOManager, type ListedResponse } from 'Morlan/mobile/logic/HostResponseIOManager';
import type { DataRecord } from 'framework/data/DataRecord';
import { RecordType } from 'framework/data/RecordType';

/** A response as forms and rules read it: with the fields that the configuration gives it. */
export function readResponse(answer: string): DataRecord {
  return RecordType.find('Mobile.model.HostResponseCfgModel')!.read(JSON.parse(answer));
}

/** The newest response of each form about this activity, or about its order as a whole. */
export function getLatestHostResponses(
  orderNumber: string,
  activityNumber: string | null,
): Map<string, ListedResponse> {
  const responses = getStore('HostResponseListStore').findAllRecords('OrderNumber', orderNumber);
  const concerned = responses.filter(({ data }) => !data.ActivityNumber || data.ActivityNumber === activityNumber);
  const byTime = concerned.toSorted((a, b) => Number(a.data.SubmittedAt) - Number(b.data.SubmittedAt));
  return new Map(byTime.map((response) => [response.data.FormName, response]));
}

/** The whole of a listed response. */
export function getResponseRecord({ id }: ListedResponse): DataRecord {
  return readResponse(HostResponseIOManager.getEntireHostResponse(id)!);
}
