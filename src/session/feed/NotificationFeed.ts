import { change } from '../../core/change';
import { Logger } from '../../core/Logger';
import { makeBatcher } from '../../core/makeBatcher';
import { canLoadPage, loadingPages } from '../../core/Pages';
import { orIfNotFound, type RequestFailure } from '../../core/RequestFailure';
import { retryEachUntilSettled } from '../../core/retryUntilSettled';
import { makeTakeLatest } from '../../core/takeLatest';
import { Effect, Result } from '../../effect';
import type { ClientNotificationId, UserClientNotification } from '../../messages/feed/UserClientNotification';
import type { UserNotificationType } from '../../messages/feed/UserNotificationType';
import * as UserNotificationTypeSyntax from '../../messages/feed/UserNotificationTypeSyntax';
import type { TaskId, WorkspaceId } from '../../messages/shared/Ids';
import * as TaskRequestOwnerSyntax from '../../messages/shared/TaskRequestOwnerSyntax';
import { failIfNew } from '../../services/LoggedUser';
import type { SessionContext } from '../SessionContext';
import { notificationPageSize, type TaskNotificationState } from './TaskNotificationState';
import * as TaskNotificationStateSyntax from './TaskNotificationStateSyntax';

type Notifications = readonly UserClientNotification[];
/** A task, and a notification about it that the user has seen. */
export type SeenTask = readonly [TaskId, ClientNotificationId];

/** Loads the notification feed of the right drawer, and reports to the service what the user has seen. */
export const makeNotificationFeed = ({ runtime, state, run }: SessionContext) => {
  const { notification, task } = runtime.routing;
  /** Changes the feed, and resolves with the feed before the change. */
  const update = (by: (feed: TaskNotificationState) => TaskNotificationState) =>
    state.part('taskNotifications').modify((feed) => [by(feed), feed]);

  /** Loads all items in one request. If it fails, retries in the background, so that the caller need not wait. */
  const loadOrRetryLater = <K>(ids: Iterable<K>, ask: (ids: readonly K[]) => Effect.Effect<void, RequestFailure>) => {
    const all = [...ids];
    const again = retryEachUntilSettled(all, ask, 'Unable to load the tasks or contacts of notifications');
    return Effect.catch(ask(all), () => run(again, 'Failed to load the tasks or contacts of notifications'));
  };
  const loadTasksAndContacts = makeBatcher((about: readonly UserNotificationType[]) =>
    Effect.gen(function* () {
      const taskIds = new Map<WorkspaceId | undefined, Set<TaskId>>();
      for (const { workspaceId, taskId } of about) {
        taskIds.set(workspaceId, (taskIds.get(workspaceId) ?? new Set()).add(taskId));
      }
      const tasks = Array.from(taskIds, ([workspaceId, ids]) =>
        loadOrRetryLater(ids, (some) =>
          Effect.gen(function* () {
            const found = yield* Effect.tapError(task.taskDetails(workspaceId, some), ({ reason }) =>
              reason === 'Overtaken' ? failIfNew(runtime.loggedUser, ...some) : Effect.void,
            );
            yield* update((feed) => TaskNotificationStateSyntax.addRelated(feed, found, []));
            yield* failIfNew(runtime.loggedUser, ...some.filter((id) => !found.some((one) => one.id === id)));
          }),
        ),
      );
      const { addressBookId } = (yield* state.get).addressBook;
      const owners = about.flatMap(
        (tpe) => TaskRequestOwnerSyntax.contactId(UserNotificationTypeSyntax.requestOwner(tpe)) ?? [],
      );
      const contacts = loadOrRetryLater(new Set(owners), (some) =>
        Effect.flatMap(runtime.addressBook.getContacts(addressBookId, some), (found) =>
          update((feed) => TaskNotificationStateSyntax.addRelated(feed, [], found)),
        ),
      );
      yield* Effect.all([...tasks, contacts], { concurrency: 'unbounded', discard: true });
    }),
  );
  /**
   * Loads the tasks of notifications, and the contacts who caused the notifications. Until they arrive, the feed is
   * shown without them. Skips notifications about the progress of a call, unless the feed already had notifications
   * about the same task.
   */
  const loadRelated = (notifications: Notifications, before: TaskNotificationState) => {
    const known = new Set(before.notifications.map(({ tpe }) => tpe.taskId));
    return loadTasksAndContacts(
      ...notifications
        .map(({ tpe }) => tpe)
        .filter((tpe) => !UserNotificationTypeSyntax.isCallStatusProgress(tpe) || known.has(tpe.taskId)),
    );
  };

  const loadPage = (request: Effect.Effect<Notifications, RequestFailure>, before?: ClientNotificationId) =>
    Effect.gen(function* () {
      const page = yield* Effect.result(request);
      if (Result.isFailure(page)) {
        return void (yield* update((feed) => TaskNotificationStateSyntax.markPageFailed(feed, page.failure)));
      }
      const feedBefore = yield* update((feed) => TaskNotificationStateSyntax.appendPage(feed, page.success, before));
      yield* loadRelated(page.success, feedBefore);
    });
  const latest = makeTakeLatest<'newest'>();
  /**
   * Loads the newest page. Cancels the previous request if it is still running: if it was sent before a reconnect, its
   * response may lack the latest notifications.
   */
  const loadNewest = Effect.flatMap(
    update((feed) => change(feed, { pages: loadingPages })),
    ({ notifications }) => {
      const request = notification.newest(notificationPageSize);
      return latest('newest', loadPage(notifications.length > 0 ? request : orIfNotFound(request, [])));
    },
  );

  const loadMore = Effect.gen(function* () {
    const { drawerOpen, loaded, pages, notifications } = yield* update((feed) =>
      feed.drawerOpen && canLoadPage(feed.pages) ? change(feed, { pages: loadingPages }) : feed,
    );
    if (!drawerOpen || !canLoadPage(pages)) return;
    const oldest = loaded && notifications.at(-1)?.notificationId;
    yield* oldest ? loadPage(notification.before(oldest, notificationPageSize), oldest) : loadNewest;
  });

  return {
    loadNewest,
    loadRelated,
    /** Loads the next page, or retries after a failure. */
    loadMore,
    openFeed: Effect.flatMap(
      update((feed) => change(feed, { drawerOpen: true })),
      ({ loaded }) => (loaded ? Effect.void : loadMore),
    ),
    closeFeed: Effect.asVoid(update(TaskNotificationStateSyntax.closeDrawer)),

    /**
     * Opens the task of a notification, or the e-mail it is about, and reports the notification as seen. If the screen
     * does not open, the notification stays unseen.
     */
    open: (notificationId: ClientNotificationId) =>
      Effect.gen(function* () {
        const { taskNotifications: feed } = yield* state.get;
        const pressed = feed.notifications.find((before) => before.notificationId === notificationId);
        if (!pressed) return;
        const { taskId, workspaceId } = pressed.tpe;
        const update = pressed.tpe.__tpe === 'TaskUpdated' ? pressed.tpe.update : undefined;
        const opened = yield* runtime.navigator.push({
          __tpe: 'TaskDetail',
          taskId,
          ...(workspaceId && { workspaceId }),
          ...(update?.__tpe === 'AppendCommunicationMessage' && { messageId: update.messageId }),
        });
        if (!opened || TaskNotificationStateSyntax.isSeen(feed, pressed)) return;
        const mark =
          pressed.tpe.__tpe === 'CommentAppended' ? notification.markTaskCommentSeen : notification.markTaskSeen;
        yield* Effect.catch(mark(taskId, notificationId), ({ message }) =>
          Effect.sync(() => Logger.warn('Failed to mark as read', message)),
        );
      }),

    /** Reports all notifications as seen. The feed changes only when the server pushes the result. */
    markAllSeen: Effect.gen(function* () {
      const [newest] = (yield* state.get).taskNotifications.notifications;
      if (!newest) return;
      yield* notification.markAllSeen(newest.notificationId);
    }),
    /** Reports notifications as seen. The one in `comment` is about a new comment, and needs a different request. */
    markTasksSeen: (tasks: readonly SeenTask[], comment?: SeenTask) => {
      const seen = new Map(tasks.map((pair) => [pair.join(), pair]));
      if (comment) seen.delete(comment.join());
      const marks = [...seen.values()].map((pair) => notification.markTaskSeen(...pair));
      if (comment) marks.push(notification.markTaskCommentSeen(...comment));
      return Effect.forEach(
        marks,
        Effect.catch(({ message }) => Effect.sync(() => Logger.warn('Failed to mark as read.', message))),
        { discard: true },
      );
    },
  };
};
export type NotificationFeed = ReturnType<typeof makeNotificationFeed>;
