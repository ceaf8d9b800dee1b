import type { Id } from '../core/Id';
import { makeLatestOnly } from '../core/latestOnly';
import { canLoad } from '../core/Pages';
import type { RequestFailure } from '../core/RequestFailure';
import { makeTopic } from '../core/SourceRef';
import { makeTurns } from '../core/turns';
import { insist, isAnswered, untilAnswered } from '../core/untilAnswered';
import { detached } from '../core/work';
import { Effect, Result, type Scope } from '../effect';
import type { TaskId } from '../messages/shared/Ids';
import { nextId } from '../services/LoggedUser';
import type { CommentsState, Written } from './CommentsState';
import * as CommentsStateSyntax from './CommentsStateSyntax';
import type { SessionContext } from './SessionContext';
import * as TaskStateSyntax from './TaskStateSyntax';

/** Reads and writes the comments of open tasks. */
export const makeComments = ({ runtime, userId, state }: SessionContext, scope: Scope.Scope) => {
  const { commentHistory, addComment } = runtime.routing.task;
  const begunWith = state.now().tasks.comments;
  const refusedLater = makeTopic<readonly [TaskId, RequestFailure]>();
  /** Yields what was held before. */
  const update = (taskId: TaskId, by: (comments: CommentsState) => CommentsState) =>
    state
      .part('tasks')
      .modify((tasks) => [
        TaskStateSyntax.changeComments(tasks, taskId, by),
        TaskStateSyntax.commentsOf(tasks, taskId),
      ]);
  const workspaceOf = (taskId: TaskId) => TaskStateSyntax.findTask(state.now().tasks, taskId)?.workspaceId;
  const readPage = (taskId: TaskId, before?: number) =>
    Effect.suspend(() => commentHistory(workspaceOf(taskId), taskId, before, CommentsStateSyntax.pageSize));

  /** What comes after the task was left would not be kept current. */
  const isOpen = (taskId: TaskId) => state.now().tasks.details.has(taskId);

  const isSending = (taskId: TaskId, localId: Id) =>
    TaskStateSyntax.commentsOf(state.now().tasks, taskId).sending.some(({ id }) => id === localId);
  /** One after the other, so that they arrive in their order. */
  const inTurn = makeTurns<TaskId>();
  const latest = makeLatestOnly<Id>();
  const arrived = (id: Id) => latest(id, Effect.void);
  const readNewest = (taskId: TaskId) =>
    Effect.gen(function* () {
      const page = yield* readPage(taskId);
      const { sending } = yield* update(taskId, (held) => {
        const recognised = CommentsStateSyntax.recognise(held, page, userId);
        return isOpen(taskId) ? CommentsStateSyntax.newestRead(recognised, page) : recognised;
      });
      for (const { id } of sending) if (!isSending(taskId, id)) yield* arrived(id);
    });
  /**
   * The comment counts as on its way until it is seen among the others, and as lost only if it is not. Ends with the
   * session. The user's next one sends it again.
   */
  const deliver = (taskId: TaskId, { id, text, workspaceId }: Written) => {
    const request = detached(addComment(workspaceId, taskId, [CommentsStateSyntax.contentOf(text), id]));
    const untilTold = insist(request, 'Unable to send a comment', isAnswered);
    const work = Effect.gen(function* () {
      const answer = yield* Effect.result(latest(id, inTurn(taskId, untilTold)));
      if (!isSending(taskId, id)) return;
      const look = readNewest(taskId);
      if (Result.isSuccess(answer)) {
        yield* Effect.ignore(look); // the push is late, or there is no connection
        return yield* update(taskId, (held) => CommentsStateSyntax.sent(held, id));
      }
      yield* untilAnswered(look, 'Unable to look for a comment'); // a refusal may be that of a repeat
      if (!isSending(taskId, id)) return;
      yield* update(taskId, (held) => CommentsStateSyntax.sendFailed(held, id));
      return yield* Effect.fail(answer.failure);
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
        if (!isOpen(taskId)) return;
        yield* update(taskId, (held) =>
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
    arrived,
    /** Gives up a text that gets no answer. It returns to the input. */
    takeBack: (taskId: TaskId, id: Id) =>
      Effect.andThen(
        update(taskId, (held) => CommentsStateSyntax.sendFailed(held, id)),
        arrived(id),
      ),
    /** For texts that were on their way when the user's last session ended. */
    sendAgain: Effect.forEach(
      [...begunWith].flatMap(([taskId, { sending }]) => sending.map((written) => [taskId, written] as const)),
      ([taskId, written]) =>
        Effect.catch(deliver(taskId, written), (failure) => Effect.sync(() => refusedLater.publish([taskId, failure]))),
      { concurrency: 'unbounded', discard: true },
    ),
    /** Those of them that are refused. */
    refusedLater: refusedLater.source,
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
