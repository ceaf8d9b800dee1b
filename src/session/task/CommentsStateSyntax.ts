import type { Id } from '../../core/Id';
import * as RecentList from '../../core/RecentList';
import type { TaskComment } from '../../services/api/TaskRouting';
import * as UnsentMessagesSyntax from '../../services/outbox/UnsentMessagesSyntax';
import { type CommentsState, emptyComments } from './CommentsState';

/** Sorts comments by their number on the server. */
export const commentOrder: RecentList.RecentListOrder<TaskComment> = {
  compare: (a, b) => a.commentIdx - b.commentIdx,
  pageSize: 10,
};

/**
 * Marks comments as missed if the newest loaded one is older than number `last`. This may be a false alarm, because the
 * service skips numbers.
 */
export const markMissedComments = (state: CommentsState, last = 0): CommentsState => {
  const { items, pages, missed } = state;
  const isWanted = items.length > 0 || pages.__tpe !== 'More' || missed !== undefined;
  return isWanted && (items.at(-1)?.commentIdx ?? 0) < last ? RecentList.markMissed(state) : state;
};

/** Adds a pushed comment, and removes the user's pending copy, which has the same `localId`. */
export const addPushedComment = (state: CommentsState, comment: TaskComment, localId: Id): CommentsState =>
  RecentList.addPushed(
    markMissedComments(UnsentMessagesSyntax.removePending(state, localId), comment.commentIdx - 1),
    comment,
    commentOrder,
  );

/**
 * What remains when the task is closed: the draft and unsent comments, or undefined if there are none. While comments
 * are pending, the loaded ones stay too, so that an earlier comment with the same text is not mistaken for a pending
 * one.
 */
export const keepUnsentComments = (state: CommentsState): CommentsState | undefined => {
  const written = UnsentMessagesSyntax.selectUnsentMessages(state);
  return written && (written.pending.length > 0 ? state : { ...emptyComments, ...written });
};
