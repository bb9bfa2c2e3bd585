import { RecordType } from 'framework/data/RecordType';

/** An order that the crew can take. The configuration adds fields. */
export interface MapSelfDispatchTaskData {
  PositionLatitude: number;
  PositionLongitude: number;
  OrderNumber: string;
  LatestOnSiteAt: Date | null;
  TimeSense: number;
  IsEmergency: boolean;
  RemainingDuration: number;
}

const RULES = 'OrderData.BusinessRuleData';
const STATE = 'OrderData.OrderStateData';

export const MapSelfDispatchTaskModel = RecordType.define<MapSelfDispatchTaskData>({
  name: 'Mobile.model.MapSelfDispatchTaskModel',
  idField: 'OrderNumber',
  fields: [
    { name: 'PositionLatitude', type: 'float', mapping: `${RULES}.Location[1]` },
    { name: 'PositionLongitude', type: 'float', mapping: `${RULES}.Location[0]` },
    { name: 'OrderNumber', type: 'string' },
    { name: 'LatestOnSiteAt', type: 'date', mapping: `${RULES}.LatestOnSiteAt` },
    { name: 'TimeSense', type: 'int', mapping: `${STATE}.TimeSense` },
    { name: 'IsEmergency', type: 'boolean', mapping: `${RULES}.IsEmergency` },
    { name: 'RemainingDuration', type: 'int', mapping: `${STATE}.RemainingDuration` },
  ],
});
