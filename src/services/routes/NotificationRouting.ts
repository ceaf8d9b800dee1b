import { array } from '../../core/Codec';
import { type ClientNotificationId, UserClientNotification } from '../../messages/feed/UserClientNotification';
import type { TaskId } from '../../messages/shared/Ids';
import { type Routes, route } from './route';

const feed = 'feeds/notifications';

/** The signed-in user's notifications, the newest first. */
export const NotificationRouting = {
  newest: route('GET', (count: number) => `${feed}/head/${count}`, {
    answer: array(UserClientNotification),
    any2xx: true,
  }),
  before: route(
    'GET',
    (notificationId: ClientNotificationId, count: number) => `${feed}/before/${notificationId}/${count}`,
    { answer: array(UserClientNotification), any2xx: true },
  ),
  markSeen: route('PUT', (notificationId: ClientNotificationId) => `${feed}/seen/${notificationId}/false`, {
    any2xx: true,
  }),
  /** Also marks all that are older. */
  markAllSeen: route('PUT', (notificationId: ClientNotificationId) => `${feed}/seen/${notificationId}/true`, {
    any2xx: true,
  }),
  markTaskSeen: route(
    'PUT',
    (taskId: TaskId, notificationId: ClientNotificationId) => `${feed}/seen-task/${taskId}/${notificationId}/false`,
  ),
  markTaskCommentSeen: route(
    'PUT',
    (taskId: TaskId, notificationId: ClientNotificationId) =>
      `${feed}/seen-task-comment/${taskId}/${notificationId}/false`,
    { any2xx: true },
  ),
};
export type NotificationRouting = Routes<typeof NotificationRouting>;
