import { loadingPages, type PagesState } from '../../core/Pages';
import type { Contact } from '../../messages/contact/Contact';
import type { ClientNotificationId, UserClientNotification } from '../../messages/feed/UserClientNotification';
import type { ContactId, TaskId } from '../../messages/shared/Ids';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';

/** Notifications per page. A page with fewer notifications is the last page. */
export const notificationPageSize = 20;
/** How many notifications are kept while the drawer is closed. */
export const notificationKeep = 60;

/** The notification feed in the right drawer. */
export interface TaskNotificationState {
  /** The number of unseen notifications: the service's count, adjusted by the app. Can briefly fall below 0. */
  readonly unseenCount: number;
  /** Sorted by time, newest first. */
  readonly notifications: readonly UserClientNotification[];
  /** The tasks that the notifications are about. */
  readonly notificationTasks: ReadonlyMap<TaskId, ClientUserTask>;
  /**
   * The contacts who caused the notifications. If contacts were merged, the resulting contact is also stored under
   * their old ids.
   */
  readonly ownerContacts: ReadonlyMap<ContactId, Contact>;
  /** All notifications up to this one count as seen. */
  readonly lastFullAck?: ClientNotificationId;
  /** Set if `unseenCount` was counted without the newest page. The app counts again when that page arrives. */
  readonly isCountIncomplete?: boolean;
  readonly drawerOpen: boolean;
  /** Whether the newest page was loaded since the last reconnect. */
  readonly loaded: boolean;
  readonly pages: PagesState;
}
export const initialTaskNotificationState: TaskNotificationState = {
  unseenCount: 0,
  notifications: [],
  notificationTasks: new Map(),
  ownerContacts: new Map(),
  drawerOpen: false,
  loaded: false,
  pages: loadingPages,
};
