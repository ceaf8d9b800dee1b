import { expect, test } from 'vitest';
import type { UserId } from '../shared/Ids';
import type { TaskAssignee } from './TaskAssignee';
import * as TaskAssigneeSyntax from './TaskAssigneeSyntax';

const eve = 'eve' as UserId;
const cases: readonly [TaskAssignee, UserId | undefined, UserId | undefined][] = [
  [{ __tpe: 'Assigned', userId: eve }, eve, eve],
  [{ __tpe: 'Offered', by: eve }, eve, undefined],
  [{ __tpe: 'UnAssigned' }, undefined, undefined],
];
test.each(cases)('who holds a task: %o', (assignee, user, assignedUser) => {
  expect(TaskAssigneeSyntax.user(assignee)).toBe(user);
  expect(TaskAssigneeSyntax.assignedUser(assignee)).toBe(assignedUser);
});
