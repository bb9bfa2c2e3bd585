import type { FieldDefinition } from 'framework/data/fields';
import { RecordType } from 'framework/data/RecordType';

export const PRIORITY = { low: 0, high: 1 } as const;
export type Priority = (typeof PRIORITY)[keyof typeof PRIORITY];

/** What a message is for, where somebody counts such messages or they are sent in a way of their own. */
export const MESSAGE_TYPE = {
  notification: 0,
  currentOrderSummary: 1,
  currentOrderDetails: 2,
  activityDetails: 3,
  /** A file of the device. It is read when it is sent. */
  formAttachment: 4,
  /** What the crew asks the host. */
  hostRequest: 5,
} as const;
export type MessageType = (typeof MESSAGE_TYPE)[keyof typeof MESSAGE_TYPE];

export type Method = 'GET' | 'PUT' | 'POST' | 'DELETE';

/** A file that waits for its upload. */
export interface AttachmentDescriptor {
  FilePath: string;
}

/** The order that a form repeats. */
export interface Basis {
  /** Where the server has its details, or null once the message has to stay as it is. */
  url: string | null;
  /** The fields that the form itself changes. */
  changed: readonly string[];
}

/** A request that waits until the server has it. */
export interface QueuedMessageData {
  id: string;
  method: Method;
  url: string;
  /** Without the credential, which is added when the message is sent. */
  header: Record<string, string>;
  /** The body as JSON text; for an attachment the file. */
  params: string | AttachmentDescriptor | null;
  /** Raised after every attempt. */
  callbackEvent: string;
  /** Raised when the server refuses the message for good. */
  failureEvent: string;
  priority: Priority;
  sequence: number;
  messageType: MessageType | null;
  /** Asked for right before each try, so that the message turns back nothing that has changed there since. */
  basis?: Basis | null;
}

/** Messages of both priorities have the same fields. */
export const MESSAGE_FIELDS: readonly FieldDefinition<keyof QueuedMessageData>[] = [
  { name: 'method', type: 'string' },
  { name: 'url', type: 'string' },
  { name: 'header' },
  { name: 'params' },
  { name: 'callbackEvent', type: 'string' },
  { name: 'failureEvent', type: 'string' },
  { name: 'priority', type: 'int' },
  { name: 'sequence', type: 'int' },
  { name: 'messageType' },
  { name: 'basis' },
];

export const MessageQueueLowPriorityModel = RecordType.define<QueuedMessageData>({
  name: 'Mobile.model.MessageQueueLowPriorityModel',
  identifier: 'uuid',
  fields: MESSAGE_FIELDS,
});
