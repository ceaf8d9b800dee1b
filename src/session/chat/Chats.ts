import { compareIds } from '../../core/Id';
import { Logger } from '../../core/Logger';
import type { RequestFailure } from '../../core/RequestFailure';
import { makeRecentListLoader } from '../../core/recentListLoader';
import { retryUntilSettled } from '../../core/retryUntilSettled';
import { makeTakeLatest } from '../../core/takeLatest';
import { Effect } from '../../effect';
import type { ClientRoomMessage, ClientRoomMessageId } from '../../messages/messaging/ClientRoomMessage';
import type { RoomId } from '../../messages/messaging/RoomId';
import * as RoomIdSyntax from '../../messages/messaging/RoomIdSyntax';
import type { ClientMessageContent } from '../../messages/shared/ClientMessageContent';
import { untilForeground } from '../../platform/foreground';
import { nextId } from '../../services/LoggedUser';
import type { NavigationState } from '../../services/navigation/Route';
import type { Outbox } from '../../services/outbox/sendPendingMessages';
import * as UnsentMessagesSyntax from '../../services/outbox/UnsentMessagesSyntax';
import * as MainScreenStateSyntax from '../MainScreenStateSyntax';
import type { SessionContext } from '../SessionContext';
import type { ChatState } from './ChatState';
import * as ChatStateSyntax from './ChatStateSyntax';
import type { MessagingState } from './MessagingState';
import * as MessagingStateSyntax from './MessagingStateSyntax';

const isChatOnStack = (routes: NavigationState, id: RoomIdSyntax.ChatId) =>
  routes.some(
    (route) =>
      (route.__tpe === 'UserSingle' && route.userId === id) || (route.__tpe === 'GroupSingle' && route.roomId === id),
  );

/** The chats between colleagues: loads messages, sends the user's own, and reports what the user has read. */
export const makeChats = ({ runtime, userId, state, run }: SessionContext) => {
  const { messaging: routing } = runtime.routing;
  const latest = makeTakeLatest<RoomIdSyntax.ChatId>();
  const latestLoad = makeTakeLatest<string>();
  /** Chats for which a typing report is being sent. To save bandwidth, a chat gets no second report in the meantime. */
  const chatsReportingTyping = new Set<RoomIdSyntax.ChatId>();

  const messagingState = state.part('messaging');
  const changeChatById = (id: RoomIdSyntax.ChatId, by: (chat: ChatState) => ChatState) =>
    messagingState.update((messaging) => MessagingStateSyntax.changeChat(messaging, id, by));
  const changeChat = (room: RoomId, by: (chat: ChatState) => ChatState) =>
    changeChatById(RoomIdSyntax.toChatId(room, userId), by);
  const findRoom = (id: RoomIdSyntax.ChatId) => messagingState.now().chats.get(id)!.room;

  const newId = nextId(runtime.loggedUser);

  const pages = makeRecentListLoader<RoomIdSyntax.ChatId, ClientRoomMessage, ChatState>({
    run,
    failureMessage: 'Unable to fetch chat history',
    order: ChatStateSyntax.messageOrder,
    getList: (id) => messagingState.now().chats.get(id)!,
    change: changeChatById,
    requestPage: (id, before) => routing.history(findRoom(id), before?.id, ChatStateSyntax.messageOrder.pageSize),
    applyNewItems: (chat, chatAtRequest, news) => {
      const own = news.filter(({ from }) => from === userId);
      return UnsentMessagesSyntax.matchLoadedMessages(chat, chatAtRequest, own);
    },
  });

  const outbox: Outbox<RoomIdSyntax.ChatId, ChatState> = {
    source: messagingState.source,
    getAll: () => messagingState.now().chats,
    change: changeChatById,
    send: (chat, { id, content }) =>
      content.__tpe === 'ClientTextContent'
        ? routing.sendText(findRoom(chat), id as ClientRoomMessageId, content.content)
        : Effect.tapError(routing.sendFile(findRoom(chat), id as ClientRoomMessageId, content), ({ message }) =>
            Effect.sync(() => Logger.info('Failed to store fileMessage', message)),
          ),
    confirmSentMessages: pages.refreshNewest,
  };

  /**
   * Retries a request until it succeeds or is refused, and stores the result. A newer request for the same data of the
   * same chat cancels the earlier one.
   */
  const loadWithRetry = <A>(
    room: RoomId,
    request: Effect.Effect<A, RequestFailure>,
    store: (messaging: MessagingState, answer: A) => MessagingState,
    failed: string,
  ) => {
    const stored = Effect.flatMap(request, (answer) => messagingState.update((messaging) => store(messaging, answer)));
    return latestLoad(`${failed} ${RoomIdSyntax.toChatId(room, userId)}`, retryUntilSettled(stored, failed));
  };
  const loadRoomReads = (room: RoomId) =>
    RoomIdSyntax.isPrivate(room)
      ? loadWithRetry(
          room,
          routing.reads(room),
          (messaging, reads) => MessagingStateSyntax.storePrivateReads(messaging, room.to, reads, userId),
          'Unable to retrieve private chat room reads',
        )
      : loadWithRetry(
          room,
          routing.reads(room),
          (messaging, reads) => MessagingStateSyntax.storeRoomReads(messaging, room.room, reads, userId),
          'Unable to retrieve subscribed room reads',
        );
  const loadRoomMembers = (room: RoomId) =>
    RoomIdSyntax.isPrivate(room)
      ? Effect.void
      : loadWithRetry(
          room,
          routing.members(room.room),
          (messaging, [members]) => MessagingStateSyntax.storeRoomMembers(messaging, room.room, members),
          'Unable to retrieve group chat room members',
        );
  const load = (room: RoomId) =>
    Effect.forEach(
      [pages.catchUp(RoomIdSyntax.toChatId(room, userId)), loadRoomReads(room), loadRoomMembers(room)],
      (work) => run(work, 'Failed to load a chat'),
    );

  return {
    outbox,
    /** Adds a chat to the state, and loads its messages, read marks and members in the background. */
    open: (room: RoomId) =>
      Effect.andThen(
        messagingState.update((messaging) => MessagingStateSyntax.openChat(messaging, room, userId)),
        load(room),
      ),
    /** After a reconnect, reloads the chats whose screens are open, since push messages may have been missed. */
    reload: Effect.suspend(() => {
      const { messaging, navigationState } = state.now();
      return Effect.forEach(messaging.chats, ([id, { room }]) =>
        isChatOnStack(navigationState, id) ? load(room) : Effect.void,
      );
    }),
    loadOlder: (room: RoomId) => pages.loadOlder(RoomIdSyntax.toChatId(room, userId)),

    /** Sends something other than the draft, such as a file. It appears in the chat immediately. */
    sendContent: (room: RoomId, content: ClientMessageContent) =>
      Effect.flatMap(newId, (id) =>
        changeChat(room, (chat) => UnsentMessagesSyntax.queueMessages(chat, { id, content })),
      ),
    /** Sends the text that the user has typed. It appears in the chat immediately. */
    sendDraft: (room: RoomId, text: string) =>
      Effect.flatMap(newId, (id) =>
        changeChat(room, (chat) =>
          UnsentMessagesSyntax.queueText(chat, text, (rest) => ({
            id,
            content: UnsentMessagesSyntax.toTextContent(rest.trim()),
          })),
        ),
      ),
    change: changeChat,
    /** Tells the others in the chat that the user is typing. Does nothing while the app is disconnected. */
    reportTyping: (room: RoomId) =>
      Effect.suspend(() => {
        const id = RoomIdSyntax.toChatId(room, userId);
        if (!MainScreenStateSyntax.isConnected(state.now()) || chatsReportingTyping.has(id)) return Effect.void;
        chatsReportingTyping.add(id);
        return Effect.ensuring(
          Effect.ignore(routing.typing(room)),
          Effect.sync(() => chatsReportingTyping.delete(id)),
        );
      }),
    /**
     * Marks a chat as read up to a message. If the app is in the background, waits until it returns to the foreground.
     * The next call for the same chat cancels the previous one.
     */
    markRead: (room: RoomId, messageId: ClientRoomMessageId) => {
      const mark = Effect.andThen(
        routing.markRead(room, messageId),
        messagingState.update((messaging) => MessagingStateSyntax.advanceOwnReadMark(messaging, room, messageId)),
      );
      const work = Effect.gen(function* () {
        yield* untilForeground;
        yield* messagingState.update((messaging) => MessagingStateSyntax.markMessagesSeen(messaging, room, messageId));
        const read = MessagingStateSyntax.findOwnReadMark(state.now().messaging, room);
        if (read && compareIds(read, messageId) >= 0) return;
        yield* retryUntilSettled(mark, 'Unable to mark a chat as read');
      });
      return run(latest(RoomIdSyntax.toChatId(room, userId), work), 'Failed to mark a chat as read');
    },
  };
};
export type Chats = ReturnType<typeof makeChats>;
