import { expect, test } from 'vitest';
import type { ClientRoomMessageId } from '../../messages/messaging/ClientRoomMessage';
import type { RoomId } from '../../messages/messaging/RoomId';
import type { RoomInfo } from '../../messages/messaging/RoomInfo';
import type { RoomGroupId, UserId } from '../../messages/shared/Ids';
import { initialMessagingState, type MessagePublished, type MessagingState } from './MessagingState';
import * as Syntax from './MessagingStateSyntax';

const [me, eva, jan] = ['me', 'eva', 'jan'] as UserId[] as [UserId, UserId, UserId];
const room = 'room' as RoomGroupId;
const inRoom: RoomId = { __tpe: 'SubscribedRoom', room };
const toMe = { __tpe: 'UserPrivateRoom', from: eva, to: me } as const;
const idOf = (n: string) => `0000000${n}-0000-1000-8000-000000000000` as ClientRoomMessageId;
const message = (n: string, roomId: RoomId, from: UserId) => ({ id: idOf(n), roomId, from }) as MessagePublished['msg'];
const publish = (id: string, roomId: RoomId, from: UserId) => (state: MessagingState) =>
  Syntax.addPublishedMessage(
    state,
    { __tpe: 'MessagePublished', msg: message(id, roomId, from), clientId: message(id, roomId, from).id },
    me,
  );
const read = (n: string, by: UserId) => (state: MessagingState) =>
  Syntax.applyRoomRead(state, { __tpe: 'RoomMessageRead', room, by, lastMessageId: idOf(n) }, me);
const readEva = (n: string) => (state: MessagingState) =>
  Syntax.applyPrivateRead(state, { __tpe: 'PrivateMessageRead', from: eva, by: me, lastMessageId: idOf(n) });
const invite = (state: MessagingState) =>
  Syntax.addInvitation(state, { __tpe: 'UserInvited', room, userId: me, invitedBy: eva, label: 'Sales' });
const subscription = (userId: UserId, subscribed: boolean) => (state: MessagingState) =>
  Syntax.changeMembership(state, { __tpe: 'UserSubscriptionChanged', room, userId, subscribed, moderator: false }, me);
const answer = (accepted: boolean) => (state: MessagingState) =>
  Syntax.applyInvitationAnswer(state, { roomId: room, roomName: 'Sales', accepted });

/** The rows of the chat tab. `2 8` means two unread messages, with message 8 shown. `to Sales` is an invitation. */
const rows = ({ privateUnread, roomNotifications }: MessagingState) =>
  [...privateUnread.values(), ...roomNotifications.values()].map((row) =>
    row.__tpe === 'RoomInvitation' ? `to ${row.label}` : `${row.count} ${row.message.id[7]}`,
  );

test.each<[string, readonly ((state: MessagingState) => MessagingState)[], readonly string[]]>([
  ['shows the latest message of a private chat', [publish('1', toMe, eva), publish('2', toMe, eva)], ['2 2']],
  ['shows the first unread message of a room', [publish('1', inRoom, eva), publish('2', inRoom, jan)], ['2 1']],
  ["ignores the user's own messages", [publish('1', { ...toMe, from: me, to: eva }, me), publish('2', inRoom, me)], []],
  ['removes a room that the user has read', [publish('1', inRoom, eva), read('1', me)], []],
  ['keeps a room that only a colleague has read', [publish('1', inRoom, eva), read('1', eva)], ['1 1']],
  [
    'keeps messages that are newer than the one read on another device',
    [...['1', '2', '3'].flatMap((n) => [publish(n, toMe, eva), publish(n, inRoom, eva)]), readEva('1'), read('1', me)],
    ['2 3', '2 2'],
  ],
  ['keeps an invitation when messages arrive', [invite, publish('1', inRoom, eva)], ['to Sales']],
  ['removes an invitation when the user joins', [invite, subscription(me, true)], []],
  ['keeps an invitation when a colleague joins', [invite, subscription(jan, true)], ['to Sales']],
  ['removes an invitation that the user has declined', [invite, answer(false)], []],
  ['removes a room that the user has left', [publish('1', inRoom, eva), subscription(me, false)], []],
])('unread chats: %s', (_, steps, expected) => {
  expect(rows(steps.reduce((state, step) => step(state), initialMessagingState))).toEqual(expected);
});

test.each([toMe, inRoom])('removes a chat from the unread ones once its newest message is seen: %o', (roomId) => {
  const mine: RoomId = roomId === toMe ? { ...toMe, from: me, to: eva } : roomId;
  const state = publish('2', roomId, eva)(publish('1', roomId, eva)(initialMessagingState));
  const after = (n: string) => rows(Syntax.markMessagesSeen(state, mine, idOf(n)));
  expect([after('1').length, after('2').length]).toEqual([1, 0]);
});

test('replaces all unread counts and invitations with a snapshot', () => {
  const info: RoomInfo = { room, label: 'Sales', moderator: false, owner: false };
  const state = Syntax.applySnapshot(
    publish('1', toMe, eva)(invite(initialMessagingState)),
    {
      __tpe: 'MessagingStateUpdate',
      rooms: new Map([
        ['quiet' as RoomGroupId, info],
        ['loud' as RoomGroupId, { ...info, unread: [message('9', inRoom, eva), 4] }],
      ]),
      privateUnread: new Map([[jan, [message('8', toMe, jan), 2]]]),
    },
    me,
  );
  expect(rows(state)).toEqual(['2 8', '4 9']);
  // The snapshot contains only message 9, the newest unread message. So reading message 7 changes nothing.
  const loud: RoomId = { __tpe: 'SubscribedRoom', room: 'loud' as RoomGroupId };
  expect(['7', '9'].map((n) => rows(Syntax.markMessagesSeen(state, loud, idOf(n))))).toEqual([['2 8', '4 9'], ['2 8']]);
});

test('adds and removes rooms as the user joins and leaves them', () => {
  const joined = subscription(me, true)(answer(true)(initialMessagingState));
  const renaming = { __tpe: 'RoomUpdated', room, label: 'Support', archived: false } as const;
  const renamed = Syntax.updateRoom(joined, { ...renaming, owner: me }, me);
  expect(renamed.rooms.get(room)).toEqual({ room, label: 'Support', moderator: false, owner: true });
  expect(Syntax.updateRoom(renamed, renaming, me).rooms.get(room)?.owner).toBe(true);
  const left = subscription(me, false)(subscription(eva, true)(renamed));
  expect([left.rooms.size, left.roomMembers.get(room)]).toEqual([0, new Set([eva])]);
});

test.each([toMe, inRoom])('shows a user as typing until a check finds that they have stopped: %o', (roomId) => {
  const typist = { roomId, userId: eva };
  const twice = Syntax.markTyping(Syntax.markTyping(initialMessagingState, typist), typist);
  const looks = [Syntax.expireTyping(twice, typist)];
  looks.push(Syntax.expireTyping(looks[0]!, typist));
  const isTyping = (state: MessagingState) => Syntax.findTypingUsers(state, roomId).has(eva);
  expect([twice, ...looks].map(isTyping)).toEqual([true, true, false]);
  const once = Syntax.markTyping(initialMessagingState, typist);
  expect(isTyping(Syntax.expireTyping(once, typist))).toBe(false);
  const sent = publish('m', roomId, eva)(once);
  expect([sent, Syntax.markTyping(sent, typist)].map(isTyping)).toEqual([false, true]);
});

test('stores the read marks of a private chat only if both users have one', () => {
  const [theirs, own] = ['t', 'o'] as ClientRoomMessageId[] as [ClientRoomMessageId, ClientRoomMessageId];
  expect(Syntax.storePrivateReads(initialMessagingState, eva, [[me, own]], me)).toBe(initialMessagingState);
  const state = Syntax.storePrivateReads(
    initialMessagingState,
    eva,
    [
      [me, own],
      [eva, theirs],
    ],
    me,
  );
  expect([state.privateReads.get(eva), state.ownPrivateReads.get(eva)]).toEqual([theirs, own]);
  const inTheRoom = Syntax.storeRoomReads(
    initialMessagingState,
    room,
    [
      [me, own],
      [eva, theirs],
    ],
    me,
  );
  expect([inTheRoom.roomReads.get(room), inTheRoom.ownRoomReads.get(room)]).toEqual([new Map([[eva, theirs]]), own]);
});
