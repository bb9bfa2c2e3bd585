import { done, json } from '../answer.ts';
import { jsonBody, list, object, text } from '../check.ts';
import { resource } from '../resource.ts';

const path = '/ZVWeb/resources/users/:user/notification';

/** What waits for the user, oldest first. It stays until it is acknowledged. */
export const notifications = resource({
  method: 'GET',
  path,
  answer: ({ member }) => json({ Notifications: { Notification: member.notifications } }),
});

/** Clients acknowledge notifications by sending them back. What came meanwhile stays. */
export const acknowledgeNotifications = resource({
  method: 'DELETE',
  path,
  body: jsonBody({ Notifications: object({ Notification: list(object({ NotificationID: text })) }) }),
  answer({ member, body }) {
    const seen = new Set(body.Notifications.Notification.map((notification) => notification.NotificationID));
    member.notifications = member.notifications.filter((notification) => !seen.has(notification.NotificationID));
    return done;
  },
});
