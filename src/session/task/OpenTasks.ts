import { changeField } from '../../core/change';
import { requestLifetimeMs } from '../../core/confirmByPolling';
import { makeKeyedLock } from '../../core/keyedLock';
import type { RequestFailure } from '../../core/RequestFailure';
import { retryUntilSettled } from '../../core/retryUntilSettled';
import { makeTakeLatest } from '../../core/takeLatest';
import { Effect, Result, Semaphore } from '../../effect';
import type { TaskId, WorkspaceId } from '../../messages/shared/Ids';
import { failIfNew } from '../../services/LoggedUser';
import * as TaskNotificationStateSyntax from '../feed/TaskNotificationStateSyntax';
import type { MainScreenState } from '../MainScreenState';
import type { SessionContext } from '../SessionContext';
import type { Comments } from './Comments';
import * as TaskStateSyntax from './TaskStateSyntax';

const taskNotFound: RequestFailure = { reason: 'Overtaken', message: 'Task not found' };

/** The version of a task that the app already has, if any. */
export const findKnownTask = ({ tasks, taskNotifications }: MainScreenState, taskId: TaskId) =>
  TaskStateSyntax.findTask(tasks, taskId) ?? taskNotifications.notificationTasks.get(taskId);

/** Keeps tasks up to date while their detail screens are open. */
export const makeOpenTasks = ({ runtime, state, run }: SessionContext, comments: Pick<Comments, 'catchUp'>) => {
  const { task: routing } = runtime.routing;
  const latest = makeTakeLatest<TaskId>();
  const runInOrder = makeKeyedLock<TaskId>();
  const streamClosingLock = Semaphore.makeUnsafe(1);
  const tasks = state.part('tasks');

  /** Waits until no request to close all streams is running. Such a request would also close a new stream. */
  const untilStreamsClosed = streamClosingLock.withPermit(Effect.void);
  const requestStreamClosing = streamClosingLock.withPermit(
    Effect.flatMap(state.get, ({ connectionId, tasks }) =>
      connectionId && tasks.details.size === 0 ? routing.closeTaskStream(connectionId) : Effect.void,
    ),
  );

  const workspaceOf = (taskId: TaskId) => TaskStateSyntax.findWorkspace(tasks.now(), taskId);
  /** Loads a task. Requests for the same task run one at a time, so that the last response is the newest. */
  const loadTask = (taskId: TaskId) =>
    runInOrder(
      taskId,
      Effect.gen(function* () {
        const open = (yield* state.get).tasks.details.get(taskId);
        if (!open) return;
        const answer = yield* Effect.result(routing.taskDetails(workspaceOf(taskId), [taskId]));
        const read = Result.isSuccess(answer) ? answer.success[0] : undefined;
        const failure = Result.isFailure(answer) ? answer.failure : taskNotFound;
        if (!read && failure.reason === 'Overtaken') yield* failIfNew(runtime.loggedUser, taskId);
        yield* tasks.update((taskState) =>
          read
            ? TaskStateSyntax.storeLoadedTask(taskState, taskId, read, open.task)
            : TaskStateSyntax.storeTaskFailure(taskState, taskId, failure),
        );
        if (!read) return yield* Effect.fail(failure);
        const newest = tasks.now().details.get(taskId)?.task ?? read;
        yield* state.part('taskNotifications').update((feed) => TaskNotificationStateSyntax.updateTask(feed, newest));
      }),
    );
  /** Opens the push stream of a task and then loads the task. In this order, no change is missed in between. */
  const openStreamAndLoad = (taskId: TaskId) =>
    Effect.gen(function* () {
      const { connectionId, tasks } = yield* state.get;
      const open = tasks.details.get(taskId);
      if (!open) return;
      const stream = connectionId
        ? Effect.andThen(untilStreamsClosed, routing.openTaskStream(workspaceOf(taskId), connectionId, taskId))
        : Effect.void;
      const streamed = yield* Effect.result(stream);
      yield* loadTask(taskId);
      yield* comments.catchUp(taskId);
      const conversation = connectionId && (yield* runtime.messenger.conversation(taskId));
      if (conversation) yield* conversation.loadMissed;
      if (Result.isFailure(streamed)) return yield* Effect.fail(streamed.failure);
    });
  const loadWithRetry = (taskId: TaskId) =>
    latest(taskId, retryUntilSettled(openStreamAndLoad(taskId), 'Unable to request task details.'));
  const reopen = Effect.flatMap(state.get, ({ tasks }) =>
    Effect.forEach(tasks.details.keys(), (taskId) => run(loadWithRetry(taskId), 'Failed to load a task'), {
      discard: true,
    }),
  );
  /**
   * Closes all push streams if no task is open. If the response is lost, the service may process the request late, and
   * also close streams that were opened in the meantime. So the streams of all open tasks are reopened after a minute.
   */
  const closeUnusedStreams = Effect.catch(requestStreamClosing, (failure) =>
    failure.reason === 'Unanswered' ? Effect.delay(reopen, requestLifetimeMs) : Effect.fail(failure),
  );

  return {
    /**
     * Adds a task to `tasks.details`, loads it in the background, and keeps it up to date until `close`. Until the task
     * is loaded, the entry contains the version that the app already has, if any. If loading fails, the entry contains
     * the reason, and calling `open` again retries at once.
     */
    open: (taskId: TaskId, workspaceId?: WorkspaceId) =>
      Effect.andThen(
        state.update((main) => {
          const task = findKnownTask(main, taskId);
          const opened = { ...(workspaceId && { workspaceId }), ...(task && { task }) };
          return changeField(main, 'tasks', (tasks) => TaskStateSyntax.openTask(tasks, taskId, opened));
        }),
        run(loadWithRetry(taskId), 'Failed to load a task'),
      ),
    /** Reloads an open task. Resolves with its latest known version, even if reloading fails. */
    refresh: (taskId: TaskId) =>
      Effect.andThen(
        Effect.ignore(loadTask(taskId)),
        Effect.map(state.get, (main) => findKnownTask(main, taskId)),
      ),
    close: (taskId: TaskId) =>
      Effect.gen(function* () {
        yield* tasks.update((taskState) => TaskStateSyntax.closeTask(taskState, taskId));
        yield* latest(taskId, Effect.void);
        yield* runtime.messenger.closeConversation(taskId);
        yield* run(closeUnusedStreams, 'Failed to close unused task streams');
      }),
    /** Reopens the push streams of all open tasks after a reconnect, since streams end with their connection. */
    reopen,
  };
};
export type OpenTasks = ReturnType<typeof makeOpenTasks>;
