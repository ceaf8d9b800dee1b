import { expect, test } from 'vitest';
import { type LaunchParameters, parseLaunchParameters } from './launchParameters';

const id = (n: number) => `${String(n).padStart(8, '0')}-0000-1000-8000-000000000000`;
const task = { taskId: id(2), workspaceId: id(3) };
const answer = { roomInvitationResponseId: id(7), roomName: 'Sales' };

test.each<[string, LaunchParameters | null, object]>([
  ['nothing', {}, {}],
  ['nothing if native code passes null', null, {}],
  [
    'a user rather than a task, whose comment counts as seen',
    { userId: id(1), ...task, commentId: id(5) },
    { initialRoute: { __tpe: 'UserSingle', userId: id(1) }, launchComment: [id(2), id(5)] },
  ],
  [
    'a task, without the ids that are invalid',
    { userId: 'Ann', ...task, messageId: 'first' },
    { initialRoute: { __tpe: 'TaskDetail', ...task } },
  ],
  [
    'a room rather than a call',
    { roomId: id(8), transferId: id(9) },
    { initialRoute: { __tpe: 'GroupSingle', roomId: id(8) } },
  ],
  ['a call', { transferId: id(9) }, { initialRoute: { __tpe: 'CallTransfer', sessionId: id(9) } }],
  ['nothing for a comment without its task', { commentId: id(5) }, {}],
  [
    'other tasks that count as seen, without those whose ids are invalid',
    { otherTasks: { [id(6)]: id(4), [id(7)]: 'x' } },
    { launchTasks: [[id(4), id(6)]] },
  ],
  ['the notifications for an invitation', { roomInvitationId: id(7) }, { openNotifications: true }],
  ['nothing for an invitation without an id', { roomInvitationId: '' }, {}],
  [
    'an accepted invitation',
    { ...answer, response: true },
    { invitationResponse: { roomId: id(7), roomName: 'Sales', accepted: true } },
  ],
  [
    'a declined invitation',
    { ...answer, response: 'False' },
    { invitationResponse: { roomId: id(7), roomName: 'Sales', accepted: false } },
  ],
  ['nothing for an invitation without a response', { ...answer, response: null }, {}],
])('starts the app with %s', (_, given, expected) => {
  expect(parseLaunchParameters(given)).toEqual({ openNotifications: false, launchTasks: [], ...expected });
});
