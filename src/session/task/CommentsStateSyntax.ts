import type { Id } from '../../core/Id';
import * as Tail from '../../core/Tail';
import type { TaskComment } from '../../services/api/TaskRouting';
import * as WrittenSyntax from '../../services/outbox/WrittenSyntax';
import { type CommentsState, noComments } from './CommentsState';

/** By their order on the server. */
export const commentOrder: Tail.TailOrder<TaskComment> = {
  compare: (a, b) => a.commentIdx - b.commentIdx,
  pageSize: 10,
};

/** The last comment has this number. Unless it is here, some were missed, or the service has left out numbers. */
export const expectCount = (state: CommentsState, last = 0): CommentsState => {
  const { items, pages, missed } = state;
  const isWanted = items.length > 0 || pages.__tpe !== 'More' || missed !== undefined;
  return isWanted && (items.at(-1)?.commentIdx ?? 0) < last ? Tail.markMissed(state) : state;
};

/** A comment was pushed. The local id tells which of ours it is. */
export const addPushed = (state: CommentsState, comment: TaskComment, localId: Id): CommentsState =>
  Tail.push(expectCount(WrittenSyntax.removeSeen(state, localId), comment.commentIdx - 1), comment, commentOrder);

/**
 * What stays of it when the task is left: only what the user would miss. While some comments wait, what was said stays too:
 * an equal one that has arrived before must not be taken for one of them.
 */
export const whatToKeep = (state: CommentsState): CommentsState | undefined => {
  const written = WrittenSyntax.whatToKeep(state);
  return written && (written.pending.length > 0 ? state : { ...noComments, ...written });
};
