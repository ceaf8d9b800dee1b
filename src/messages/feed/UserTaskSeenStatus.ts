import { int64, optional, record, set, type Type } from '../../core/Codec';
import { TaskId } from '../shared/Ids';
import { ClientNotificationId } from './UserClientNotification';

/** The parts of a task that the signed-in user has seen. `comment` and `log` are indexes. */
export const UserTaskSeenStatus = record('UserTaskSeenStatus', {
  comment: optional(int64),
  log: optional(int64),
  links: set(TaskId),
  /** The latest notification about the task. */
  lastNotification: optional(ClientNotificationId),
});
export type UserTaskSeenStatus = Type<typeof UserTaskSeenStatus>;
