import { change, changeIn } from '../core/change';
import type { Id } from '../core/Id';
import { afterPage, canLoad, complete, failed, loading, more } from '../core/Pages';
import type { RequestFailure } from '../core/RequestFailure';
import type { ClientMessageContent } from '../messages/shared/ClientMessageContent';
import type { UserId } from '../messages/shared/Ids';
import * as TaskRequestOwnerSyntax from '../messages/shared/TaskRequestOwnerSyntax';
import type { TaskComment } from '../services/api/TaskRouting';
import { arrived } from './arrived';
import { type CommentsState, noComments, type Written } from './CommentsState';

export const pageSize = 10;

type Page = readonly TaskComment[];

/** By their order on the server, each once. */
const joined = (...pages: readonly Page[]): Page =>
  [...new Map(pages.flat().map((comment) => [comment.commentId, comment])).values()].sort(
    (a, b) => a.commentIdx - b.commentIdx,
  );

const withoutSending = (state: CommentsState, id: Id): CommentsState =>
  changeIn(state, 'sending', (sending) => sending.filter((one) => one.id !== id));

export const contentOf = (text: string): ClientMessageContent => ({
  __tpe: 'ClientTextContent',
  content: text,
  isPrivate: false,
});

/** The newest comments were read. What the user has written may be among them. */
export const recognise = (state: CommentsState, page: Page, me: UserId): CommentsState => {
  const news = page.filter(
    ({ commentId, by }) =>
      TaskRequestOwnerSyntax.userId(by) === me && !state.comments.some((held) => held.commentId === commentId),
  );
  const there = arrived(
    state.sending.map(({ id, text }) => ({ id, content: contentOf(text) })),
    news.map(({ commentId: id, content }) => ({ id, content })),
  );
  return there.size > 0 ? changeIn(state, 'sending', (sending) => sending.filter(({ id }) => !there.has(id))) : state;
};

/** A comment was pushed. The local id tells which of ours it is. */
export const received = (state: CommentsState, comment: TaskComment, localId: Id): CommentsState =>
  changeIn(withoutSending(state, localId), 'comments', (held) => joined(held, [comment]));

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

/** The newest page was read again. Where it does not reach back to what is held, older ones have to come anew. */
export const newestRead = (state: CommentsState, page: Page): CommentsState => {
  const merged = joined(page, state.comments);
  const comments = withoutGap(merged);
  const older = comments.length < merged.length ? more : state.pages;
  return change(state, { comments, pages: page.length < pageSize ? complete : older });
};

/** A text that was typed is no draft any more, unless something else has been typed since. */
export const startSending = (state: CommentsState, written: Written, typed?: string): CommentsState =>
  change(state, { sending: [...state.sending, written], draft: state.draft === typed ? '' : state.draft });

export const sent = withoutSending;

/** The text returns to the input. */
export const sendFailed = (state: CommentsState, id: Id): CommentsState => {
  const text = state.sending.find((one) => one.id === id)?.text;
  if (text === undefined) return state;
  const waiting = state.returned && `${state.returned.text}\n`;
  return change(withoutSending(state, id), { returned: { id, text: `${waiting ?? ''}${text}` } });
};

/** The draft may hold by now what had returned. */
export const draftChanged = (state: CommentsState, draft: string, tookBack?: string): CommentsState =>
  change(state, { draft, returned: state.returned?.id === tookBack ? undefined : state.returned });

/** What stays of it when the task is left: only what the user would miss. */
export const left = ({ sending, draft, returned }: CommentsState): CommentsState | undefined =>
  sending.length > 0 || draft !== '' || returned ? change(noComments, { sending, draft, returned }) : undefined;
