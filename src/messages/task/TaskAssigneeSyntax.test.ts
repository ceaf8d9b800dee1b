import { expect, test } from 'vitest';
import type { UserId } from '../shared/Ids';
import type { TaskAssignee } from './TaskAssignee';
import * as TaskAssigneeSyntax from './TaskAssigneeSyntax';

const eve = 'eve' as UserId;
const cases: readonly [TaskAssignee, UserId | undefined, UserId | undefined, boolean][] = [
  [{ __tpe: 'Assigned', userId: eve }, eve, eve, false],
  [{ __tpe: 'Offered', by: eve }, eve, undefined, true],
  [{ __tpe: 'UnAssigned' }, undefined, undefined, false],
];
test.each(cases)('returns the user of the assignee %o', (assignee, user, assignedUser, isOffered) => {
  expect(TaskAssigneeSyntax.user(assignee)).toBe(user);
  expect(TaskAssigneeSyntax.assignedUser(assignee)).toBe(assignedUser);
  expect(TaskAssigneeSyntax.isOffered(assignee)).toBe(isOffered);
});
