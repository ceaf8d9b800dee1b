import { Logger } from '../../core/Logger';
import type { PagedQuery, PagedResult } from '../../core/PagedQuery';
import { canLoadPage, completePages, failedPages, loadingPages, morePages, type PagesState } from '../../core/Pages';
import { makePagingService } from '../../core/QueryPagingService';
import type { RequestFailure } from '../../core/RequestFailure';
import { Effect, Result, type Scope } from '../../effect';
import type { ConversationQuery } from '../../messages/communication/ConversationQuery';
import type { MessengerMessage } from '../../messages/communication/MessengerMessage';
import type { CommunicationMessageId } from '../../messages/shared/Ids';
import type { MessengerConversationRouting } from '../api/MessengerConversationRouting';
import type { LoggedUserRef } from '../LoggedUser';
import type { ConversationCell } from './ConversationCell';
import type { MessengerCommunicationState, MessengerTask } from './MessengerState';
import * as MessengerStateSyntax from './MessengerStateSyntax';
import { makeRetryQueue } from './RetryQueue';

type MessageId = CommunicationMessageId;
type Work = Effect.Effect<unknown, RequestFailure>;
const pageSize = 50;
/** The size of the first page when looking for missed messages, which are usually few. */
const missedPageSize = 10;

type Messages = readonly MessengerMessage[];
type PageRequest = PagedQuery<ConversationQuery>;

/** Loads pages, starting with the newest, until `isEnough` accepts one or there are no more. */
export const loadPagesUntil = (
  requestPage: (from: PageRequest) => Effect.Effect<PagedResult<MessengerMessage>, RequestFailure>,
  store: (page: Messages) => Effect.Effect<void>,
  isEnough: (page: Messages) => boolean,
  from: PageRequest = { query: { __tpe: 'PagedQuery', newer: false }, count: missedPageSize },
): Work =>
  Effect.gen(function* () {
    const { result, next } = yield* requestPage(from);
    yield* store(result);
    if (next && !isEnough(result)) yield* loadPagesUntil(requestPage, store, isEnough, { page: next, count: pageSize });
  });

/**
 * Loads the messages of a conversation. Pages of older messages never replace messages that are already loaded. All
 * other requests run one at a time, so that an outdated response cannot replace newer versions of messages.
 */
export const makeMessageHistory = (
  { queryMessages, getMessages }: Pick<MessengerConversationRouting, 'queryMessages' | 'getMessages'>,
  { update, runIfOpen }: ConversationCell,
  scope: Scope.Scope,
  { taskId, messengerChat: { chatRoom }, chatCompleted }: MessengerTask,
  loggedUser: LoggedUserRef,
) => {
  const requestQueue = makeRetryQueue(scope);
  /** New messages that were pushed but not requested yet. */
  let newMessageIds: readonly MessageId[] = [];
  /** New messages since `loadMissed` last finished. There may be a gap before them, which `loadMissed` fills. */
  const pushedMessageIds = new Set<MessageId>();
  /** Messages that changed before they were loaded. The first response may be outdated, so they are loaded again. */
  const changedMessageIds = new Set<MessageId>();

  const storeMessages = (
    messages: readonly MessengerMessage[],
    by: (state: MessengerCommunicationState) => MessengerCommunicationState,
  ) =>
    Effect.gen(function* () {
      yield* update((state) => by(MessengerStateSyntax.matchLoadedMessages(state, messages, loggedUser.now().user)));
      for (const { messageId } of messages)
        if (changedMessageIds.delete(messageId)) yield* requestQueue.add(fetchChanged(messageId));
    });
  const storeNewerMessages = (messages: readonly MessengerMessage[]) =>
    storeMessages(messages, (state) => MessengerStateSyntax.mergeNewerMessages(state, taskId, messages));

  const fetchMessages = (ids: readonly MessageId[]) =>
    Effect.gen(function* () {
      const messages = [...(yield* getMessages(chatRoom, ids))];
      yield* storeNewerMessages(messages);
      return messages;
    });

  const fetchChanged = (messageId: MessageId): Work =>
    fetchMessages([messageId]).pipe(
      Effect.tapError(({ message }) =>
        Effect.sync(() => Logger.error('Could not load a message with updated state.', messageId, message)),
      ),
      Effect.tap(({ length }) =>
        Effect.sync(() => {
          if (length > 0) return;
          Logger.error('Messages loaded for message state update, but the result is empty.', messageId);
        }),
      ),
    );

  /** Queues a request for the newest messages, and shows in `display.newer` whether it has succeeded. */
  const queueNewest = (work: Work) => {
    const setNewer = (newer: PagesState) => update((state) => MessengerStateSyntax.changeDisplay(state, { newer }));
    return requestQueue.add(
      work.pipe(
        Effect.tapError((failure) => setNewer(failedPages(failure))),
        Effect.tap(setNewer(chatCompleted ? morePages : completePages)),
      ),
    );
  };

  const fetchNewMessages = (ids: readonly MessageId[]) =>
    Effect.filterOrFail(
      fetchMessages(ids),
      (messages) => ids.every((id) => messages.some(({ messageId }) => messageId === id)),
      (): RequestFailure => ({ reason: 'Broken', message: 'The response lacks a requested message' }),
    );

  /** Loads a new message. If several are pushed while another request is running, loads them in one request. */
  const loadNewMessage = (messageId: MessageId) =>
    Effect.suspend(() => {
      newMessageIds = [...newMessageIds, messageId];
      if (newMessageIds.length > 1) return Effect.void;
      let batch: readonly MessageId[] = [];
      return queueNewest(
        Effect.suspend(() => {
          if (batch.length === 0) [batch, newMessageIds] = [newMessageIds, []];
          for (const id of batch) pushedMessageIds.add(id);
          return fetchNewMessages(batch);
        }),
      );
    });

  const query: ConversationQuery = {
    __tpe: 'PagedQuery',
    newer: false,
    ...(chatCompleted && { from: chatCompleted.lastMessage }),
  };
  const older = makePagingService((page) => queryMessages(chatRoom, page), query);
  let lastMessage = chatCompleted?.lastMessage;

  return {
    messageAppended: loadNewMessage,
    reloadMessage: (messageId: MessageId) =>
      runIfOpen((state) => {
        const isHeld = MessengerStateSyntax.messagesOf(state, taskId).some(
          (message) => message.messageId === messageId,
        );
        return isHeld ? requestQueue.add(fetchChanged(messageId)) : Effect.sync(() => changedMessageIds.add(messageId));
      }),

    /** Loads the next older page, and retries failed requests. */
    loadOlder: Effect.gen(function* () {
      yield* requestQueue.retry;
      const setOlder = (end: PagesState) => (state: MessengerCommunicationState) =>
        MessengerStateSyntax.changeDisplay(state, { older: end });
      yield* update((state) => (canLoadPage(state.display.older) ? setOlder(loadingPages)(state) : state));
      const result = yield* Effect.result(older.nextPage(pageSize));
      if (Result.isFailure(result)) return yield* update(setOlder(failedPages(result.failure)));
      if (!result.success) return;
      const { items, isLast } = result.success;
      yield* storeMessages(items, (state) =>
        setOlder(isLast ? completePages : morePages)(MessengerStateSyntax.mergeOlderMessages(state, taskId, items)),
      );
      if (lastMessage && !items.some(({ messageId }) => messageId === lastMessage)) {
        yield* loadNewMessage(lastMessage);
      }
      lastMessage = undefined;
    }),

    /**
     * Loads messages that were not pushed, for example while offline. Starts at the newest page and goes back until no
     * gap remains. Also reloads messages that were still being sent, because their state may have changed.
     */
    loadMissed: (whenDone: Effect.Effect<unknown>) =>
      runIfOpen(({ display }) => {
        const all = display.groups.flatMap(([, messages]) => messages);
        const gapAt = all.findIndex(({ messageId }) => pushedMessageIds.has(messageId));
        const shown = gapAt < 0 ? all : all.slice(0, gapAt || 1);
        const firstSendingIndex = shown.findIndex((one) => 'state' in one && one.state.__tpe === 'Sending');
        const known = new Set(shown.slice(0, firstSendingIndex + 1 || undefined).map(({ messageId }) => messageId));
        const isEnough = (page: Messages) => shown.length === 0 || page.some(({ messageId }) => known.has(messageId));
        const missed = loadPagesUntil((from) => queryMessages(chatRoom, from), storeNewerMessages, isEnough);
        const done = Effect.sync(() => pushedMessageIds.clear());
        return queueNewest(Effect.andThen(missed, Effect.andThen(done, whenDone)));
      }),
  };
};
