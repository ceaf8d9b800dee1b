import { v1 } from 'uuid';
import { expect, test } from 'vitest';
import type { ClientRoomMessage, ClientRoomMessageId } from '../../messages/messaging/ClientRoomMessage';
import type { RoomId } from '../../messages/messaging/RoomId';
import type { ClientMessageContent } from '../../messages/shared/ClientMessageContent';
import type { FileId, RoomGroupId, UserId } from '../../messages/shared/Ids';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import type { OutgoingMessage } from '../../services/outbox/UnsentMessages';
import type { Message } from '../../ui/components/message/Message';
import { messageRows } from './messageRows';

const [me, eva, jan, ivo] = ['me', 'eva', 'jan', 'ivo'] as UserId[] as [UserId, UserId, UserId, UserId];
const users = new Map([jan, eva].map((id) => [id, { ...UserInfoSyntax.makeInvitedUser(id, 'B'), firstName: id }]));
const withEva: RoomId = { __tpe: 'UserPrivateRoom', from: me, to: eva };
const inRoom: RoomId = { __tpe: 'SubscribedRoom', room: 'room' as RoomGroupId };

/** The id of a message that was written on this day of March 2026, at this time. */
const id = (day: number, hour: number, minute = 0) =>
  v1({ msecs: new Date(2026, 2, day, hour, minute).getTime() }) as ClientRoomMessageId;
const [early, late] = [id(4, 9, 5), id(4, 23, 59)];
const text = (content: string): ClientMessageContent => ({ __tpe: 'ClientTextContent', content, isPrivate: false });
const makeMessage = (from: UserId, at: ClientRoomMessageId, content = text('Hi')): ClientRoomMessage => ({
  ...{ id: at, roomId: withEva, from, content },
});
type Given = Partial<Parameters<typeof messageRows>[0]>;
const rows = (given: Given) =>
  messageRows({ room: withEva, currentUserId: me, readMarks: new Map(), users, items: [], pending: [], ...given });

const status = ({ status: shown }: Message) => (shown.__tpe === 'SeenBy' ? shown.names.join() : shown.__tpe);

test.each<[string, Given, readonly string[]]>([
  [
    'nobody has read them',
    { items: [makeMessage(me, early), makeMessage(eva, late)] },
    ['SentToServerStatus', 'ReceivedStatus'],
  ],
  [
    'the colleague has read the first one',
    { items: [makeMessage(me, early), makeMessage(me, late)], readMarks: new Map([[eva, early]]) },
    ['Seen', 'SentToServerStatus'],
  ],
  [
    'only the signed-in user has read them',
    { items: [makeMessage(me, early)], readMarks: new Map([[me, late]]) },
    ['SentToServerStatus'],
  ],
  [
    'room members have read them (named in the order of `users`, without unknown ones)',
    {
      room: inRoom,
      items: [makeMessage(me, early), makeMessage(me, late)],
      readMarks: new Map([
        [eva, late],
        [ivo, late],
        [jan, early],
      ]),
    },
    ['jan B,eva B', 'eva B'],
  ],
  [
    'authors do not count as readers of their own messages',
    {
      room: inRoom,
      items: [makeMessage(eva, early), makeMessage(jan, late)],
      readMarks: new Map([
        [eva, late],
        [jan, late],
      ]),
    },
    ['jan B', 'eva B'],
  ],
])('shows the status of messages: %s', (_, given, expected) => {
  expect(rows(given).map(status)).toEqual(expected);
});

test("lists pending messages last, even if the phone's clock is slow, and never shows them as seen", () => {
  const copy = (hour: number, more: Partial<OutgoingMessage<ClientMessageContent>> = {}) => ({
    id: id(4, hour),
    content: text('Hi'),
    ...more,
  });
  const refusal = { reason: 'Forbidden', message: '' } as const;
  const pending = [copy(1), copy(2, { isAccepted: true }), copy(3, { refusal })];
  expect(rows({ items: [makeMessage(eva, early)], pending, readMarks: new Map([[eva, late]]) }).map(status)).toEqual([
    ...['Seen', 'SendingStatus', 'SentToServerStatus', 'FailedStatus'],
  ]);
});

test('puts a day marker between consecutive messages from different days', () => {
  const [next, after] = [id(5, 0), id(5, 1)];
  const found = rows({
    items: [makeMessage(me, early), makeMessage(me, late), makeMessage(me, next)],
    pending: [{ id: after, content: text('') }],
  });
  expect(found.map(({ dayMarker }) => dayMarker && new Date(dayMarker).getDate())).toEqual([
    undefined,
    5,
    undefined,
    undefined,
  ]);
});

test('shows the author and time of a message, and lets the user open only files that the service has published', () => {
  const file = { fileName: 'cat.png', mimeType: 'image/png', size: 1, fileId: 'f' as FileId };
  const content: ClientMessageContent = { __tpe: 'ClientFileContent', ...file };
  expect(rows({ items: [makeMessage(ivo, early, content)], pending: [{ id: late, content }] })).toMatchObject([
    { senderName: 'Unknown user', mine: false, time: '09:05', files: [{ fileId: 'f', name: 'cat.png' }] },
    { mine: true, time: '23:59', text: 'cat.png' },
  ]);
});
