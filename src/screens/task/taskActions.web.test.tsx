import { expect, test } from 'vitest';
import type { UserId } from '../../messages/shared/Ids';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import type { TaskAssignee } from '../../messages/task/TaskAssignee';
import { taskActions } from './taskActions';

const [me, eva] = ['me', 'eva'] as UserId[] as [UserId, UserId];
const mine: TaskAssignee = { __tpe: 'Assigned', userId: me };
const hers: TaskAssignee = { __tpe: 'Assigned', userId: eva };
const free: TaskAssignee = { __tpe: 'UnAssigned' };

test.each<[string, object, TaskAssignee, string]>([
  ['an unassigned task', { __tpe: 'ManualTask' }, free, 'FollowUp Edit AssignToMe'],
  ['an offered task', { __tpe: 'ManualTask' }, { __tpe: 'Offered', by: me }, 'FollowUp Edit AssignToMe'],
  ["a colleague's task", { __tpe: 'ManualTask' }, hers, 'FollowUp Edit'],
  ["the user's own task", { __tpe: 'ManualTask' }, mine, 'FollowUp Edit OfferToOthers'],
  ['a missed call', { __tpe: 'MissedCallTask' }, free, 'Call FollowUp AssignToMe'],
  ['an SMS', { __tpe: 'SMSTask' }, mine, 'FollowUp OfferToOthers'],
  ['a call', { __tpe: 'CallSessionTask' }, free, 'FollowUp'],
  ['a chat', { __tpe: 'ChatTask', tpe: { __tpe: 'MessengerChat' } }, mine, 'FollowUp OfferToOthers MarkAllRead'],
  ['an unsupported chat', { __tpe: 'ChatTask', tpe: { __tpe: 'AppleBusinessChat' } }, hers, 'FollowUp'],
])('offers the right actions for %s, but only a follow-up once the task is closed', (_, tpe, assignee, expected) => {
  const task = { tpe, assignee } as ClientUserTask;
  expect(taskActions(task, me).join(' ')).toBe(expected);
  const result = [0, { __tpe: 'Completed', cancelled: false, hashTag: new Set<never>() }] as const;
  expect(taskActions({ ...task, result }, me)).toEqual(['FollowUp']);
});
