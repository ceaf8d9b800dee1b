import { array } from '../../core/Codec';
import { type ClientNotificationId, UserClientNotification } from '../../messages/feed/UserClientNotification';
import type { TaskId } from '../../messages/shared/Ids';
import { defineOperation, type Operations } from './operation';

const feed = 'feeds/notifications';

/** Notifications of the signed-in user. Lists are sorted from new to old. */
export const NotificationRouting = {
  newest: defineOperation('GET', (count: number) => `${feed}/head/${count}`, {
    responseCodec: array(UserClientNotification),
    any2xx: true,
  }),
  before: defineOperation(
    'GET',
    (notificationId: ClientNotificationId, count: number) => `${feed}/before/${notificationId}/${count}`,
    { responseCodec: array(UserClientNotification), any2xx: true },
  ),
  markSeen: defineOperation('PUT', (notificationId: ClientNotificationId) => `${feed}/seen/${notificationId}/false`, {
    any2xx: true,
  }),
  /** Marks a notification and all older ones as seen. */
  markAllSeen: defineOperation('PUT', (notificationId: ClientNotificationId) => `${feed}/seen/${notificationId}/true`, {
    any2xx: true,
  }),
  markTaskSeen: defineOperation(
    'PUT',
    (taskId: TaskId, notificationId: ClientNotificationId) => `${feed}/seen-task/${taskId}/${notificationId}/false`,
  ),
  markTaskCommentSeen: defineOperation(
    'PUT',
    (taskId: TaskId, notificationId: ClientNotificationId) =>
      `${feed}/seen-task-comment/${taskId}/${notificationId}/false`,
    { any2xx: true },
  ),
};
export type NotificationRouting = Operations<typeof NotificationRouting>;
