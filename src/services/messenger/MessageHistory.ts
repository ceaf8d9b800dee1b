import { Logger } from '../../core/Logger';
import type { PagedQuery, PagedResult } from '../../core/PagedQuery';
import { canLoad, complete, failed, loading, more, type Pages } from '../../core/Pages';
import { makePagingService } from '../../core/QueryPagingService';
import type { RequestFailure } from '../../core/RequestFailure';
import { Effect, Result, type Scope } from '../../effect';
import type { ConversationQuery } from '../../messages/communication/ConversationQuery';
import type { MessengerMessage } from '../../messages/communication/MessengerMessage';
import type { CommunicationMessageId } from '../../messages/shared/Ids';
import type { MessengerConversationRouting } from '../api/MessengerConversationRouting';
import type { LoggedUserRef } from '../LoggedUser';
import { makeBacklog } from './Backlog';
import type { ConversationCell } from './ConversationCell';
import type { MessengerCommunicationState, MessengerTask } from './MessengerState';
import * as MessengerStateSyntax from './MessengerStateSyntax';

type MessageId = CommunicationMessageId;
type Work = Effect.Effect<unknown, RequestFailure>;
const pageSize = 50;
/** The size of the first page when looking for missed messages, which are usually few. */
const missedSize = 10;

type Messages = readonly MessengerMessage[];
type From = PagedQuery<ConversationQuery>;

/** Loads pages from the newest back to the first one that `isEnough` accepts. */
export const readBack = (
  ask: (from: From) => Effect.Effect<PagedResult<MessengerMessage>, RequestFailure>,
  store: (page: Messages) => Effect.Effect<void>,
  isEnough: (page: Messages) => boolean,
  from: From = { query: { __tpe: 'PagedQuery', newer: false }, count: missedSize },
): Work =>
  Effect.gen(function* () {
    const { result, next } = yield* ask(from);
    yield* store(result);
    if (next && !isEnough(result)) yield* readBack(ask, store, isEnough, { page: next, count: pageSize });
  });

/**
 * Loads the messages of a conversation, by pages and one by one. Older pages never replace loaded messages. All other
 * responses do, so their requests run one after the other: the last response is the newest.
 */
export const makeMessageHistory = (
  { queryMessages, getMessages }: Pick<MessengerConversationRouting, 'queryMessages' | 'getMessages'>,
  { update, whileOpen }: ConversationCell,
  scope: Scope.Scope,
  { taskId, messengerChat: { chatRoom }, chatCompleted }: MessengerTask,
  loggedUser: LoggedUserRef,
) => {
  const backlog = makeBacklog(scope);
  /** New messages that were pushed but not requested yet. */
  let appended: readonly MessageId[] = [];
  /** New messages since `loadMissed` last finished. Older messages may still be missing before them. */
  const late = new Set<MessageId>();
  /** Messages that changed before they were loaded. They are reloaded, because a response may have the old version. */
  const changed = new Set<MessageId>();

  const take = (
    messages: readonly MessengerMessage[],
    by: (state: MessengerCommunicationState) => MessengerCommunicationState,
  ) =>
    Effect.gen(function* () {
      yield* update((state) => by(MessengerStateSyntax.recognise(state, messages, loggedUser.now().user)));
      for (const { messageId } of messages) if (changed.delete(messageId)) yield* backlog.add(fetchChanged(messageId));
    });
  const put = (messages: readonly MessengerMessage[]) =>
    take(messages, (state) => MessengerStateSyntax.putMessages(state, taskId, messages));

  const fetch = (ids: readonly MessageId[]) =>
    Effect.gen(function* () {
      const messages = [...(yield* getMessages(chatRoom, ids))];
      yield* put(messages);
      return messages;
    });

  const fetchChanged = (messageId: MessageId): Work =>
    fetch([messageId]).pipe(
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
  const towardsNewest = (work: Work) => {
    const end = (newer: Pages) => update((state) => MessengerStateSyntax.changeDisplay(state, { newer }));
    return backlog.add(
      work.pipe(
        Effect.tapError((failure) => end(failed(failure))),
        Effect.tap(end(chatCompleted ? more : complete)),
      ),
    );
  };

  const fetchAppended = (ids: readonly MessageId[]) =>
    Effect.filterOrFail(
      fetch(ids),
      (messages) => ids.every((id) => messages.some(({ messageId }) => messageId === id)),
      (): RequestFailure => ({ reason: 'Broken', message: 'The answer lacks a message' }),
    );

  /** Loads a new message. New messages that are pushed while another request runs are loaded together. */
  const messageAppended = (messageId: MessageId) =>
    Effect.suspend(() => {
      appended = [...appended, messageId];
      if (appended.length > 1) return Effect.void;
      let batch: readonly MessageId[] = [];
      return towardsNewest(
        Effect.suspend(() => {
          if (batch.length === 0) [batch, appended] = [appended, []];
          for (const id of batch) late.add(id);
          return fetchAppended(batch);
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
    messageChanged: (messageId: MessageId) =>
      whileOpen((state) => {
        const isHeld = MessengerStateSyntax.messagesOf(state, taskId).some(
          (message) => message.messageId === messageId,
        );
        return isHeld ? backlog.add(fetchChanged(messageId)) : Effect.sync(() => changed.add(messageId));
      }),

    /** Loads the next older page, and retries failed requests. */
    loadOlder: Effect.gen(function* () {
      yield* backlog.retry;
      const reached = (end: Pages) => (state: MessengerCommunicationState) =>
        MessengerStateSyntax.changeDisplay(state, { older: end });
      yield* update((state) => (canLoad(state.display.older) ? reached(loading)(state) : state));
      const answer = yield* Effect.result(older.nextPage(pageSize));
      if (Result.isFailure(answer)) return yield* update(reached(failed(answer.failure)));
      if (!answer.success) return;
      const { items, last } = answer.success;
      yield* take(items, (state) =>
        reached(last ? complete : more)(MessengerStateSyntax.addMessages(state, taskId, items)),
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
      whileOpen(({ display }) => {
        const all = display.groups.flatMap(([, messages]) => messages);
        const gapAt = all.findIndex(({ messageId }) => late.has(messageId));
        const shown = gapAt < 0 ? all : all.slice(0, gapAt || 1);
        const onItsWay = shown.findIndex((one) => 'state' in one && one.state.__tpe === 'Sending');
        const known = new Set(shown.slice(0, onItsWay + 1 || undefined).map(({ messageId }) => messageId));
        const isEnough = (page: Messages) => shown.length === 0 || page.some(({ messageId }) => known.has(messageId));
        const missed = readBack((from) => queryMessages(chatRoom, from), put, isEnough);
        const done = Effect.sync(() => late.clear());
        return towardsNewest(Effect.andThen(missed, Effect.andThen(done, whenDone)));
      }),
  };
};
