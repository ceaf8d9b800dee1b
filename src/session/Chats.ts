import { changeIn } from '../core/change';
import { compareIds } from '../core/Id';
import { Logger } from '../core/Logger';
import type { RequestFailure } from '../core/RequestFailure';
import { untilAnswered } from '../core/untilAnswered';
import { Effect, Result, Semaphore } from '../effect';
import type { ClientRoomMessageId } from '../messages/messaging/ClientRoomMessage';
import type { RoomId } from '../messages/messaging/RoomId';
import { type ChatId, chatId, isPrivate } from '../messages/messaging/RoomIdSyntax';
import type { ClientMessageContent } from '../messages/shared/ClientMessageContent';
import { getIdNow } from '../platform/IdSource';
import { makeLatestOnly } from '../services/latestOnly';
import type { NavigationState } from '../services/navigation/Route';
import type { ChatState, PendingMessage } from './ChatState';
import * as ChatStateSyntax from './ChatStateSyntax';
import type { MessagingState } from './MessagingState';
import * as MessagingStateSyntax from './MessagingStateSyntax';
import { inFront } from './repeatInFront';
import type { SessionContext } from './SessionContext';

const pause = '5 seconds';

const isShown = (routes: NavigationState, id: ChatId) =>
  routes.some(
    (route) =>
      (route.__tpe === 'UserSingle' && route.userId === id) || (route.__tpe === 'GroupSingle' && route.roomId === id),
  );

/** The chats between colleagues: brings their messages, and sends what is written there until the service has it. */
export const makeChats = ({ runtime, userId, state, run }: SessionContext) => {
  const { messaging: routing } = runtime.routing;
  const latest = makeLatestOnly<ChatId>();
  const working = new Map<ChatId, Semaphore.Semaphore>();
  const retrying = new Set<ChatId>();

  const update = (by: (messaging: MessagingState) => MessagingState) =>
    state.update((held) => changeIn(held, 'messaging', by));
  const changeChat = (room: RoomId, by: (chat: ChatState) => ChatState) =>
    update((messaging) => MessagingStateSyntax.changeChat(messaging, chatId(room, userId), by));
  const chatIn = (room: RoomId) => Effect.map(state.get, ({ messaging }) => messaging.chats.get(chatId(room, userId))!);

  const send = (room: RoomId, { id, content }: PendingMessage) =>
    content.__tpe === 'ClientTextContent'
      ? routing.sendText(room, id, content.content)
      : routing.sendFile(room, id, content);

  /** One after the other, so that they arrive in their order. Fails as soon as there is no answer. */
  const deliver = (room: RoomId) =>
    Effect.gen(function* () {
      for (;;) {
        const copy = ChatStateSyntax.nextToSend(yield* chatIn(room));
        if (!copy) return;
        const answer = yield* Effect.result(send(room, copy));
        const refusal = Result.isFailure(answer) ? answer.failure : undefined;
        if (refusal?.reason === 'Unanswered') return yield* Effect.fail(refusal);
        yield* changeChat(room, (chat) => ChatStateSyntax.answered(chat, copy.id, refusal));
      }
    });

  const readNewest = (room: RoomId) =>
    Effect.gen(function* () {
      const asked = yield* chatIn(room);
      if (!asked.missed) return;
      const answer = yield* Effect.result(routing.history(room, undefined, ChatStateSyntax.pageSize));
      yield* changeChat(room, (chat) =>
        Result.isSuccess(answer)
          ? ChatStateSyntax.newestPage(chat, asked, answer.success)
          : ChatStateSyntax.newestFailed(chat, answer.failure),
      );
      if (Result.isFailure(answer)) {
        Logger.warn('Unable to fetch chat history', answer.failure.message);
        return yield* Effect.fail(answer.failure);
      }
    });

  /** Does what is left to do for a chat. While the service is silent, it tries again. */
  const catchUp = (room: RoomId): Effect.Effect<void> =>
    Effect.suspend(() => {
      const id = chatId(room, userId);
      const lock = working.get(id) ?? Semaphore.makeUnsafe(1);
      working.set(id, lock);
      const work = Effect.gen(function* () {
        const delivered = yield* Effect.result(deliver(room));
        yield* readNewest(room);
        if (Result.isFailure(delivered)) yield* Effect.fail(delivered.failure);
      });
      const retry = Effect.andThen(
        Effect.sleep(pause),
        Effect.suspend(() => {
          retrying.delete(id);
          return catchUp(room);
        }),
      );
      return Effect.catch(lock.withPermit(work), ({ reason }: RequestFailure) => {
        if (retrying.has(id) || (reason !== 'Unanswered' && reason !== 'Broken')) return Effect.void;
        retrying.add(id);
        return retry;
      });
    });

  const ask = <A>(
    request: Effect.Effect<A, RequestFailure>,
    store: (messaging: MessagingState, answer: A) => MessagingState,
    failed: string,
  ) =>
    Effect.matchEffect(request, {
      onSuccess: (answer) => update((messaging) => store(messaging, answer)),
      onFailure: ({ message }) => Effect.sync(() => Logger.warn(failed, message)),
    });
  const loadRoomReads = (room: RoomId) =>
    isPrivate(room)
      ? ask(
          routing.reads(room),
          (messaging, reads) => MessagingStateSyntax.storePrivateReads(messaging, room.to, reads, userId),
          'Unable to retrieve private chat room reads',
        )
      : ask(
          routing.reads(room),
          (messaging, reads) => MessagingStateSyntax.storeRoomReads(messaging, room.room, reads, userId),
          'Unable to retrieve subscribed room reads',
        );
  const loadRoomMembers = (room: RoomId) =>
    isPrivate(room)
      ? Effect.void
      : ask(
          routing.members(room.room),
          (messaging, [members]) => MessagingStateSyntax.storeRoomMembers(messaging, room.room, members),
          'Unable to retrieve group chat room members',
        );
  const load = (room: RoomId) =>
    Effect.forEach([catchUp(room), loadRoomReads(room), loadRoomMembers(room)], (work) =>
      run(work, 'Failed to load a chat'),
    );

  return {
    /** Lets the state hold a chat. Its messages, read marks and members come while it is shown. */
    open: (room: RoomId) =>
      Effect.andThen(
        update((messaging) => MessagingStateSyntax.openChat(messaging, room, userId)),
        load(room),
      ),
    /** For a new connection, to which nothing was pushed before. */
    reload: Effect.flatMap(state.get, ({ messaging, navigationState }) =>
      Effect.forEach(messaging.chats, ([id, { room, pending }]) => {
        if (isShown(navigationState, id)) return load(room);
        return pending.length > 0 ? run(catchUp(room), 'Failed to send what was written') : Effect.void;
      }),
    ),
    /** What comes before the first message; also tries again to get any at all. */
    loadOlder: (room: RoomId) =>
      Effect.gen(function* () {
        const asked = yield* chatIn(room);
        yield* changeChat(room, ChatStateSyntax.loadPage);
        const [first] = asked.messages;
        if (!first || ChatStateSyntax.isFresh(asked)) return yield* catchUp(room);
        const answer = yield* Effect.result(routing.history(room, first.id, ChatStateSyntax.pageSize));
        if (Result.isFailure(answer)) Logger.warn('Unable to fetch chat history', answer.failure.message);
        yield* changeChat(room, (chat) =>
          Result.isSuccess(answer)
            ? ChatStateSyntax.olderPage(chat, asked, answer.success)
            : ChatStateSyntax.olderFailed(chat, asked, answer.failure),
        );
      }),

    /** It stands in the chat at once. A text ends the draft it was typed as. */
    write: (room: RoomId, content: ClientMessageContent, typed?: string) =>
      Effect.gen(function* () {
        const id = (yield* getIdNow) as ClientRoomMessageId;
        yield* changeChat(room, (chat) => ChatStateSyntax.written(chat, { id, content }, typed));
        yield* run(catchUp(room), 'Failed to send a message');
      }),
    sendAgain: (room: RoomId, id: ClientRoomMessageId) =>
      Effect.andThen(
        changeChat(room, (chat) => ChatStateSyntax.sendAgain(chat, id)),
        catchUp(room),
      ),
    change: changeChat,
    /** Only those who are connected are seen typing. */
    typing: (room: RoomId) =>
      Effect.flatMap(state.get, ({ connectionId }) =>
        connectionId ? Effect.ignore(routing.typing(room)) : Effect.void,
      ),
    /** The user has this message on the screen, once the app is in front. */
    markRead: (room: RoomId, messageId: ClientRoomMessageId) =>
      Effect.gen(function* () {
        yield* inFront;
        const read = MessagingStateSyntax.ownRead((yield* state.get).messaging, room);
        if (read && compareIds(read, messageId) >= 0) return;
        const mark = Effect.andThen(
          routing.markRead(room, messageId),
          update((messaging) => MessagingStateSyntax.readByMe(messaging, room, messageId)),
        );
        yield* latest(chatId(room, userId), untilAnswered(mark, 'Unable to mark a chat as read'));
      }),
  };
};
export type Chats = ReturnType<typeof makeChats>;
