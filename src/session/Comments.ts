import { changeIn } from '../core/change';
import type { Id } from '../core/Id';
import { makeLatestOnly } from '../core/latestOnly';
import { canLoad } from '../core/Pages';
import { makeTurns } from '../core/turns';
import { detached } from '../core/work';
import { Effect, Result, type Scope } from '../effect';
import type { ClientMessageContent } from '../messages/shared/ClientMessageContent';
import type { TaskId } from '../messages/shared/Ids';
import { nextId } from '../services/LoggedUser';
import { makeSendComment } from '../services/sendComment';
import type { CommentsState, Written } from './CommentsState';
import * as CommentsStateSyntax from './CommentsStateSyntax';
import type { SessionContext } from './SessionContext';
import * as TaskStateSyntax from './TaskStateSyntax';

/** Reads and writes the comments of open tasks. */
export const makeComments = ({ runtime, state }: SessionContext, scope: Scope.Scope) => {
  const { commentHistory } = runtime.routing.task;
  const sendComment = makeSendComment(runtime.routing.task, runtime.loggedUser);
  const begunWith = state.now().tasks.comments;
  /** Yields what was held before. */
  const update = (taskId: TaskId, by: (comments: CommentsState) => CommentsState) =>
    state.modify((held) => [
      changeIn(held, 'tasks', (tasks) => TaskStateSyntax.changeComments(tasks, taskId, by)),
      TaskStateSyntax.commentsOf(held.tasks, taskId),
    ]);
  const workspaceOf = (taskId: TaskId) => TaskStateSyntax.findTask(state.now().tasks, taskId)?.workspaceId;
  const readPage = (taskId: TaskId, before?: number) =>
    Effect.suspend(() => commentHistory(workspaceOf(taskId), taskId, before, CommentsStateSyntax.pageSize));

  /** What comes after the task was left would not be kept current. */
  const take = (taskId: TaskId, by: (comments: CommentsState) => CommentsState) =>
    Effect.suspend(() => (state.now().tasks.details.has(taskId) ? Effect.asVoid(update(taskId, by)) : Effect.void));

  const readNewest = (taskId: TaskId) =>
    Effect.flatMap(readPage(taskId), (page) => take(taskId, (held) => CommentsStateSyntax.newestRead(held, page)));

  const isSending = (taskId: TaskId, localId: Id) =>
    TaskStateSyntax.commentsOf(state.now().tasks, taskId).sending.some(({ id }) => id === localId);
  /** One after the other, so that they arrive in their order. */
  const inTurn = makeTurns<TaskId>();
  const latest = makeLatestOnly<Id>();
  /**
   * The comment counts as on its way until it is seen among the others, and as lost only if it is not. Ends with the
   * session. The user's next one sends it again.
   */
  const deliver = (taskId: TaskId, { id, text, workspaceId }: Written) => {
    const content: ClientMessageContent = { __tpe: 'ClientTextContent', content: text, isPrivate: false };
    const work = Effect.gen(function* () {
      const answer = yield* Effect.result(latest(id, inTurn(taskId, sendComment(workspaceId, taskId, content, id))));
      if (!isSending(taskId, id)) return;
      if (Result.isFailure(answer)) {
        yield* update(taskId, (held) => CommentsStateSyntax.sendFailed(held, id));
        return yield* Effect.fail(answer.failure);
      }
      yield* Effect.ignore(readNewest(taskId)); // the push is late, or there is no connection
      yield* update(taskId, (held) => CommentsStateSyntax.sent(held, id));
    });
    return detached(work, scope);
  };

  return {
    loadOlder: (taskId: TaskId) =>
      Effect.gen(function* () {
        const { pages, comments } = yield* update(taskId, CommentsStateSyntax.loadOlder);
        if (!canLoad(pages)) return;
        const [oldest] = comments;
        const page = yield* Effect.result(readPage(taskId, oldest?.commentIdx));
        yield* take(taskId, (held) =>
          Result.isSuccess(page)
            ? CommentsStateSyntax.olderRead(held, page.success, oldest)
            : CommentsStateSyntax.olderFailed(held, page.failure),
        );
      }),
    /** Keeps what is written until it is sent. */
    write: (taskId: TaskId, draft: string, tookBack?: string) =>
      update(taskId, (held) => CommentsStateSyntax.draftChanged(held, draft, tookBack)),
    /** A text that cannot be sent returns to the input. */
    send: (taskId: TaskId, text: string) =>
      Effect.gen(function* () {
        const workspaceId = workspaceOf(taskId);
        const written: Written = {
          id: (yield* nextId(runtime.loggedUser)) as Id,
          text,
          ...(workspaceId && { workspaceId }),
        };
        yield* update(taskId, (held) => CommentsStateSyntax.startSending(held, written, text));
        yield* deliver(taskId, written);
      }),
    /** What was pushed has arrived, whether that was answered or not. */
    arrived: (id: Id) => latest(id, Effect.void),
    /** Gives up a text that gets no answer. It returns to the input. */
    takeBack: (taskId: TaskId, id: Id) =>
      Effect.andThen(
        update(taskId, (held) => CommentsStateSyntax.sendFailed(held, id)),
        latest(id, Effect.void),
      ),
    /** For texts that were on their way when the user's last session ended. */
    sendAgain: Effect.forEach(
      [...begunWith].flatMap(([taskId, { sending }]) => sending.map((written) => [taskId, written] as const)),
      ([taskId, written]) => Effect.ignore(deliver(taskId, written)),
      { concurrency: 'unbounded', discard: true },
    ),
    readNewest,
    /** For when comments are pushed and the task has been read: what was said before was not pushed. */
    catchUp: (taskId: TaskId) =>
      Effect.suspend(() => {
        const { tasks } = state.now();
        const isBehind = CommentsStateSyntax.isBehind(
          TaskStateSyntax.commentsOf(tasks, taskId),
          TaskStateSyntax.findTask(tasks, taskId)?.lastComment,
        );
        return isBehind ? readNewest(taskId) : Effect.void;
      }),
  };
};
export type Comments = ReturnType<typeof makeComments>;
