import { compareIds } from '../../core/Id';
import { Logger } from '../../core/Logger';
import { makeLatestOnly } from '../../core/latestOnly';
import type { RequestFailure } from '../../core/RequestFailure';
import { readTails } from '../../core/readTails';
import { untilAnswered } from '../../core/untilAnswered';
import { Effect } from '../../effect';
import type { ClientRoomMessage, ClientRoomMessageId } from '../../messages/messaging/ClientRoomMessage';
import type { RoomId } from '../../messages/messaging/RoomId';
import * as RoomIdSyntax from '../../messages/messaging/RoomIdSyntax';
import type { ClientMessageContent } from '../../messages/shared/ClientMessageContent';
import { nextId } from '../../services/LoggedUser';
import type { NavigationState } from '../../services/navigation/Route';
import type { Outbox } from '../../services/outbox/sendWaiting';
import * as WrittenSyntax from '../../services/outbox/WrittenSyntax';
import * as MainScreenStateSyntax from '../MainScreenStateSyntax';
import { inFront } from '../repeatInFront';
import type { SessionContext } from '../SessionContext';
import type { ChatState } from './ChatState';
import * as ChatStateSyntax from './ChatStateSyntax';
import type { MessagingState } from './MessagingState';
import * as MessagingStateSyntax from './MessagingStateSyntax';

const isOpen = (routes: NavigationState, id: RoomIdSyntax.ChatId) =>
  routes.some(
    (route) =>
      (route.__tpe === 'UserSingle' && route.userId === id) || (route.__tpe === 'GroupSingle' && route.roomId === id),
  );

/** The chats between colleagues: loads messages, sends the user's own, and reports what the user has read. */
export const makeChats = ({ runtime, userId, state, run }: SessionContext) => {
  const { messaging: routing } = runtime.routing;
  const latest = makeLatestOnly<RoomIdSyntax.ChatId>();
  const latestLoad = makeLatestOnly<string>();
  /** Chats whose last typing request is still running. Further key presses there send nothing, to save bandwidth. */
  const typingIn = new Set<RoomIdSyntax.ChatId>();

  const messages = state.part('messaging');
  const changeAt = (id: RoomIdSyntax.ChatId, by: (chat: ChatState) => ChatState) =>
    messages.update((messaging) => MessagingStateSyntax.changeChat(messaging, id, by));
  const changeChat = (room: RoomId, by: (chat: ChatState) => ChatState) =>
    changeAt(RoomIdSyntax.chatId(room, userId), by);
  const roomOf = (id: RoomIdSyntax.ChatId) => messages.now().chats.get(id)!.room;

  const newId = nextId(runtime.loggedUser);

  const pages = readTails<RoomIdSyntax.ChatId, ClientRoomMessage, ChatState>({
    run,
    failed: 'Unable to fetch chat history',
    order: ChatStateSyntax.messageOrder,
    tailOf: (id) => messages.now().chats.get(id)!,
    change: changeAt,
    ask: (id, before) => routing.history(roomOf(id), before?.id, ChatStateSyntax.messageOrder.pageSize),
    found: (chat, asked, news) => {
      const own = news.filter(({ from }) => from === userId);
      return WrittenSyntax.recognise(chat, asked, own);
    },
  });

  const outbox: Outbox<RoomIdSyntax.ChatId, ChatState> = {
    source: messages.source,
    all: () => messages.now().chats,
    change: changeAt,
    send: (chat, { id, content }) =>
      content.__tpe === 'ClientTextContent'
        ? routing.sendText(roomOf(chat), id as ClientRoomMessageId, content.content)
        : Effect.tapError(routing.sendFile(roomOf(chat), id as ClientRoomMessageId, content), ({ message }) =>
            Effect.sync(() => Logger.info('Failed to store fileMessage', message)),
          ),
    look: pages.look,
  };

  /**
   * Retries a request until the service responds, and stores the result. Loading the chat again cancels the request.
   */
  const ask = <A>(
    room: RoomId,
    request: Effect.Effect<A, RequestFailure>,
    store: (messaging: MessagingState, answer: A) => MessagingState,
    failed: string,
  ) => {
    const stored = Effect.flatMap(request, (answer) => messages.update((messaging) => store(messaging, answer)));
    return latestLoad(`${failed} ${RoomIdSyntax.chatId(room, userId)}`, untilAnswered(stored, failed));
  };
  const loadRoomReads = (room: RoomId) =>
    RoomIdSyntax.isPrivate(room)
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
    RoomIdSyntax.isPrivate(room)
      ? Effect.void
      : ask(
          room,
          routing.members(room.room),
          (messaging, [members]) => MessagingStateSyntax.storeRoomMembers(messaging, room.room, members),
          'Unable to retrieve group chat room members',
        );
  const load = (room: RoomId) =>
    Effect.forEach(
      [pages.catchUp(RoomIdSyntax.chatId(room, userId)), loadRoomReads(room), loadRoomMembers(room)],
      (work) => run(work, 'Failed to load a chat'),
    );

  return {
    outbox,
    /** Adds a chat to the state, and loads its messages, read marks and members in the background. */
    open: (room: RoomId) =>
      Effect.andThen(
        messages.update((messaging) => MessagingStateSyntax.openChat(messaging, room, userId)),
        load(room),
      ),
    /** Reloads the chats on screen after a reconnect, since push messages may have been missed. */
    reload: Effect.suspend(() => {
      const { messaging, navigationState } = state.now();
      return Effect.forEach(messaging.chats, ([id, { room }]) =>
        isOpen(navigationState, id) ? load(room) : Effect.void,
      );
    }),
    loadOlder: (room: RoomId) => pages.loadOlder(RoomIdSyntax.chatId(room, userId)),

    /** Sends something other than the draft, such as a file. It appears in the chat immediately. */
    write: (room: RoomId, content: ClientMessageContent) =>
      Effect.flatMap(newId, (id) => changeChat(room, (chat) => WrittenSyntax.add(chat, { id, content }))),
    /** Sends the text of the input. It appears in the chat immediately. */
    send: (room: RoomId, text: string) =>
      Effect.flatMap(newId, (id) =>
        changeChat(room, (chat) =>
          WrittenSyntax.send(chat, text, (rest) => ({ id, content: WrittenSyntax.messageOf(rest.trim()) })),
        ),
      ),
    change: changeChat,
    /**
     * Tells the others in the chat that the user is typing. Does nothing while offline: only connected users are shown.
     */
    typing: (room: RoomId) =>
      Effect.suspend(() => {
        const id = RoomIdSyntax.chatId(room, userId);
        if (!MainScreenStateSyntax.isConnected(state.now()) || typingIn.has(id)) return Effect.void;
        typingIn.add(id);
        return Effect.ensuring(
          Effect.ignore(routing.typing(room)),
          Effect.sync(() => typingIn.delete(id)),
        );
      }),
    /** Marks a chat as read up to a message once the app is in the foreground. A later call replaces a waiting one. */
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
      return run(latest(RoomIdSyntax.chatId(room, userId), work), 'Failed to mark a chat as read');
    },
  };
};
export type Chats = ReturnType<typeof makeChats>;
