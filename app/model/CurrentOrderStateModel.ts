import { RecordType } from 'framework/data/RecordType';
import type { OrderState } from './TaskDetailModel';

/** The order that is en route or on site. */
export interface CurrentOrderStateData {
  id: string;
  OrderNumber: string;
  State: OrderState;
}

export const CurrentOrderStateModel = RecordType.define<CurrentOrderStateData>({
  name: 'Mobile.model.CurrentOrderStateModel',
  identifier: 'uuid',
  fields: [{ name: 'OrderNumber', type: 'string' }, { name: 'State' }],
});
