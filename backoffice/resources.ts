import type { Resource } from './resource.ts';
import { attachmentServer } from './resources/attachmentServer.ts';
import { config } from './resources/config.ts';
import { featuresList } from './resources/featuresList.ts';
import { mapProperties } from './resources/mapProperties.ts';
import { acknowledgeNotifications, notifications } from './resources/notification.ts';

/** All that clients can ask for. Of two whose paths fit, the first one answers. */
export const resources: Resource[] = [
  attachmentServer,
  config,
  featuresList,
  mapProperties,
  notifications,
  acknowledgeNotifications,
];
