import { changeIn } from '../core/change';
import type { Id } from '../core/Id';
import { canLoad } from '../core/Pages';
import type { RequestFailure } from '../core/RequestFailure';
import { detached } from '../core/work';
import { Effect, Result, type Scope, Semaphore } from '../effect';
import type { ClientMessageContent } from '../messages/shared/ClientMessageContent';
import type { TaskId } from '../messages/shared/Ids';
import { nextId } from '../services/LoggedUser';
import type { CommentsState, Written } from './CommentsState';
import * as CommentsStateSyntax from './CommentsStateSyntax';
import type { SessionContext } from './SessionContext';
import * as TaskStateSyntax from './TaskStateSyntax';

const pause = '5 seconds';

/** Reads and writes the comments of open tasks. */
export const makeComments = ({ runtime, state }: SessionContext, scope: Scope.Scope) => {
  const { commentHistory, addComment } = runtime.routing.task;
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
  /** Ends with the next connection, or after a while: there may be one, although an answer was lost. */
  const nextTry = Effect.gen(function* () {
    const { connectionId: before } = state.now();
    const { next } = yield* state.source.subscribe;
    const connected = Effect.repeat(next, {
      until: ({ connectionId }) => connectionId !== undefined && connectionId !== before,
    });
    yield* Effect.timeoutOption(connected, pause);
  });
  /** Without an answer it may have arrived, so it is sent until there is one: under the same id it arrives only once. */
  const untilArrived = (
    taskId: TaskId,
    localId: Id,
    request: Effect.Effect<void, RequestFailure>,
  ): Effect.Effect<void, RequestFailure> =>
    Effect.catch(detached(request), (failure) => {
      if (failure.reason !== 'Unanswered') return Effect.fail(failure);
      const again = Effect.andThen(nextTry, untilArrived(taskId, localId, request));
      return isSending(taskId, localId) ? detached(again, scope) : Effect.void;
    });

  /** One after the other, so that they arrive in their order. */
  const turn = Semaphore.makeUnsafe(1);
  /**
   * The comment counts as on its way until it is seen among the others, and as lost only if it is not. Ends with the
   * session. The user's next one sends it again.
   */
  const deliver = (taskId: TaskId, { id, text, workspaceId }: Written) => {
    const content: ClientMessageContent = { __tpe: 'ClientTextContent', content: text, isPrivate: false };
    const request = untilArrived(taskId, id, addComment(workspaceId, taskId, [content, id]));
    const work = Effect.gen(function* () {
      const answer = yield* Effect.result(turn.withPermit(request));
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
    /** For texts that were on their way when the user's last session ended. */
    sendAgain: Effect.forEach(begunWith, ([taskId, { sending }]) =>
      Effect.forEach(sending, (written) => Effect.ignore(deliver(taskId, written))),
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
