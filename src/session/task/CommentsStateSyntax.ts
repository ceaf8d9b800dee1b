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
 * Marks newer comments as missed if the last loaded comment has a lower number than `last`. There may be no newer ones,
 * because the service skips numbers. Does nothing while the list is empty and its first page has not been requested.
 */
export const markMissedComments = (state: CommentsState, last = 0): CommentsState => {
  const { items, pages, missed } = state;
  const wasRequested = items.length > 0 || pages.__tpe !== 'More' || missed !== undefined;
  return wasRequested && (items.at(-1)?.commentIdx ?? 0) < last ? RecentList.markMissed(state) : state;
};

/** Adds a pushed comment. If the user has sent it, removes the pending copy, whose id is `localId`. */
export const addPushedComment = (state: CommentsState, comment: TaskComment, localId: Id): CommentsState =>
  RecentList.addPushedItem(
    markMissedComments(UnsentMessagesSyntax.removeMessages(state, localId), comment.commentIdx - 1),
    comment,
    commentOrder,
  );

/**
 * Returns what to keep when the task's screen closes: the draft and unsent comments, or undefined if there are none.
 * While comments are pending, also keeps the loaded ones. Otherwise, when old comments are loaded again, one of them
 * could be mistaken for a pending comment with the same text.
 */
export const keepUnsentComments = (state: CommentsState): CommentsState | undefined => {
  const written = UnsentMessagesSyntax.selectUnsentMessages(state);
  return written && (written.pending.length > 0 ? state : { ...emptyComments, ...written });
};
