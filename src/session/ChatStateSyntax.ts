import { change } from '../core/change';
import { compareIds } from '../core/Id';
import { afterPage, failed, loading, more } from '../core/Pages';
import type { RequestFailure } from '../core/RequestFailure';
import * as SortedVector from '../core/SortedVector';
import type { ClientRoomMessage, ClientRoomMessageId } from '../messages/messaging/ClientRoomMessage';
import type { RoomId } from '../messages/messaging/RoomId';
import type { UserId } from '../messages/shared/Ids';
import { arrived } from './arrived';
import type { ChatState, PendingMessage } from './ChatState';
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

/** What the service has taken only after a while may have been published when nobody listened. */
export const missTaken = (chat: ChatState): ChatState => (chat.pending.some(({ taken }) => taken) ? miss(chat) : chat);

/** A chat opens with its newest messages, as far as they are known. */
export const open = (held: ChatState | undefined, room: RoomId): ChatState => {
  if (!held) return { room, messages: [], pages: loading, missed: {}, pending: [], draft: '' };
  const messages = held.messages.slice(-pageSize);
  return miss(messages.length < held.messages.length ? change(held, { messages, pages: more }) : held);
};

export const published = (chat: ChatState, { msg, clientId }: MessagePublished): ChatState =>
  change(chat, {
    messages: merge(chat.messages, [msg]),
    pending: chat.pending.filter(({ id }) => id !== clientId),
  });

/**
 * The newest messages, as the service had them when it was asked. They take the place of the copies that it had taken
 * by then, and of the whole list if they do not reach back to it.
 */
export const newestPage = (chat: ChatState, asked: ChatState, page: Messages): ChatState => {
  if (!chat.missed) return chat; // another answer was quicker
  const { after } = chat.missed;
  const first = merge([], page)[0]?.id;
  const reachesBack = after !== undefined && (!first || compareIds(first, after) <= 0);
  const held = reachesBack ? chat.messages : chat.messages.filter(({ id }) => !first || compareIds(id, first) > 0);
  return change(chat, {
    messages: merge(held, page),
    pages: reachesBack ? chat.pages : afterPage(page, pageSize),
    missed: chat.missed === asked.missed ? undefined : chat.missed,
    pending: chat.pending.filter((copy) => !copy.taken || !asked.pending.includes(copy)),
  });
};

/** What the user has written may be among the newest messages, though nothing told so. */
export const recognise = (chat: ChatState, page: Messages, me: UserId): ChatState => {
  const news = page.filter((message) => message.from === me && !chat.messages.some((held) => byId.same(held, message)));
  const there = arrived(chat.pending, news);
  return there.size > 0 ? change(chat, { pending: chat.pending.filter(({ id }) => !there.has(id)) }) : chat;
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

// What the user writes

/** It is no draft any more, unless something else has been typed since. */
export const written = (chat: ChatState, copy: PendingMessage, typed?: string): ChatState =>
  change(chat, {
    pending: [...chat.pending, copy],
    draft: chat.draft === typed ? '' : chat.draft,
  });

const changeCopy = (chat: ChatState, id: ClientRoomMessageId, changes: Pick<PendingMessage, 'taken' | 'refusal'>) =>
  change(chat, {
    pending: chat.pending.map((copy) => (copy.id === id ? { id, content: copy.content, ...changes } : copy)),
  });

/** The next one that the service should be given. */
export const nextToSend = ({ pending }: ChatState): PendingMessage | undefined =>
  pending.find(({ taken, refusal }) => !taken && !refusal);

export const answered = (chat: ChatState, id: ClientRoomMessageId, refusal?: RequestFailure): ChatState =>
  changeCopy(chat, id, refusal ? { refusal } : { taken: true });

export const sendAgain = (chat: ChatState, id: ClientRoomMessageId): ChatState => changeCopy(chat, id, {});

export const withoutCopy = (chat: ChatState, id: string): ChatState =>
  change(chat, { pending: chat.pending.filter((copy) => copy.id !== id) });

/** The user gives it up. A text that is still on its way returns to the input. */
export const givenUp = (chat: ChatState, id: ClientRoomMessageId): ChatState =>
  chat.pending.some((copy) => copy.id === id && !copy.refusal)
    ? answered(chat, id, { reason: 'Unanswered', message: 'Its user has given it up' })
    : withoutCopy(chat, id);

/** A refused text has become part of the draft again. */
export const draftChanged = (chat: ChatState, draft: string, tookBack?: string): ChatState =>
  change(tookBack === undefined ? chat : withoutCopy(chat, tookBack), { draft });

/** What stays of it when the user signs out: only what they would miss. */
export const left = ({ room, pending, draft }: ChatState): ChatState | undefined => {
  const unsent = pending.filter(({ taken }) => !taken);
  return unsent.length > 0 || draft !== '' ? { ...open(undefined, room), pending: unsent, draft } : undefined;
};
