import { loading, type Pages } from '../../core/Pages';
import type { Contact } from '../../messages/contact/Contact';
import type { ClientNotificationId, UserClientNotification } from '../../messages/feed/UserClientNotification';
import type { ContactId, TaskId } from '../../messages/shared/Ids';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';

/** As many are asked for at once; fewer in the answer are the last ones. */
export const notificationPageSize = 20;
/** As many stay listed while the drawer is closed. */
export const notificationKeep = 60;

/** The feed of the right drawer. */
export interface TaskNotificationState {
  /** As the service counts; can fall below 0 for a moment. */
  readonly unseenCount: number;
  /** The newest first. */
  readonly notifications: readonly UserClientNotification[];
  /** The tasks that the notifications are about, and the contacts who own them. */
  readonly notificationTasks: ReadonlyMap<TaskId, ClientUserTask>;
  readonly ownerContacts: ReadonlyMap<ContactId, Contact>;
  /** Whatever is no newer than it counts as seen. */
  readonly lastFullAck?: ClientNotificationId;
  /** That came while the newest page was on its way, so `unseenCount` lacks what only the page has. */
  readonly isCountedAhead?: boolean;
  readonly drawerOpen: boolean;
  /** The newest page has come. */
  readonly loaded: boolean;
  readonly pages: Pages;
}
export const initialTaskNotificationState: TaskNotificationState = {
  unseenCount: 0,
  notifications: [],
  notificationTasks: new Map(),
  ownerContacts: new Map(),
  drawerOpen: false,
  loaded: false,
  pages: loading,
};
