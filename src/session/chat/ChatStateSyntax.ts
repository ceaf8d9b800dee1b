import { change } from '../../core/change';
import { compareIds } from '../../core/Id';
import { afterPage, failed, loading, more } from '../../core/Pages';
import type { RequestFailure } from '../../core/RequestFailure';
import * as SortedVector from '../../core/SortedVector';
import type { ClientRoomMessage } from '../../messages/messaging/ClientRoomMessage';
import type { RoomId } from '../../messages/messaging/RoomId';
import type { UserId } from '../../messages/shared/Ids';
import { nothingWritten } from '../../services/outbox/Written';
import * as WrittenSyntax from '../../services/outbox/WrittenSyntax';
import type { ChatState } from './ChatState';
import type { MessagePublished } from './MessagingState';

export const pageSize = 20;

type Messages = readonly ClientRoomMessage[];

const byId = {
  compare: (a: ClientRoomMessage, b: ClientRoomMessage) => compareIds(a.id, b.id),
  same: (a: ClientRoomMessage, b: ClientRoomMessage) => a.id === b.id,
};
/** In order and each once, however they arrive. */
const merge = (held: Messages, news: Messages): Messages =>
  news
    .filter((message) => !held.some((one) => byId.same(one, message)))
    .reduce(SortedVector.insert, { ...byId, items: held }).items;

/** Nothing was pushed for a while. */
export const miss = (chat: ChatState): ChatState => {
  const after = chat.missed ? chat.missed.after : chat.messages.at(-1)?.id;
  return change(chat, { missed: after ? { after } : {} });
};

/** A chat opens with its newest messages, as far as they are known. */
export const open = (held: ChatState | undefined, room: RoomId): ChatState => {
  if (!held) return { room, messages: [], pages: loading, missed: {}, ...nothingWritten };
  const messages = held.messages.slice(-pageSize);
  return miss(messages.length < held.messages.length ? change(held, { messages, pages: more }) : held);
};

export const published = (chat: ChatState, { msg, clientId }: MessagePublished): ChatState =>
  change(WrittenSyntax.seen(chat, clientId), { messages: merge(chat.messages, [msg]) });

/**
 * The newest messages, as the service had them when it was asked. They take the place of the whole list if they do not reach
 * back to it. What the user has written may be among them, though nothing told so.
 */
export const newestPage = (held: ChatState, asked: ChatState, page: Messages, me: UserId): ChatState => {
  const own = page.filter((message) => message.from === me && !held.messages.some((one) => byId.same(one, message)));
  const chat = WrittenSyntax.recognise(held, asked, own);
  if (!chat.missed) return chat; // another answer was quicker
  const { after } = chat.missed;
  const first = merge([], page)[0]?.id;
  const reachesBack = after !== undefined && (!first || compareIds(first, after) <= 0);
  const known = reachesBack ? chat.messages : chat.messages.filter(({ id }) => !first || compareIds(id, first) > 0);
  return change(chat, {
    messages: merge(known, page),
    pages: reachesBack ? chat.pages : afterPage(page, pageSize),
    missed: chat.missed === asked.missed ? undefined : chat.missed,
  });
};

/** Only what is shown already can be read further back. */
export const isFresh = ({ missed }: ChatState) => missed !== undefined && missed.after === undefined;

export const newestFailed = (chat: ChatState, failure: RequestFailure): ChatState =>
  isFresh(chat) ? change(chat, { pages: failed(failure) }) : chat;

/** The next page is asked for. */
export const loadPage = (chat: ChatState): ChatState => change(chat, { pages: loading });

/** What comes before the first message. By now that may be another one: then the page fits nowhere. */
const whereAsked = (chat: ChatState, asked: ChatState, by: ChatState): ChatState =>
  chat.messages[0]?.id === asked.messages[0]?.id ? by : chat;

export const olderPage = (chat: ChatState, asked: ChatState, page: Messages): ChatState =>
  whereAsked(chat, asked, change(chat, { messages: merge(chat.messages, page), pages: afterPage(page, pageSize) }));
export const olderFailed = (chat: ChatState, asked: ChatState, failure: RequestFailure): ChatState =>
  whereAsked(chat, asked, change(chat, { pages: failed(failure) }));

/** What stays of it when the user signs out: only what they would miss. */
export const left = (chat: ChatState): ChatState | undefined => {
  const written = WrittenSyntax.left(chat);
  return written && { ...open(undefined, chat.room), ...written };
};
