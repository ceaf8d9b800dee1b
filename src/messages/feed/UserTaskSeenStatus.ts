import { int64, optional, record, set, type Type } from '../../core/Codec';
import { TaskId } from '../shared/Ids';
import { ClientNotificationId } from './UserClientNotification';

/** How far the signed-in user has seen a task. */
export const UserTaskSeenStatus = record('UserTaskSeenStatus', {
  comment: optional(int64),
  log: optional(int64),
  links: set(TaskId),
  /** The task's newest notification. */
  lastNotification: optional(ClientNotificationId),
});
export type UserTaskSeenStatus = Type<typeof UserTaskSeenStatus>;
