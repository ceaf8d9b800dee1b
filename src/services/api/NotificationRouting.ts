import { array } from '../../core/Codec';
import { type ClientNotificationId, UserClientNotification } from '../../messages/feed/UserClientNotification';
import type { TaskId } from '../../messages/shared/Ids';
import { type Operations, operation } from './operation';

const feed = 'feeds/notifications';

/** Notifications of the signed-in user. Lists are sorted from new to old. */
export const NotificationRouting = {
  newest: operation('GET', (count: number) => `${feed}/head/${count}`, {
    answer: array(UserClientNotification),
    any2xx: true,
  }),
  before: operation(
    'GET',
    (notificationId: ClientNotificationId, count: number) => `${feed}/before/${notificationId}/${count}`,
    { answer: array(UserClientNotification), any2xx: true },
  ),
  markSeen: operation('PUT', (notificationId: ClientNotificationId) => `${feed}/seen/${notificationId}/false`, {
    any2xx: true,
  }),
  /** Marks a notification and all older ones as seen. */
  markAllSeen: operation('PUT', (notificationId: ClientNotificationId) => `${feed}/seen/${notificationId}/true`, {
    any2xx: true,
  }),
  markTaskSeen: operation(
    'PUT',
    (taskId: TaskId, notificationId: ClientNotificationId) => `${feed}/seen-task/${taskId}/${notificationId}/false`,
  ),
  markTaskCommentSeen: operation(
    'PUT',
    (taskId: TaskId, notificationId: ClientNotificationId) =>
      `${feed}/seen-task-comment/${taskId}/${notificationId}/false`,
    { any2xx: true },
  ),
};
export type NotificationRouting = Operations<typeof NotificationRouting>;
