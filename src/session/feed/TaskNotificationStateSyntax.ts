import { change, changeEntry, changeField, filterEntries } from '../../core/change';
import { compareIds, timestampMillis } from '../../core/Id';
import { failedPages, loadingPages, morePages, stateAfterPage } from '../../core/Pages';
import type { RequestFailure } from '../../core/RequestFailure';
import type { Contact } from '../../messages/contact/Contact';
import type { ClientNotificationId, UserClientNotification } from '../../messages/feed/UserClientNotification';
import * as UserNotificationTypeSyntax from '../../messages/feed/UserNotificationTypeSyntax';
import * as TaskRequestOwnerSyntax from '../../messages/shared/TaskRequestOwnerSyntax';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import { notificationKeep, notificationPageSize, type TaskNotificationState } from './TaskNotificationState';

type Notifications = TaskNotificationState['notifications'];

export const isSeen = (
  { lastFullAck }: Pick<TaskNotificationState, 'lastFullAck'>,
  { seen, notificationId }: UserClientNotification,
) => seen || (lastFullAck !== undefined && timestampMillis(notificationId) <= timestampMillis(lastFullAck));

/** The number of unseen notifications to show. */
export const countUnseen = ({ unseenCount }: TaskNotificationState): number => Math.max(0, unseenCount);

const countsAsUnseen = ({ seen, tpe }: UserClientNotification) =>
  !seen && !UserNotificationTypeSyntax.isCallStatusProgress(tpe);

/** Marks all notifications up to `lastFullAck` as seen, and counts the remaining unseen notifications. */
const markSeenUpTo = (state: TaskNotificationState, lastFullAck: ClientNotificationId): TaskNotificationState => {
  const notifications = state.notifications.map((notification) =>
    change(notification, { seen: isSeen({ lastFullAck }, notification) }),
  );
  return change(state, {
    lastFullAck,
    notifications,
    unseenCount: notifications.filter(countsAsUnseen).length,
    isCountIncomplete: state.loaded ? undefined : true,
  });
};

/** Merges notifications by id, newest first. A notification that was seen before stays seen. */
const mergeNotifications = (before: Notifications, added: Notifications): Notifications => {
  const byId = new Map(before.map((notification) => [notification.notificationId, notification]));
  for (const notification of added) {
    const { notificationId, seen } = notification;
    byId.set(notificationId, { ...notification, seen: seen || byId.get(notificationId)?.seen === true });
  }
  return [...byId.values()].sort((a, b) => compareIds(b.notificationId, a.notificationId));
};

/** Marks the feed as outdated after a reconnect. Its notifications stay visible until the newest page arrives. */
export const markOutdated = (state: TaskNotificationState): TaskNotificationState =>
  change(state, { loaded: false, pages: loadingPages });

/**
 * Adds the newest page, and drops all notifications that are older than that page. With `before`, adds the next older
 * page instead, but only if the list still ends with `before`. Otherwise the list was trimmed or reloaded since the
 * request, and there would be a gap.
 */
export const appendPage = (
  state: TaskNotificationState,
  page: Notifications,
  before?: ClientNotificationId,
): TaskNotificationState => {
  if (before && !state.loaded) return state;
  if (before && before !== state.notifications.at(-1)?.notificationId) return change(state, { pages: morePages });
  const end = page.at(-1)?.notificationId;
  const isKept = ({ notificationId }: UserClientNotification) => before || !end || compareIds(notificationId, end) >= 0;
  const taken = change(state, {
    notifications: mergeNotifications(state.notifications.filter(isKept), page),
    loaded: true,
    pages: stateAfterPage(page, notificationPageSize),
  });
  const { isCountIncomplete, lastFullAck } = taken;
  return isCountIncomplete && lastFullAck ? markSeenUpTo(taken, lastFullAck) : taken;
};

export const markPageFailed = (state: TaskNotificationState, failure: RequestFailure): TaskNotificationState =>
  change(state, { pages: failedPages(failure) });

/**
 * Adds the tasks of notifications, and the contacts who caused the notifications. If contacts were merged, also stores
 * the resulting contact under their old ids, because notifications may still refer to those.
 */
export const addRelated = (
  state: TaskNotificationState,
  tasks: readonly ClientUserTask[],
  contacts: readonly Contact[],
): TaskNotificationState =>
  change(state, {
    notificationTasks: new Map([...state.notificationTasks, ...tasks.map((task) => [task.id, task] as const)]),
    ownerContacts: new Map([
      ...state.ownerContacts,
      ...contacts.flatMap((contact) => [contact.id, ...contact.merged].map((id) => [id, contact] as const)),
    ]),
  });

/** Updates a task if notifications are about it. */
export const updateTask = (state: TaskNotificationState, task: ClientUserTask): TaskNotificationState =>
  changeField(state, 'notificationTasks', (tasks) => changeEntry(tasks, task.id, () => task));

/** Drops all but the newest notifications, and the tasks and contacts that are then no longer needed. */
const trim = (state: TaskNotificationState): TaskNotificationState => {
  if (state.notifications.length <= notificationKeep) return state;
  const notifications = state.notifications.slice(0, notificationKeep);
  const tasks = new Set(notifications.map(({ tpe }) => tpe.taskId));
  const owners = new Set(
    notifications.map(({ tpe }) => TaskRequestOwnerSyntax.contactId(UserNotificationTypeSyntax.requestOwner(tpe))),
  );
  return change(state, {
    notifications,
    notificationTasks: filterEntries(state.notificationTasks, (_, id) => tasks.has(id)),
    ownerContacts: filterEntries(state.ownerContacts, (_, id) => owners.has(id)),
    pages: state.pages.__tpe === 'Complete' ? morePages : state.pages,
  });
};

/** Adds a pushed notification, even while the newest page is still loading. */
export const addPushed = (
  state: TaskNotificationState,
  notification: UserClientNotification,
): TaskNotificationState => {
  const received = change(state, {
    notifications: mergeNotifications(state.notifications, [notification]),
    unseenCount: state.unseenCount + (countsAsUnseen(notification) ? 1 : 0),
  });
  return state.drawerOpen ? received : trim(received);
};

export const closeDrawer = (state: TaskNotificationState): TaskNotificationState =>
  trim(change(state, { drawerOpen: false }));

/** Marks a notification as seen. With `seenBefore`, marks all earlier ones too. */
export const markSeen = (
  state: TaskNotificationState,
  { notificationId, seenBefore }: { readonly notificationId: ClientNotificationId; readonly seenBefore: boolean },
): TaskNotificationState => {
  if (!seenBefore) {
    return change(state, {
      notifications: state.notifications.map((notification) =>
        notification.notificationId === notificationId ? change(notification, { seen: true }) : notification,
      ),
      unseenCount: state.unseenCount - 1,
    });
  }
  return markSeenUpTo(state, notificationId);
};
