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

/** Loads pages from the newest back to the first one that `isEnough` accepts. */
export const loadPagesUntil = (
  ask: (from: PageRequest) => Effect.Effect<PagedResult<MessengerMessage>, RequestFailure>,
  store: (page: Messages) => Effect.Effect<void>,
  isEnough: (page: Messages) => boolean,
  from: PageRequest = { query: { __tpe: 'PagedQuery', newer: false }, count: missedPageSize },
): Work =>
  Effect.gen(function* () {
    const { result, next } = yield* ask(from);
    yield* store(result);
    if (next && !isEnough(result)) yield* loadPagesUntil(ask, store, isEnough, { page: next, count: pageSize });
  });

/**
 * Loads the messages of a conversation, by pages and one by one. Older pages never replace loaded messages. All other
 * responses do, so their requests run one after the other: the last response is the newest.
 */
export const makeMessageHistory = (
  { queryMessages, getMessages }: Pick<MessengerConversationRouting, 'queryMessages' | 'getMessages'>,
  { update, runIfOpen }: ConversationCell,
  scope: Scope.Scope,
  { taskId, messengerChat: { chatRoom }, chatCompleted }: MessengerTask,
  loggedUser: LoggedUserRef,
) => {
  const backlog = makeRetryQueue(scope);
  /** New messages that were pushed but not requested yet. */
  let newMessageIds: readonly MessageId[] = [];
  /** New messages since `loadMissed` last finished. Older messages may still be missing before them. */
  const pushedMessageIds = new Set<MessageId>();
  /** Messages that changed before they were loaded. They are reloaded, because a response may have the old version. */
  const changedMessageIds = new Set<MessageId>();

  const storeMessages = (
    messages: readonly MessengerMessage[],
    by: (state: MessengerCommunicationState) => MessengerCommunicationState,
  ) =>
    Effect.gen(function* () {
      yield* update((state) => by(MessengerStateSyntax.matchStoredMessages(state, messages, loggedUser.now().user)));
      for (const { messageId } of messages)
        if (changedMessageIds.delete(messageId)) yield* backlog.add(fetchChanged(messageId));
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

  /** Queues a request for the newest messages, and updates the state of `newer` with its result. */
  const queueNewest = (work: Work) => {
    const setNewer = (newer: PagesState) => update((state) => MessengerStateSyntax.changeDisplay(state, { newer }));
    return backlog.add(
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
      (): RequestFailure => ({ reason: 'Broken', message: 'The answer lacks a message' }),
    );

  /** Loads a new message. New messages that are pushed while another request runs are loaded together. */
  const messageAppended = (messageId: MessageId) =>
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
    messageAppended,
    reloadMessage: (messageId: MessageId) =>
      runIfOpen((state) => {
        const isHeld = MessengerStateSyntax.messagesOf(state, taskId).some(
          (message) => message.messageId === messageId,
        );
        return isHeld ? backlog.add(fetchChanged(messageId)) : Effect.sync(() => changedMessageIds.add(messageId));
      }),

    /** Loads the next older page, and retries failed requests. */
    loadOlder: Effect.gen(function* () {
      yield* backlog.retry;
      const setOlder = (end: PagesState) => (state: MessengerCommunicationState) =>
        MessengerStateSyntax.changeDisplay(state, { older: end });
      yield* update((state) => (canLoadPage(state.display.older) ? setOlder(loadingPages)(state) : state));
      const answer = yield* Effect.result(older.nextPage(pageSize));
      if (Result.isFailure(answer)) return yield* update(setOlder(failedPages(answer.failure)));
      if (!answer.success) return;
      const { items, isLast } = answer.success;
      yield* storeMessages(items, (state) =>
        setOlder(isLast ? completePages : morePages)(MessengerStateSyntax.mergeOlderMessages(state, taskId, items)),
      );
      if (lastMessage && !items.some(({ messageId }) => messageId === lastMessage)) {
        yield* messageAppended(lastMessage);
      }
      lastMessage = undefined;
    }),

    /**
     * Loads messages that were missed while offline: from the newest page back to the loaded messages, so that no gap
     * remains, and to the first one that was still being sent, since its state may have changed.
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
