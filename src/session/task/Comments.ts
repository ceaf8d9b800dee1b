import { canLoad } from '../../core/Pages';
import { Effect, Result } from '../../effect';
import type { TaskId } from '../../messages/shared/Ids';
import { nextId } from '../../services/LoggedUser';
import type { Outbox } from '../../services/outbox/sendWaiting';
import * as WrittenSyntax from '../../services/outbox/WrittenSyntax';
import type { SessionContext } from '../SessionContext';
import type { CommentsState } from './CommentsState';
import * as CommentsStateSyntax from './CommentsStateSyntax';
import * as TaskStateSyntax from './TaskStateSyntax';

/** Reads and writes the comments of open tasks. */
export const makeComments = ({ runtime, userId, state }: SessionContext) => {
  const { commentHistory, addComment } = runtime.routing.task;
  const tasks = state.part('tasks');
  const change = (taskId: TaskId, by: (comments: CommentsState) => CommentsState) =>
    tasks.update((held) => TaskStateSyntax.changeComments(held, taskId, by));
  const commentsOf = (taskId: TaskId) => TaskStateSyntax.commentsOf(tasks.now(), taskId);
  const workspaceOf = (taskId: TaskId) => TaskStateSyntax.workspaceOf(tasks.now(), taskId);

  /** A task that has been left is only known to those who were to write there. */
  const readNewest = (taskId: TaskId, workspaceId = workspaceOf(taskId)) =>
    Effect.suspend(() => {
      const asked = commentsOf(taskId);
      return Effect.flatMap(commentHistory(workspaceId, taskId, undefined, CommentsStateSyntax.pageSize), (page) =>
        change(taskId, (held) => CommentsStateSyntax.newestRead(held, page, asked, userId)),
      );
    });
  const outbox: Outbox<TaskId, CommentsState> = {
    source: tasks.source,
    held: () => tasks.now().comments,
    change,
    send: (taskId, { id, content, workspaceId }) => addComment(workspaceId, taskId, [content, id]),
    look: (taskId, { workspaceId }) => readNewest(taskId, workspaceId),
  };

  return {
    outbox,
    loadOlder: (taskId: TaskId) =>
      Effect.gen(function* () {
        const { pages, comments } = commentsOf(taskId);
        if (!canLoad(pages)) return;
        yield* change(taskId, CommentsStateSyntax.loadOlder);
        const [oldest] = comments;
        const page = yield* Effect.result(
          commentHistory(workspaceOf(taskId), taskId, oldest?.commentIdx, CommentsStateSyntax.pageSize),
        );
        yield* change(taskId, (held) =>
          Result.isSuccess(page)
            ? CommentsStateSyntax.olderRead(held, page.success, oldest)
            : CommentsStateSyntax.olderFailed(held, page.failure),
        );
      }),
    change,
    /** Keeps what is typed. */
    write: (taskId: TaskId, draft: string) => change(taskId, (held) => WrittenSyntax.type(held, draft)),
    send: (taskId: TaskId, text: string) =>
      Effect.flatMap(nextId(runtime.loggedUser), (id) => {
        const workspaceId = workspaceOf(taskId);
        const about = { id, ...(workspaceId && { workspaceId }) };
        return change(taskId, (held) =>
          WrittenSyntax.send(held, text, (rest) => ({ ...about, content: WrittenSyntax.messageOf(rest) })),
        );
      }),
    readNewest,
    /** For when comments are pushed and the task has been read: what was said before was not pushed. */
    catchUp: (taskId: TaskId) =>
      Effect.suspend(() => {
        const isBehind = CommentsStateSyntax.isBehind(
          commentsOf(taskId),
          TaskStateSyntax.findTask(tasks.now(), taskId)?.lastComment,
        );
        return isBehind ? readNewest(taskId) : Effect.void;
      }),
  };
};
export type Comments = ReturnType<typeof makeComments>;
