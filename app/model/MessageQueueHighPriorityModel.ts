import { RecordType } from 'framework/data/RecordType';
import { MESSAGE_FIELDS, type QueuedMessageData } from './MessageQueueLowPriorityModel';

/** The same as a low-priority message, in a table of its own. */
export const MessageQueueHighPriorityModel = RecordType.define<QueuedMessageData>({
  name: 'Mobile.model.MessageQueueHighPriorityModel',
  identifier: 'uuid',
  fields: MESSAGE_FIELDS,
});
