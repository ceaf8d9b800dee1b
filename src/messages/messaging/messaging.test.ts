import { expect, test } from 'vitest';
import { read } from '../../../test/read';
import { testWire } from '../../../test/wire';
import { ClientFileContent } from '../shared/ClientMessageContent';
import type { UserId } from '../shared/Ids';
import { ClientMessageUpdate } from './ClientMessageUpdate';
import { toGroupRoomHeader } from './GroupRoomHeader';
import { RoomInfo } from './RoomInfo';
import * as UserPrivateRoomSyntax from './UserPrivateRoomSyntax';

const [a, b, c] = [1, 2, 3].map((n) => `0000000${n}-0000-1000-8000-000000000000`) as [UserId, UserId, UserId];
const privateRoom = `{"from":"${a}","to":"${b}","__tpe":"UserPrivateRoom"}`;
const message = `{"id":"${c}","roomId":${privateRoom},"from":"${a}","content":{"content":"Hi","isPrivate":false,"__tpe":"ClientTextContent"}}`;

testWire([
  {
    title: 'reads a new message, whose text is not private by default',
    codec: ClientMessageUpdate,
    json: `{"__tpe":"MessagePublished","clientId":"${b}","msg":{"id":"${c}","roomId":${privateRoom},"from":"${a}",
      "content":{"__tpe":"ClientTextContent","content":"Hi"}}}`,
    written: `{"msg":${message},"clientId":"${b}","__tpe":"MessagePublished"}`,
  },
  {
    title: 'reads all rooms and unread messages',
    codec: ClientMessageUpdate,
    json: `{"rooms":{"${a}":{"room":"${b}","label":"Tea","unread":[${message},3],"moderator":true,"owner":false}},"privateUnread":{"${a}":[${message},1]},"__tpe":"MessagingStateUpdate"}`,
  },
  {
    title: 'rejects a room whose key is not an id',
    codec: ClientMessageUpdate,
    json: '{"__tpe":"MessagingStateUpdate","rooms":{"Tea":{}},"privateUnread":{}}',
    refused: 'Failed to read MessagingStateUpdate.rooms: MapInvalid UUID string: Tea',
  },
  {
    title: 'reads that a user is typing in a group room',
    codec: ClientMessageUpdate,
    json: `{"roomId":{"room":"${a}","__tpe":"SubscribedRoom"},"userId":"${b}","__tpe":"UserTyping"}`,
  },
  {
    title: 'reads that a colleague has read a private chat',
    codec: ClientMessageUpdate,
    json: `{"from":"${a}","by":"${b}","lastMessageId":"${c}","__tpe":"PrivateMessageRead"}`,
  },
  {
    title: 'reads an invitation to a room',
    codec: ClientMessageUpdate,
    json: `{"room":"${a}","userId":"${b}","invitedBy":"${c}","label":"Tea","__tpe":"UserInvited"}`,
  },
  {
    title: 'reads a new owner of a room',
    codec: ClientMessageUpdate,
    json: `{"room":"${a}","label":"Tea","owner":"${b}","archived":false,"__tpe":"RoomUpdated"}`,
  },
  {
    title: 'reads that a colleague has left a room',
    codec: ClientMessageUpdate,
    json: `{"room":"${a}","userId":"${b}","subscribed":false,"moderator":true,"__tpe":"UserSubscriptionChanged"}`,
  },
  {
    title: 'rejects a file whose content id is null',
    codec: ClientFileContent,
    json: `{"fileName":"tea.png","mimeType":"image/png","size":1,"fileId":"${a}","contentId":null}`,
    refused: 'Failed to read ClientFileContent.contentId: StringExpected type string, got object',
  },
]);

test.each([
  ['its creation if there are no messages', '', a],
  ['the last read message', `"lastMessageRead":"${b}",`, b],
  ['the latest unread message', `"lastMessageRead":"${b}","unread":[${message},1],`, c],
])('takes the latest activity of a room from %s', (_, more, activityId) => {
  const info = read(RoomInfo, JSON.parse(`{${more}"room":"${a}","label":"Tea","moderator":true,"owner":false}`));
  expect(toGroupRoomHeader(info)).toEqual({ room: a, label: 'Tea', activityId, moderatorOrOwner: true });
});

test('returns the other user of a private chat', () => {
  const room = { __tpe: 'UserPrivateRoom', from: a, to: b } as const;
  expect([UserPrivateRoomSyntax.otherParty(room, a), UserPrivateRoomSyntax.otherParty(room, b)]).toEqual([b, a]);
});
