import { change, changeIn } from '../core/change';
import type { Id } from '../core/Id';
import { afterPage, canLoad, complete, failed, loading, more } from '../core/Pages';
import type { RequestFailure } from '../core/RequestFailure';
import type { UserId } from '../messages/shared/Ids';
import * as TaskRequestOwnerSyntax from '../messages/shared/TaskRequestOwnerSyntax';
import type { TaskComment } from '../services/api/TaskRouting';
import * as WrittenSyntax from '../services/outbox/WrittenSyntax';
import { type CommentsState, noComments } from './CommentsState';

export const pageSize = 10;

type Page = readonly TaskComment[];

/** By their order on the server, each once. */
const joined = (...pages: readonly Page[]): Page =>
  [...new Map(pages.flat().map((comment) => [comment.commentId, comment])).values()].sort(
    (a, b) => a.commentIdx - b.commentIdx,
  );

/** A comment was pushed. The local id tells which of ours it is. */
export const received = (state: CommentsState, comment: TaskComment, localId: Id): CommentsState =>
  changeIn(WrittenSyntax.seen(state, localId), 'comments', (held) => joined(held, [comment]));

export const loadOlder = (state: CommentsState): CommentsState =>
  canLoad(state.pages) ? change(state, { pages: loading }) : state;

/** The page before the oldest comment that was held. Once that is gone, it joins nothing. */
export const olderRead = (state: CommentsState, page: Page, oldest: TaskComment | undefined): CommentsState =>
  oldest && !state.comments.includes(oldest)
    ? state
    : change(state, { comments: joined(page, state.comments), pages: afterPage(page, pageSize) });

export const olderFailed = (state: CommentsState, failure: RequestFailure): CommentsState =>
  change(state, { pages: failed(failure) });

/** Those up to the newest without one missing between them. */
const withoutGap = (comments: Page): Page =>
  comments.filter(({ commentIdx }, at) => comments.at(-1)!.commentIdx - commentIdx === comments.length - 1 - at);

/** Whether the task has comments that are not here, though others were read or pushed. */
export const isBehind = ({ comments, pages }: CommentsState, lastComment = 0): boolean =>
  (comments.length > 0 || pages.__tpe !== 'More') &&
  ((comments.at(-1)?.commentIdx ?? 0) < lastComment || withoutGap(comments).length < comments.length);

/**
 * The newest page was read again. Where it does not reach back to what is held, older ones have to come anew. What the user
 * has written may be there, though nothing told so.
 */
export const newestRead = (state: CommentsState, page: Page, asked: CommentsState, me: UserId): CommentsState => {
  const merged = joined(page, state.comments);
  const comments = withoutGap(merged);
  const older = comments.length < merged.length ? more : state.pages;
  const own = page.filter(
    ({ commentId, by }) =>
      TaskRequestOwnerSyntax.userId(by) === me && !state.comments.some((held) => held.commentId === commentId),
  );
  return change(
    WrittenSyntax.recognise(
      state,
      asked,
      own.map(({ commentId, content }) => ({ id: commentId, content })),
    ),
    { comments, pages: page.length < pageSize ? complete : older },
  );
};

/** What stays of it when the task is left: only what the user would miss. */
export const left = (state: CommentsState): CommentsState | undefined => {
  const written = WrittenSyntax.left(state);
  return written && { ...noComments, ...written };
};
