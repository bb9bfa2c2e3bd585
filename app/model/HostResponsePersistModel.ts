import { RecordType } from 'framework/data/RecordType';

/** An answer of the customer's own systems, as it is stored. */
export interface HostResponsePersistData {
  id: string;
  MyIsReadFlag: boolean;
  /** The whole answer as JSON. */
  EntireHostResponse: string;
  OrderNumber: string;
}

export const HostResponsePersistModel = RecordType.define<HostResponsePersistData>({
  name: 'Mobile.model.HostResponsePersistModel',
  identifier: 'uuid',
  fields: [
    { name: 'MyIsReadFlag', type: 'boolean' },
    { name: 'EntireHostResponse', type: 'string' },
    { name: 'OrderNumber', type: 'string' },
  ],
});
