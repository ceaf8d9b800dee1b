import { makeRecentListLoader } from '../../core/recentListLoader';
import { Effect } from '../../effect';
import type { TaskId } from '../../messages/shared/Ids';
import * as TaskRequestOwnerSyntax from '../../messages/shared/TaskRequestOwnerSyntax';
import type { TaskComment } from '../../services/api/TaskRouting';
import { nextId } from '../../services/LoggedUser';
import type { Outbox } from '../../services/outbox/sendPendingMessages';
import * as UnsentMessagesSyntax from '../../services/outbox/UnsentMessagesSyntax';
import type { SessionContext } from '../SessionContext';
import type { CommentsState } from './CommentsState';
import * as CommentsStateSyntax from './CommentsStateSyntax';
import * as TaskStateSyntax from './TaskStateSyntax';

/** Loads and sends the comments of tasks. */
export const makeComments = ({ runtime, userId, state, run }: SessionContext) => {
  const { commentHistory, addComment } = runtime.routing.task;
  const tasks = state.part('tasks');
  const change = (taskId: TaskId, by: (comments: CommentsState) => CommentsState) =>
    tasks.update((taskState) => TaskStateSyntax.changeComments(taskState, taskId, by));
  const commentsOf = (taskId: TaskId) => TaskStateSyntax.findComments(tasks.now(), taskId);
  /** The workspace of a task. After the task's screen has closed, it may be known only from a pending comment. */
  const workspaceOf = (taskId: TaskId) =>
    TaskStateSyntax.findWorkspace(tasks.now(), taskId) ?? commentsOf(taskId).pending[0]?.workspaceId;

  const pages = makeRecentListLoader<TaskId, TaskComment, CommentsState>({
    run,
    failureMessage: 'Unable to load comments',
    order: CommentsStateSyntax.commentOrder,
    getList: commentsOf,
    change,
    requestPage: (taskId, before) =>
      commentHistory(workspaceOf(taskId), taskId, before?.commentIdx, CommentsStateSyntax.commentOrder.pageSize),
    applyNewItems: (comments, commentsAtRequest, news) => {
      const own = news.filter(({ by }) => TaskRequestOwnerSyntax.userId(by) === userId);
      const ownMessages = own.map(({ commentId: id, content }) => ({ id, content }));
      return UnsentMessagesSyntax.matchLoadedMessages(comments, commentsAtRequest, ownMessages);
    },
  });
  const outbox: Outbox<TaskId, CommentsState> = {
    failureMessage: 'Unable to send comment',
    source: tasks.source,
    getAll: () => tasks.now().comments,
    change,
    send: (taskId, { id, content, workspaceId }) => addComment(workspaceId, taskId, [content, id]),
    confirmSentMessages: pages.refreshNewest,
  };

  return {
    outbox,
    loadOlder: pages.loadOlder,
    change,
    saveDraft: (taskId: TaskId, draft: string) =>
      change(taskId, (comments) => UnsentMessagesSyntax.updateDraft(comments, draft)),
    send: (taskId: TaskId, text: string) =>
      Effect.flatMap(nextId(runtime.loggedUser), (id) => {
        const workspaceId = workspaceOf(taskId);
        const about = { id, ...(workspaceId && { workspaceId }) };
        return change(taskId, (comments) =>
          UnsentMessagesSyntax.queueText(comments, text, (rest) => ({
            ...about,
            content: UnsentMessagesSyntax.toTextContent(rest),
          })),
        );
      }),
    reload: pages.refreshNewest,
    /**
     * Loads the comments that were written before the task's push stream was opened. Call it after loading the task,
     * which contains the number of the last comment.
     */
    catchUp: (taskId: TaskId) => {
      const last = TaskStateSyntax.findTask(tasks.now(), taskId)?.lastComment;
      return Effect.andThen(
        change(taskId, (comments) => CommentsStateSyntax.markMissedComments(comments, last)),
        pages.catchUp(taskId),
      );
    },
  };
};
export type Comments = ReturnType<typeof makeComments>;
