import { expect, test } from 'vitest';
import { type LaunchParameters, launchOf } from './launchParameters';

const id = (n: number) => `${String(n).padStart(8, '0')}-0000-1000-8000-000000000000`;
const task = { taskId: id(2), workspaceId: id(3) };
const answer = { roomInvitationResponseId: id(7), roomName: 'Sales' };

test.each<[string, LaunchParameters, object]>([
  ['nothing', {}, {}],
  [
    'a user before a task, whose comment was seen all the same',
    { userId: id(1), ...task, commentId: id(5) },
    { initialRoute: { __tpe: 'UserSingle', userId: id(1) }, launchComment: [id(2), id(5)] },
  ],
  [
    'a task when the user is unknown, without what is no id',
    { userId: 'Ann', ...task, messageId: 'first' },
    { initialRoute: { __tpe: 'TaskDetail', ...task } },
  ],
  [
    'a room before a call',
    { roomId: id(8), transferId: id(9) },
    { initialRoute: { __tpe: 'GroupSingle', roomId: id(8) } },
  ],
  ['a call', { transferId: id(9) }, { initialRoute: { __tpe: 'CallTransfer', sessionId: id(9) } }],
  ['no comment without its task', { commentId: id(5) }, {}],
  ['other tasks', { otherTasks: { [id(6)]: id(4), [id(7)]: 'x' } }, { launchTasks: [[id(4), id(6)]] }],
  ['an invitation', { roomInvitationId: id(7) }, { openNotifications: true }],
  ['an invitation without a text', { roomInvitationId: '' }, {}],
  [
    'an accepted invitation',
    { ...answer, response: true },
    { invitationResponse: { roomId: id(7), roomName: 'Sales', accepted: true } },
  ],
  [
    'a refused invitation',
    { ...answer, response: 'False' },
    { invitationResponse: { roomId: id(7), roomName: 'Sales', accepted: false } },
  ],
  ['an invitation that was not answered', { ...answer, response: null }, {}],
])('the app starts with %s', (_, given, expected) => {
  expect(launchOf(given)).toEqual({ openNotifications: false, launchTasks: [], ...expected });
});
