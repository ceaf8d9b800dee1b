import { change } from '../../core/change';
import type { Id } from '../../core/Id';
import { afterPage, canLoad, complete, failed, loading, more } from '../../core/Pages';
import type { RequestFailure } from '../../core/RequestFailure';
import type { UserId } from '../../messages/shared/Ids';
import * as TaskRequestOwnerSyntax from '../../messages/shared/TaskRequestOwnerSyntax';
import type { TaskComment } from '../../services/api/TaskRouting';
import * as WrittenSyntax from '../../services/outbox/WrittenSyntax';
import { type CommentsState, noComments } from './CommentsState';

export const pageSize = 10;

type Page = readonly TaskComment[];

/** By their order on the server, each once. */
const joined = (...pages: readonly Page[]): Page =>
  [...new Map(pages.flat().map((comment) => [comment.commentId, comment])).values()].sort(
    (a, b) => a.commentIdx - b.commentIdx,
  );

/** A comment was pushed. The local id tells which of ours it is. */
export const received = (state: CommentsState, comment: TaskComment, localId: Id): CommentsState => {
  const newest = state.comments.at(-1)?.commentIdx ?? comment.commentIdx;
  return change(WrittenSyntax.seen(state, localId), {
    comments: joined(state.comments, [comment]),
    missedBefore: state.missedBefore ?? (comment.commentIdx > newest + 1 ? comment.commentIdx : undefined),
  });
};

export const loadOlder = (state: CommentsState): CommentsState =>
  canLoad(state.pages) ? change(state, { pages: loading }) : state;

/** The page before the oldest comment that was held. Once that is gone, it joins nothing. */
export const olderRead = (state: CommentsState, page: Page, oldest: TaskComment | undefined): CommentsState =>
  oldest && !state.comments.includes(oldest)
    ? state
    : change(state, { comments: joined(page, state.comments), pages: afterPage(page, pageSize) });

export const olderFailed = (state: CommentsState, failure: RequestFailure): CommentsState =>
  change(state, { pages: failed(failure) });

/** Whether the task has comments that are not here, though others were read or pushed. */
export const isBehind = ({ comments, pages, missedBefore }: CommentsState, lastComment = 0): boolean =>
  (comments.length > 0 || pages.__tpe !== 'More') &&
  ((comments.at(-1)?.commentIdx ?? 0) < lastComment || missedBefore !== undefined);

/**
 * The newest page was read again. Where it does not reach back to what is held, older ones have to come anew. What the user
 * has written may be there, though nothing told so.
 */
export const newestRead = (state: CommentsState, page: Page, asked: CommentsState, me: UserId): CommentsState => {
  const { comments: held, missedBefore = Number.POSITIVE_INFINITY } = state;
  const [first = 0, last = 0] = [joined(page)[0], joined(page).at(-1)].map((comment) => comment?.commentIdx);
  const known = held.filter(({ commentIdx }) => commentIdx < missedBefore).at(-1)?.commentIdx ?? 0;
  const reachesBack = first <= known + 1;
  const own = page.filter(
    ({ commentId, by }) => TaskRequestOwnerSyntax.userId(by) === me && !held.some((one) => one.commentId === commentId),
  );
  return change(
    WrittenSyntax.recognise(
      state,
      asked,
      own.map(({ commentId, content }) => ({ id: commentId, content })),
    ),
    {
      comments: joined(page, reachesBack ? held : held.filter(({ commentIdx }) => commentIdx > first)),
      pages: page.length < pageSize ? complete : reachesBack ? state.pages : more,
      missedBefore: last < missedBefore ? state.missedBefore : undefined,
    },
  );
};

/** What stays of it when the task is left: only what the user would miss. */
export const left = (state: CommentsState): CommentsState | undefined => {
  const written = WrittenSyntax.left(state);
  return written && { ...noComments, ...written };
};
