import type { Member } from '../../core/Codec';
import {
  change,
  changeEntry,
  changeField,
  filterEntries,
  mapValues,
  withEntry,
  withMember,
  withoutKey,
} from '../../core/change';
import { compareIds } from '../../core/Id';
import * as RecentList from '../../core/RecentList';
import type { ClientMessageUpdate } from '../../messages/messaging/ClientMessageUpdate';
import type { ClientRoomMessage, ClientRoomMessageId } from '../../messages/messaging/ClientRoomMessage';
import type { RoomId } from '../../messages/messaging/RoomId';
import * as RoomIdSyntax from '../../messages/messaging/RoomIdSyntax';
import type { RoomInfo } from '../../messages/messaging/RoomInfo';
import type { RoomGroupId, UserId } from '../../messages/shared/Ids';
import type { Route } from '../../services/navigation/Route';
import type { ChatState } from './ChatState';
import * as ChatStateSyntax from './ChatStateSyntax';
import type { MessagePublished, MessagingState, TypingMarks } from './MessagingState';
import type { RoomNotification } from './Notification';

type Pushed<K extends ClientMessageUpdate['__tpe']> = Member<typeof ClientMessageUpdate, K>;

const makeNotification = (room: RoomId, unread: RoomNotification['unread'], count: number): RoomNotification => {
  const message = unread.at(RoomIdSyntax.isPrivate(room) ? -1 : 0)!;
  return { __tpe: 'RoomNotification', room, message, unread, count };
};
const addUnreadMessage = (before: RoomNotification | undefined, message: ClientRoomMessage) =>
  makeNotification(message.roomId, [...(before?.unread ?? []), message], (before?.count ?? 0) + 1);

/** Changes a chat. Does nothing if the chat was never opened. */
export const changeChat = (
  state: MessagingState,
  id: RoomIdSyntax.ChatId,
  by: (chat: ChatState) => ChatState,
): MessagingState => changeField(state, 'chats', (chats) => changeEntry(chats, id, by));

export const openChat = (state: MessagingState, room: RoomId, me: UserId): MessagingState => {
  const id = RoomIdSyntax.toChatId(room, me);
  return changeField(state, 'chats', (chats) => withEntry(chats, id, ChatStateSyntax.open(chats.get(id), room)));
};

/** Marks messages as missed in all chats, because the server pushes no messages while the app is disconnected. */
export const markMessagesMissed = (state: MessagingState): MessagingState =>
  changeField(state, 'chats', (chats) => mapValues(chats, RecentList.markMissed));

export const addPublishedMessage = (state: MessagingState, published: MessagePublished, me: UserId): MessagingState => {
  const { msg } = published;
  const { roomId } = msg;
  const withMessage = changeChat(state, RoomIdSyntax.toChatId(roomId, me), (chat) =>
    ChatStateSyntax.addPushedMessage(chat, published),
  );
  const next = changeTyping(withMessage, roomId, (marks) =>
    marks.has(msg.from) ? withEntry(marks, msg.from, 'Sent') : marks,
  );
  if (roomId.__tpe === 'UserPrivateRoom') {
    const { from } = roomId;
    if (from === me) return next;
    return changeField(next, 'privateUnread', (unread) =>
      withEntry(unread, from, addUnreadMessage(unread.get(from), msg)),
    );
  }
  const { room } = roomId;
  const info = state.rooms.get(room);
  const before = state.roomNotifications.get(room);
  return change(next, {
    rooms: info ? withEntry(state.rooms, room, { ...info, unread: [msg, 0] }) : state.rooms,
    roomNotifications:
      msg.from === me || before?.__tpe === 'RoomInvitation'
        ? state.roomNotifications
        : withEntry(state.roomNotifications, room, addUnreadMessage(before, msg)),
  });
};

/**
 * Replaces all rooms and unread messages with the server's snapshot. Removes all invitations too, because the server
 * pushes the current ones again after the snapshot.
 */
export const applySnapshot = (
  state: MessagingState,
  { rooms, privateUnread }: Pushed<'MessagingStateUpdate'>,
  me: UserId,
): MessagingState =>
  change(state, {
    rooms,
    privateUnread: new Map(
      [...privateUnread].map(([from, [message, count]]) => [
        from,
        makeNotification({ __tpe: 'UserPrivateRoom', from: me, to: from }, [message], count),
      ]),
    ),
    roomNotifications: new Map(
      [...rooms].flatMap(([room, { unread }]) =>
        unread ? [[room, makeNotification({ __tpe: 'SubscribedRoom', room }, [unread[0]], unread[1])] as const] : [],
      ),
    ),
  });

/** Returns a predicate that matches the chat screens of rooms that the user no longer belongs to. */
export const isChatOfLeftRoom =
  ({ rooms }: MessagingState) =>
  (route: Route): boolean =>
    route.__tpe === 'GroupSingle' && !rooms.has(route.roomId);

/** Moves a read mark forward, but never back, because a slow response may be older than the last push message. */
const advanceReadMark = <K>(marks: ReadonlyMap<K, ClientRoomMessageId>, by: K, messageId: ClientRoomMessageId) => {
  const before = marks.get(by);
  return before && compareIds(before, messageId) > 0 ? marks : withEntry(marks, by, messageId);
};

/** Removes the messages up to `messageId` from a chat's unread messages. */
export const markMessagesSeen = (
  state: MessagingState,
  room: RoomId,
  messageId: ClientRoomMessageId,
): MessagingState => {
  const dropSeenMessages = (before: RoomNotification) => {
    const unread = before.unread.filter(({ id }) => compareIds(id, messageId) > 0);
    if (unread.length === before.unread.length) return before;
    return unread.length > 0 ? makeNotification(before.room, unread, unread.length) : undefined;
  };
  return RoomIdSyntax.isPrivate(room)
    ? changeField(state, 'privateUnread', (all) => changeEntry(all, room.to, dropSeenMessages))
    : changeField(state, 'roomNotifications', (all) =>
        changeEntry(all, room.room, (before) =>
          before.__tpe === 'RoomInvitation' ? before : dropSeenMessages(before),
        ),
      );
};

export const applyPrivateRead = (
  state: MessagingState,
  { from, by, lastMessageId }: Pushed<'PrivateMessageRead'>,
): MessagingState =>
  changeField(
    markMessagesSeen(state, { __tpe: 'UserPrivateRoom', from: by, to: from }, lastMessageId),
    'privateReads',
    (reads) => advanceReadMark(reads, by, lastMessageId),
  );

export const applyRoomRead = (
  state: MessagingState,
  { room, by, lastMessageId }: Pushed<'RoomMessageRead'>,
  me: UserId,
): MessagingState =>
  changeField(
    by === me ? markMessagesSeen(state, { __tpe: 'SubscribedRoom', room }, lastMessageId) : state,
    'roomReads',
    (reads) => withEntry(reads, room, advanceReadMark(reads.get(room) ?? new Map(), by, lastMessageId)),
  );

const notificationsWithoutInvitation = (
  state: MessagingState,
  room: RoomGroupId,
): MessagingState['roomNotifications'] =>
  filterEntries(state.roomNotifications, (before) => before.__tpe !== 'RoomInvitation' || before.room !== room);

export const changeMembership = (
  state: MessagingState,
  { room, userId, subscribed }: Pushed<'UserSubscriptionChanged'>,
  me: UserId,
): MessagingState => {
  const members = withMember(state.roomMembers.get(room) ?? new Set<UserId>(), userId, subscribed);
  const next = change(state, { roomMembers: withEntry(state.roomMembers, room, members) });
  if (userId !== me) return next;
  return change(next, {
    rooms: subscribed ? state.rooms : withoutKey(state.rooms, room),
    roomNotifications: subscribed
      ? notificationsWithoutInvitation(state, room)
      : withoutKey(state.roomNotifications, room),
  });
};

export const addInvitation = (
  state: MessagingState,
  { room, invitedBy, label }: Pushed<'UserInvited'>,
): MessagingState =>
  changeField(state, 'roomNotifications', (before) =>
    withEntry(before, room, { __tpe: 'RoomInvitation', room, invitedBy, label }),
  );

const newRoom = (room: RoomGroupId, label: string): RoomInfo => ({ room, label, moderator: false, owner: false });

export const updateRoom = (
  state: MessagingState,
  { room, label, owner }: Pushed<'RoomUpdated'>,
  me: UserId,
): MessagingState => {
  const info = state.rooms.get(room) ?? newRoom(room, label);
  const updated = { ...info, label, owner: owner ? owner === me : info.owner };
  return changeField(state, 'rooms', (rooms) => withEntry(rooms, room, updated));
};

/** Removes an invitation that the user has accepted or declined. Adds the room if they have accepted. */
export const applyInvitationAnswer = (
  state: MessagingState,
  answer: { readonly roomId: RoomGroupId; readonly roomName: string; readonly accepted: boolean },
): MessagingState =>
  change(state, {
    roomNotifications: notificationsWithoutInvitation(state, answer.roomId),
    rooms: answer.accepted
      ? withEntry(state.rooms, answer.roomId, newRoom(answer.roomId, answer.roomName))
      : state.rooms,
  });

// Typing

type Typist = Omit<Pushed<'UserTyping'>, '__tpe'>;

const typingMarksOf = (state: MessagingState, room: RoomId): TypingMarks =>
  (room.__tpe === 'UserPrivateRoom' ? state.privateTyping : state.roomTyping.get(room.room)) ?? new Map();

const changeTyping = (state: MessagingState, room: RoomId, by: (marks: TypingMarks) => TypingMarks): MessagingState => {
  const marks = by(typingMarksOf(state, room));
  return change(
    state,
    room.__tpe === 'UserPrivateRoom'
      ? { privateTyping: marks }
      : { roomTyping: withEntry(state.roomTyping, room.room, marks) },
  );
};

export const findTypingUsers = (state: MessagingState, room: RoomId): ReadonlySet<UserId> =>
  new Set([...typingMarksOf(state, room)].flatMap(([userId, mark]) => (mark === 'Sent' ? [] : userId)));

/** Whether the user has a typing mark. If so, a timer that removes the mark is already running. */
export const hasTypingMark = (state: MessagingState, { roomId, userId }: Typist): boolean =>
  typingMarksOf(state, roomId).has(userId);

export const markTyping = (state: MessagingState, { roomId, userId }: Typist): MessagingState =>
  changeTyping(state, roomId, (marks) => withEntry(marks, userId, marks.has(userId) ? 'WentOn' : 'Began'));

/** Removes a user's typing mark unless they have typed again since the last check. */
export const expireTyping = (state: MessagingState, { roomId, userId }: Typist): MessagingState =>
  changeTyping(state, roomId, (marks) =>
    withEntry(marks, userId, marks.get(userId) === 'WentOn' ? 'Began' : undefined),
  );

// Data that is loaded when a chat opens

type Reads = readonly (readonly [UserId, ClientRoomMessageId])[];

/** Stores the read marks of a private chat. Does nothing unless both users have a read mark. */
export const storePrivateReads = (state: MessagingState, partner: UserId, reads: Reads, me: UserId): MessagingState => {
  const marks = new Map(reads);
  const [theirs, own] = [marks.get(partner), marks.get(me)];
  if (!theirs || !own) return state;
  return change(state, {
    privateReads: advanceReadMark(state.privateReads, partner, theirs),
    ownPrivateReads: advanceReadMark(state.ownPrivateReads, partner, own),
  });
};

export const storeRoomReads = (state: MessagingState, room: RoomGroupId, reads: Reads, me: UserId): MessagingState => {
  const before = filterEntries(state.roomReads.get(room) ?? new Map(), (_, by) =>
    reads.some(([reader]) => reader === by),
  );
  const marks = reads.reduce((all, [by, messageId]) => advanceReadMark(all, by, messageId), before);
  const own = marks.get(me);
  return change(state, {
    roomReads: withEntry(state.roomReads, room, withoutKey(marks, me)),
    ownRoomReads: own ? advanceReadMark(state.ownRoomReads, room, own) : state.ownRoomReads,
  });
};

export const storeRoomMembers = (
  state: MessagingState,
  room: RoomGroupId,
  members: readonly (readonly [UserId, boolean])[],
): MessagingState =>
  changeField(state, 'roomMembers', (before) => withEntry(before, room, new Set(members.map(([userId]) => userId))));

/** The last message that the signed-in user has read in a chat. */
export const findOwnReadMark = ({ ownPrivateReads, ownRoomReads }: MessagingState, room: RoomId) =>
  RoomIdSyntax.isPrivate(room) ? ownPrivateReads.get(room.to) : ownRoomReads.get(room.room);
export const advanceOwnReadMark = (
  state: MessagingState,
  room: RoomId,
  messageId: ClientRoomMessageId,
): MessagingState =>
  RoomIdSyntax.isPrivate(room)
    ? changeField(state, 'ownPrivateReads', (reads) => advanceReadMark(reads, room.to, messageId))
    : changeField(state, 'ownRoomReads', (reads) => advanceReadMark(reads, room.room, messageId));
