import { RecordType } from 'framework/data/RecordType';

/** An answer of the customer's own systems, as it is stored, or one that is still to be had: that has the server's id. */
export interface HostResponsePersistData {
  id: string;
  MyIsReadFlag: boolean;
  /** The whole answer as JSON, empty where it is still to be had. */
  EntireHostResponse: string;
  OrderNumber: string;
  /** How often it was asked for, once the server has failed to give it. */
  Tries: number;
}

export const HostResponsePersistModel = RecordType.define<HostResponsePersistData>({
  name: 'Mobile.model.HostResponsePersistModel',
  identifier: 'uuid',
  fields: [
    { name: 'MyIsReadFlag', type: 'boolean' },
    { name: 'EntireHostResponse', type: 'string' },
    { name: 'OrderNumber', type: 'string' },
    { name: 'Tries', type: 'int' },
  ],
});
