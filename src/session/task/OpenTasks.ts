import { changeIn } from '../../core/change';
import { makeLatestOnly } from '../../core/latestOnly';
import { timeToArrive } from '../../core/orFound';
import type { RequestFailure } from '../../core/RequestFailure';
import { makeTurns } from '../../core/turns';
import { untilAnswered } from '../../core/untilAnswered';
import { Effect, Result, Semaphore } from '../../effect';
import type { TaskId, WorkspaceId } from '../../messages/shared/Ids';
import * as TaskNotificationStateSyntax from '../feed/TaskNotificationStateSyntax';
import type { MainScreenState } from '../MainScreenState';
import type { SessionContext } from '../SessionContext';
import type { Comments } from './Comments';
import * as TaskStateSyntax from './TaskStateSyntax';

const gone: RequestFailure = { reason: 'Overtaken', message: 'There is no such task' };

/** What is known of a task before it is read. */
export const knownTask = ({ tasks, taskNotifications }: MainScreenState, taskId: TaskId) =>
  TaskStateSyntax.findTask(tasks, taskId) ?? taskNotifications.notificationTasks.get(taskId);

/** Keeps the tasks current whose details are open. */
export const makeOpenTasks = ({ runtime, state, run }: SessionContext, comments: Pick<Comments, 'catchUp'>) => {
  const { task: routing } = runtime.routing;
  const latest = makeLatestOnly<TaskId>();
  const inTurn = makeTurns<TaskId>();
  const closing = Semaphore.makeUnsafe(1);
  const tasks = state.part('tasks');

  /** A stream that is opened while all are being closed would be closed as well. */
  const afterClosing = closing.withPermit(Effect.void);
  const closeAll = closing.withPermit(
    Effect.flatMap(state.get, ({ connectionId, tasks }) =>
      connectionId && tasks.details.size === 0 ? routing.closeTaskStream(connectionId) : Effect.void,
    ),
  );

  const workspaceOf = (taskId: TaskId) => TaskStateSyntax.workspaceOf(tasks.now(), taskId);
  /** One after the other: the newest answer is that of the last. */
  const readTask = (taskId: TaskId) =>
    inTurn(
      taskId,
      Effect.gen(function* () {
        const open = (yield* state.get).tasks.details.get(taskId);
        if (!open) return;
        const answer = yield* Effect.result(routing.taskDetails(workspaceOf(taskId), [taskId]));
        const read = Result.isSuccess(answer) ? answer.success[0] : undefined;
        const failure = Result.isFailure(answer) ? answer.failure : gone;
        yield* tasks.update((taskState) =>
          read
            ? TaskStateSyntax.taskRead(taskState, taskId, read, open.task)
            : TaskStateSyntax.taskFailed(taskState, taskId, failure),
        );
        if (!read) return yield* Effect.fail(failure);
        const newest = tasks.now().details.get(taskId)?.task ?? read;
        yield* state.part('taskNotifications').update((feed) => TaskNotificationStateSyntax.updateTask(feed, newest));
      }),
    );
  /** The stream comes first: then whatever changes after the reading is pushed. */
  const readOnce = (taskId: TaskId) =>
    Effect.gen(function* () {
      const { connectionId, tasks } = yield* state.get;
      const open = tasks.details.get(taskId);
      if (!open) return;
      const stream = connectionId
        ? Effect.andThen(afterClosing, routing.openTaskStream(workspaceOf(taskId), connectionId, taskId))
        : Effect.void;
      const streamed = yield* Effect.result(stream);
      yield* readTask(taskId);
      yield* comments.catchUp(taskId);
      const conversation = connectionId && (yield* runtime.messenger.conversation(taskId));
      if (conversation) yield* conversation.loadMissed;
      if (Result.isFailure(streamed)) return yield* Effect.fail(streamed.failure);
    });
  const read = (taskId: TaskId) => latest(taskId, untilAnswered(readOnce(taskId), 'Unable to request task details.'));
  const reopen = Effect.flatMap(state.get, ({ tasks }) =>
    Effect.forEach(tasks.details.keys(), (taskId) => run(read(taskId), 'Failed to read a task'), { discard: true }),
  );
  /** Without an answer it may still be carried out, and close what was opened meanwhile. */
  const closeStreams = Effect.catch(closeAll, (failure) =>
    failure.reason === 'Unanswered' ? Effect.delay(reopen, timeToArrive) : Effect.fail(failure),
  );

  return {
    /**
     * Lets `tasks.details` hold a task, and keeps it current until it is left. Does not wait for it: until it has been
     * read, the entry holds what is known, and after a failure the reason. To try again, open it once more.
     */
    open: (taskId: TaskId, workspaceId?: WorkspaceId) =>
      Effect.andThen(
        state.update((main) => {
          const task = knownTask(main, taskId);
          const opened = { ...(workspaceId && { workspaceId }), ...(task && { task }) };
          return changeIn(main, 'tasks', (tasks) => TaskStateSyntax.openTask(tasks, taskId, opened));
        }),
        run(read(taskId), 'Failed to read a task'),
      ),
    /** Reads an open task again, and yields what is known of it then. */
    refresh: (taskId: TaskId) =>
      Effect.andThen(
        Effect.ignore(readTask(taskId)),
        Effect.map(state.get, (main) => knownTask(main, taskId)),
      ),
    leave: (taskId: TaskId) =>
      Effect.gen(function* () {
        yield* tasks.update((taskState) => TaskStateSyntax.leaveTask(taskState, taskId));
        yield* latest(taskId, Effect.void);
        yield* runtime.messenger.closeConversation(taskId);
        yield* run(closeStreams, 'Failed to close the streams of tasks');
      }),
    /** For a new connection, which knows nothing of them. */
    reopen,
  };
};
export type OpenTasks = ReturnType<typeof makeOpenTasks>;
