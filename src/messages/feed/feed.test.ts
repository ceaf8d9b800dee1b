import { expect, test } from 'vitest';
import { read } from '../../../test/read';
import { testWire } from '../../../test/wire';
import { ClientNotification } from './ClientNotification';
import { UserClientNotification } from './UserClientNotification';
import { UserNotificationType } from './UserNotificationType';
import * as UserNotificationTypeSyntax from './UserNotificationTypeSyntax';
import { UserTaskSeenStatus } from './UserTaskSeenStatus';

const [a, b, c] = [1, 2, 3].map((n) => `0000000${n}-0000-1000-8000-000000000000`);
const commented = `{"taskId":"${a}","workspaceId":"${b}","by":"${c}","fileName":"tea.png","__tpe":"CommentAppended"}`;

testWire([
  {
    title: 'reads a loaded notification, without the field "__tpe"',
    codec: UserClientNotification,
    json: `{"notificationId":"${a}","tpe":${commented},"seen":false}`,
  },
  {
    title: 'reads a pushed notification, with the field "__tpe"',
    codec: ClientNotification,
    json: `{"notificationId":"${a}","tpe":${commented},"seen":false,"__tpe":"UserClientNotification"}`,
  },
  {
    title: 'reads that a notification and all earlier ones have been seen',
    codec: ClientNotification,
    json: `{"notificationId":"${a}","seenBefore":true,"__tpe":"UserSeenNotification"}`,
  },
  {
    title: 'reads a notification about a new message',
    codec: UserNotificationType,
    json: `{"taskId":"${a}","by":{"__tpe":"Anonymous"},"update":{"messageId":"${b}","outgoing":false,"botHandled":false,"__tpe":"MessageAppended"},"__tpe":"TaskConversationUpdated"}`,
  },
  {
    title: 'rejects a changed task without the author of the change',
    codec: UserNotificationType,
    json: `{"__tpe":"TaskContentUpdated","taskId":"${a}"}`,
    refused: 'Failed to read TaskContentUpdated.by: TaskRequestOwner',
  },
  {
    title: 'reads a count beyond 32 bits',
    codec: ClientNotification,
    json: '{"count":"2147483648","__tpe":"UnSeenCountUpdated"}',
    value: { __tpe: 'UnSeenCountUpdated', count: 2_147_483_648 },
  },
  {
    title: 'reads missing hashtags of a message as an empty list',
    codec: ClientNotification,
    json: `{"__tpe":"CommunicationNotification","taskId":"${a}","tpe":{"__tpe":"HashTagsUpdated","messageId":"${b}","by":"${c}"}}`,
    written: `{"taskId":"${a}","tpe":{"messageId":"${b}","by":"${c}","hashTags":[],"__tpe":"HashTagsUpdated"},"__tpe":"CommunicationNotification"}`,
  },
  {
    title: 'removes duplicate links',
    codec: ClientNotification,
    json: `{"__tpe":"TaskDetailSeen","taskId":"${a}","seen":{"__tpe":"Links","links":["${b}","${b}"]}}`,
    written: `{"taskId":"${a}","seen":{"links":["${b}"],"__tpe":"Links"},"__tpe":"TaskDetailSeen"}`,
  },
  { title: 'reads a task that the user has not seen yet', codec: UserTaskSeenStatus, json: '{"links":[]}' },
]);

const anonymous = { __tpe: 'Anonymous' };
const user = { __tpe: 'UserRequestOwner', userId: c };
const contact = { __tpe: 'ContactRequestOwner', abId: a, contactId: b };
const queued = { __tpe: 'CallStatusProgress', newStatus: { __tpe: 'CallQueued' } };
test.each([
  ['a comment without an author', { __tpe: 'CommentAppended' }, anonymous, false],
  ['a comment by a user', { __tpe: 'CommentAppended', by: c }, user, false],
  ['an update by a contact', { __tpe: 'TaskUpdated', by: contact, update: { __tpe: 'AssignTask' } }, contact, false],
  ['the progress of a call', { __tpe: 'TaskUpdated', by: anonymous, update: queued }, anonymous, true],
])('returns who caused a notification and whether it is about call progress: %s', (_, json, owner, isCallProgress) => {
  const notification = read(UserNotificationType, { taskId: a, ...json });
  expect(UserNotificationTypeSyntax.requestOwner(notification)).toEqual(owner);
  expect(UserNotificationTypeSyntax.isCallStatusProgress(notification)).toBe(isCallProgress);
});
