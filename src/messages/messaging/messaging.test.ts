import { expect, test } from 'vitest';
import { read } from '../../../test/read';
import { testWire } from '../../../test/wire';
import { ClientFileContent } from '../shared/ClientMessageContent';
import type { UserId } from '../shared/Ids';
import { ClientMessageUpdate } from './ClientMessageUpdate';
import { groupRoomHeader } from './GroupRoomHeader';
import { RoomInfo } from './RoomInfo';
import * as UserPrivateRoomSyntax from './UserPrivateRoomSyntax';

const [a, b, c] = [1, 2, 3].map((n) => `0000000${n}-0000-1000-8000-000000000000`) as [UserId, UserId, UserId];
const privateRoom = `{"from":"${a}","to":"${b}","__tpe":"UserPrivateRoom"}`;
const message = `{"id":"${c}","roomId":${privateRoom},"from":"${a}","content":{"content":"Hi","isPrivate":false,"__tpe":"ClientTextContent"}}`;

testWire([
  {
    title: 'a new message, its text not marked private',
    codec: ClientMessageUpdate,
    json: `{"__tpe":"MessagePublished","clientId":"${b}","msg":{"id":"${c}","roomId":${privateRoom},"from":"${a}",
      "content":{"__tpe":"ClientTextContent","content":"Hi"}}}`,
    written: `{"msg":${message},"clientId":"${b}","__tpe":"MessagePublished"}`,
  },
  {
    title: 'all rooms and unread messages',
    codec: ClientMessageUpdate,
    json: `{"rooms":{"${a}":{"room":"${b}","label":"Tea","unread":[${message},3],"moderator":true,"owner":false}},"privateUnread":{"${a}":[${message},1]},"__tpe":"MessagingStateUpdate"}`,
  },
  {
    title: 'rooms are named by ids',
    codec: ClientMessageUpdate,
    json: '{"__tpe":"MessagingStateUpdate","rooms":{"Tea":{}},"privateUnread":{}}',
    refused: 'Failed to read MessagingStateUpdate.rooms: MapInvalid UUID string: Tea',
  },
  {
    title: 'someone types in a group room',
    codec: ClientMessageUpdate,
    json: `{"roomId":{"room":"${a}","__tpe":"SubscribedRoom"},"userId":"${b}","__tpe":"UserTyping"}`,
  },
  {
    title: 'a colleague has read a private chat',
    codec: ClientMessageUpdate,
    json: `{"from":"${a}","by":"${b}","lastMessageId":"${c}","__tpe":"PrivateMessageRead"}`,
  },
  {
    title: 'an invitation to a room',
    codec: ClientMessageUpdate,
    json: `{"room":"${a}","userId":"${b}","invitedBy":"${c}","label":"Tea","__tpe":"UserInvited"}`,
  },
  {
    title: 'a room has another owner',
    codec: ClientMessageUpdate,
    json: `{"room":"${a}","label":"Tea","owner":"${b}","archived":false,"__tpe":"RoomUpdated"}`,
  },
  {
    title: 'a colleague has left a room',
    codec: ClientMessageUpdate,
    json: `{"room":"${a}","userId":"${b}","subscribed":false,"moderator":true,"__tpe":"UserSubscriptionChanged"}`,
  },
  {
    title: 'a file needs no content id, but has no empty one',
    codec: ClientFileContent,
    json: `{"fileName":"tea.png","mimeType":"image/png","size":1,"fileId":"${a}","contentId":null}`,
    refused: 'Failed to read ClientFileContent.contentId: StringExpected type string, got object',
  },
]);

test.each([
  ['was made, if nothing was read', '', a],
  ['was last read', `"lastMessageRead":"${b}",`, b],
  ['got its newest unread message', `"lastMessageRead":"${b}","unread":[${message},1],`, c],
])('a room was last active when it %s', (_, more, activityId) => {
  const info = read(RoomInfo, JSON.parse(`{${more}"room":"${a}","label":"Tea","moderator":true,"owner":false}`));
  expect(groupRoomHeader(info)).toEqual({ room: a, label: 'Tea', activityId, moderatorOrOwner: true });
});

test('each of two who chat sees the other', () => {
  const room = { __tpe: 'UserPrivateRoom', from: a, to: b } as const;
  expect([UserPrivateRoomSyntax.otherParty(room, a), UserPrivateRoomSyntax.otherParty(room, b)]).toEqual([b, a]);
});
