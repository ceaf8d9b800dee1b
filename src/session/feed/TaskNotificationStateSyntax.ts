import { change, changeAt, changeIn, keep } from '../../core/change';
import { compareIds, timestampMillis } from '../../core/Id';
import { afterPage, failed, loading, more } from '../../core/Pages';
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

/** The number to show. */
export const unseen = ({ unseenCount }: TaskNotificationState): number => Math.max(0, unseenCount);

const counts = ({ seen, tpe }: UserClientNotification) =>
  !seen && !UserNotificationTypeSyntax.isCallStatusProgress(tpe);

/** Everything up to a notification is seen. What is listed after it is all that is left. */
const acknowledged = (state: TaskNotificationState, lastFullAck: ClientNotificationId): TaskNotificationState => {
  const notifications = state.notifications.map((notification) =>
    change(notification, { seen: isSeen({ lastFullAck }, notification) }),
  );
  return change(state, {
    lastFullAck,
    notifications,
    unseenCount: notifications.filter(counts).length,
    isCountedAhead: state.loaded ? undefined : true,
  });
};

/** Each once, and what was seen meanwhile stays seen. */
const merge = (before: Notifications, added: Notifications): Notifications => {
  const byId = new Map(before.map((notification) => [notification.notificationId, notification]));
  for (const notification of added) {
    const { notificationId, seen } = notification;
    byId.set(notificationId, { ...notification, seen: seen || byId.get(notificationId)?.seen === true });
  }
  return [...byId.values()].sort((a, b) => compareIds(b.notificationId, a.notificationId));
};

/** For a new connection: the feed is loaded anew. What it holds stays in sight until then. */
export const reset = (state: TaskNotificationState): TaskNotificationState =>
  change(state, { loaded: false, pages: loading });

/**
 * Takes the newest page, which replaces what is older, or the one before a notification. By then the list may end
 * elsewhere, because it was trimmed or is loaded anew; the page would leave a gap, so it is dropped.
 */
export const appendPage = (
  state: TaskNotificationState,
  page: Notifications,
  before?: ClientNotificationId,
): TaskNotificationState => {
  if (before && !state.loaded) return state;
  if (before && before !== state.notifications.at(-1)?.notificationId) return change(state, { pages: more });
  const end = page.at(-1)?.notificationId;
  const isKept = ({ notificationId }: UserClientNotification) => before || !end || compareIds(notificationId, end) >= 0;
  const taken = change(state, {
    notifications: merge(state.notifications.filter(isKept), page),
    loaded: true,
    pages: afterPage(page, notificationPageSize),
  });
  const { isCountedAhead, lastFullAck } = taken;
  return isCountedAhead && lastFullAck ? acknowledged(taken, lastFullAck) : taken;
};

export const pageFailed = (state: TaskNotificationState, failure: RequestFailure): TaskNotificationState =>
  change(state, { pages: failed(failure) });

/** Adds what the rows show beside the notifications. A contact is found by every id that it ever had. */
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

/** Takes over what has become of a task, if notifications are about it. */
export const updateTask = (state: TaskNotificationState, task: ClientUserTask): TaskNotificationState =>
  changeIn(state, 'notificationTasks', (tasks) => changeAt(tasks, task.id, () => task));

/** Keeps the newest, and of the tasks and contacts what these are about. */
const trim = (state: TaskNotificationState): TaskNotificationState => {
  if (state.notifications.length <= notificationKeep) return state;
  const notifications = state.notifications.slice(0, notificationKeep);
  const tasks = new Set(notifications.map(({ tpe }) => tpe.taskId));
  const owners = new Set(
    notifications.map(({ tpe }) => TaskRequestOwnerSyntax.contactId(UserNotificationTypeSyntax.requestOwner(tpe))),
  );
  return change(state, {
    notifications,
    notificationTasks: keep(state.notificationTasks, (_, id) => tasks.has(id)),
    ownerContacts: keep(state.ownerContacts, (_, id) => owners.has(id)),
    pages: state.pages.__tpe === 'Complete' ? more : state.pages,
  });
};

/** A pushed notification is the newest one, also while the newest page is still on its way. */
export const receive = (state: TaskNotificationState, notification: UserClientNotification): TaskNotificationState => {
  const received = change(state, {
    notifications: merge(state.notifications, [notification]),
    unseenCount: state.unseenCount + (counts(notification) ? 1 : 0),
  });
  return state.drawerOpen ? received : trim(received);
};

export const closeDrawer = (state: TaskNotificationState): TaskNotificationState =>
  trim(change(state, { drawerOpen: false }));

/** The user has seen a notification, here or elsewhere; with `seenBefore` all earlier ones too. */
export const userSeenNotification = (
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
  return acknowledged(state, notificationId);
};
