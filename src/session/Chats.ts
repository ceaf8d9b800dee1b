import { compareIds } from '../core/Id';
import { Logger } from '../core/Logger';
import { makeLatestOnly } from '../core/latestOnly';
import { canLoad } from '../core/Pages';
import { isRefusal, type RequestFailure } from '../core/RequestFailure';
import { makeTurns } from '../core/turns';
import { isAnswered, untilAnswered } from '../core/untilAnswered';
import { Effect, Result } from '../effect';
import type { ClientRoomMessage, ClientRoomMessageId } from '../messages/messaging/ClientRoomMessage';
import type { RoomId } from '../messages/messaging/RoomId';
import { type ChatId, chatId, isPrivate } from '../messages/messaging/RoomIdSyntax';
import type { ClientMessageContent } from '../messages/shared/ClientMessageContent';
import { nextId } from '../services/LoggedUser';
import type { NavigationState } from '../services/navigation/Route';
import type { ChatState, PendingMessage } from './ChatState';
import * as ChatStateSyntax from './ChatStateSyntax';
import type { MessagingState } from './MessagingState';
import * as MessagingStateSyntax from './MessagingStateSyntax';
import { inFront } from './repeatInFront';
import type { SessionContext } from './SessionContext';

const isOpen = (routes: NavigationState, id: ChatId) =>
  routes.some(
    (route) =>
      (route.__tpe === 'UserSingle' && route.userId === id) || (route.__tpe === 'GroupSingle' && route.roomId === id),
  );

/** The chats between colleagues: brings their messages, and sends what is written there until the service has it. */
export const makeChats = ({ runtime, userId, state, run }: SessionContext) => {
  const { messaging: routing } = runtime.routing;
  const latest = makeLatestOnly<ChatId>();
  const latestLoad = makeLatestOnly<string>();
  /** One text after the other, so that they arrive in their order. */
  const inTurn = makeTurns<ChatId>();
  const latestCatchUp = makeLatestOnly<ChatId>();

  const messages = state.part('messaging');
  const changeChat = (room: RoomId, by: (chat: ChatState) => ChatState) =>
    messages.update((messaging) => MessagingStateSyntax.changeChat(messaging, chatId(room, userId), by));
  const chatIn = (room: RoomId) => state.now().messaging.chats.get(chatId(room, userId))!;

  const send = (room: RoomId, { id, content }: PendingMessage) =>
    content.__tpe === 'ClientTextContent'
      ? routing.sendText(room, id, content.content)
      : Effect.tapError(routing.sendFile(room, id, content), ({ message }) =>
          Effect.sync(() => Logger.info('Failed to store fileMessage', message)),
        );

  /** Sends what waits. Fails as soon as there is no answer. */
  const deliver = (room: RoomId) =>
    inTurn(
      chatId(room, userId),
      Effect.gen(function* () {
        const next = () => ChatStateSyntax.nextToSend(chatIn(room));
        for (let copy = next(); copy; copy = next()) {
          const { id } = copy;
          const answer = yield* Effect.result(send(room, copy));
          const refusal = Result.isFailure(answer) ? answer.failure : undefined;
          if (refusal) {
            if (!isAnswered(refusal)) return yield* Effect.fail(refusal);
            yield* lookAgain(room); // it may be that of a repeat: what counts is what stands there
          }
          yield* changeChat(room, (chat) => ChatStateSyntax.answered(chat, id, refusal));
        }
      }),
    );

  const readPage = (
    room: RoomId,
    before: ClientRoomMessageId | undefined,
    take: (chat: ChatState, page: readonly ClientRoomMessage[]) => ChatState,
    fail: (chat: ChatState, failure: RequestFailure) => ChatState,
  ) =>
    routing.history(room, before, ChatStateSyntax.pageSize).pipe(
      Effect.tapError((failure) => {
        Logger.warn('Unable to fetch chat history', failure.message);
        return changeChat(room, (chat) => fail(chat, failure));
      }),
      Effect.flatMap((page) => changeChat(room, (chat) => take(chat, page))),
    );
  const readNewest = (room: RoomId) =>
    Effect.flatMap(changeChat(room, ChatStateSyntax.missTaken), () => {
      const asked = chatIn(room);
      const take = (chat: ChatState, page: readonly ClientRoomMessage[]) =>
        ChatStateSyntax.newestPage(ChatStateSyntax.recognise(chat, page, userId), asked, page);
      return asked.missed ? readPage(room, undefined, take, ChatStateSyntax.newestFailed) : Effect.void;
    });

  const lookAgain = (room: RoomId) =>
    Effect.catch(Effect.andThen(changeChat(room, ChatStateSyntax.miss), readNewest(room)), (failure) =>
      isRefusal(failure) ? Effect.void : Effect.fail(failure),
    );

  /** Sends what waits before it reads what was missed, of which that may already be a part. */
  const catchUp = (room: RoomId) => {
    const once = Effect.flatMap(Effect.exit(deliver(room)), (delivered) => Effect.andThen(readNewest(room), delivered));
    return latestCatchUp(chatId(room, userId), untilAnswered(once, 'Unable to catch up with a chat'));
  };
  const sendSoon = (room: RoomId) =>
    run(
      Effect.catch(deliver(room), () => catchUp(room)),
      'Failed to send a message',
    );

  /** Until it is answered. When a chat is loaded again, only the later request counts. */
  const ask = <A>(
    room: RoomId,
    request: Effect.Effect<A, RequestFailure>,
    store: (messaging: MessagingState, answer: A) => MessagingState,
    failed: string,
  ) => {
    const stored = Effect.flatMap(request, (answer) => messages.update((messaging) => store(messaging, answer)));
    return latestLoad(`${failed} ${chatId(room, userId)}`, untilAnswered(stored, failed));
  };
  const loadRoomReads = (room: RoomId) =>
    isPrivate(room)
      ? ask(
          room,
          routing.reads(room),
          (messaging, reads) => MessagingStateSyntax.storePrivateReads(messaging, room.to, reads, userId),
          'Unable to retrieve private chat room reads',
        )
      : ask(
          room,
          routing.reads(room),
          (messaging, reads) => MessagingStateSyntax.storeRoomReads(messaging, room.room, reads, userId),
          'Unable to retrieve subscribed room reads',
        );
  const loadRoomMembers = (room: RoomId) =>
    isPrivate(room)
      ? Effect.void
      : ask(
          room,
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
        messages.update((messaging) => MessagingStateSyntax.openChat(messaging, room, userId)),
        load(room),
      ),
    /** For a new connection, to which nothing was pushed before. */
    reload: Effect.suspend(() => {
      const { messaging, navigationState } = state.now();
      return Effect.forEach(messaging.chats, ([id, { room }]) =>
        isOpen(navigationState, id) ? load(room) : sendSoon(room),
      );
    }),
    /** What comes before the first message; also tries again to get any at all. */
    loadOlder: (room: RoomId) =>
      Effect.gen(function* () {
        const asked = chatIn(room);
        if (!canLoad(asked.pages)) return;
        yield* changeChat(room, ChatStateSyntax.loadPage);
        if (ChatStateSyntax.isFresh(asked)) return yield* catchUp(room);
        const older = readPage(
          room,
          asked.messages[0]?.id,
          (chat, page) => ChatStateSyntax.olderPage(chat, asked, page),
          (chat, failure) => ChatStateSyntax.olderFailed(chat, asked, failure),
        );
        yield* Effect.ignore(older);
      }),

    /** It stands in the chat at once. A text ends the draft it was typed as. */
    write: (room: RoomId, content: ClientMessageContent, typed?: string) =>
      Effect.gen(function* () {
        const id = (yield* nextId(runtime.loggedUser)) as ClientRoomMessageId;
        yield* changeChat(room, (chat) => ChatStateSyntax.written(chat, { id, content }, typed));
        yield* sendSoon(room);
      }),
    sendAgain: (room: RoomId, id: ClientRoomMessageId) =>
      Effect.andThen(
        changeChat(room, (chat) => ChatStateSyntax.sendAgain(chat, id)),
        sendSoon(room),
      ),
    change: changeChat,
    /** Only those who are connected are seen typing. */
    typing: (room: RoomId) =>
      Effect.suspend(() => (state.now().connectionId ? Effect.ignore(routing.typing(room)) : Effect.void)),
    /** The user has this message on the screen, as soon as the app is in front. By then it may be a later one. */
    markRead: (room: RoomId, messageId: ClientRoomMessageId) => {
      const mark = Effect.andThen(
        routing.markRead(room, messageId),
        messages.update((messaging) => MessagingStateSyntax.readByMe(messaging, room, messageId)),
      );
      const work = Effect.gen(function* () {
        yield* inFront;
        yield* messages.update((messaging) => MessagingStateSyntax.seen(messaging, room, messageId));
        const read = MessagingStateSyntax.ownRead(state.now().messaging, room);
        if (read && compareIds(read, messageId) >= 0) return;
        yield* untilAnswered(mark, 'Unable to mark a chat as read');
      });
      return run(latest(chatId(room, userId), work), 'Failed to mark a chat as read');
    },
  };
};
export type Chats = ReturnType<typeof makeChats>;
