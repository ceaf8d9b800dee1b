import { expect, test } from 'vitest';
import { endOfDay } from '../../../core/DateTimeUtil';
import { isDeepEqual } from '../../../core/isDeepEqual';
import type { SkillInfo } from '../../../messages/config/SkillInfo';
import * as ContactSyntax from '../../../messages/contact/ContactSyntax';
import type { AddressBookId, ContactId, SkillId, TaskId, UserId } from '../../../messages/shared/Ids';
import type { ClientUserTask } from '../../../messages/task/ClientUserTask';
import { taskDefaults } from '../../../messages/task/taskDefaults';
import * as UserInfoSyntax from '../../../messages/user/UserInfoSyntax';
import { type ListedTasks, makeTaskEntries, type TaskEntry } from './taskEntries';

const [me, eva] = ['me', 'eva'].map((id) => UserInfoSyntax.makeInvitedUser(id as UserId, '')) as [
  UserInfoOf,
  UserInfoOf,
];
type UserInfoOf = ReturnType<typeof UserInfoSyntax.makeInvitedUser>;
const bob = ContactSyntax.blankContact('bob' as ContactId);
const at = (day: number, hour: number) => new Date(2026, 2, day, hour).getTime();
const [first, second] = [at(1, 10), at(2, 10)];

const task = (id: string, due: number, more: Partial<ClientUserTask> = {}): ClientUserTask => ({
  ...{ ...taskDefaults, id: id as TaskId, label: id, due: { due } },
  ...{ assignee: { __tpe: 'Assigned', userId: eva.id }, tpe: { __tpe: 'ManualTask' } },
  owner: { __tpe: 'ContactRequestOwner', abId: 'company' as AddressBookId, contactId: bob.id },
  ...more,
});
const list: ListedTasks = {
  tasks: [
    task('mine', first, { assignee: { __tpe: 'Assigned', userId: me.id } }),
    task('closed', first, { result: [1, { __tpe: 'Completed' } as never] }),
    task('some time', endOfDay(first)),
    task('offered', second, { assignee: { __tpe: 'Offered', by: eva.id } }),
    task('a stranger has it', second, { assignee: { __tpe: 'Assigned', userId: 'who' as UserId } }),
  ],
  users: new Map([me, eva].map((user) => [user.id, user])),
  currentUserId: me.id,
  contacts: new Map([[bob.id, bob]]),
  skills: new Map<SkillId, SkillInfo>(),
};
const shown = (entry: TaskEntry) =>
  typeof entry === 'number'
    ? new Date(entry).getDate()
    : [entry.task.id, entry.assignee && (entry.assignee === 'me' ? 'me' : entry.assignee.id), entry.overdue];

test('lists tasks by day with their assignees, and marks them as overdue one millisecond after they are due', () => {
  const rows = [['mine', 'me', false], ['closed', 'eva', false], ['some time', 'eva', false], 2];
  const later = [
    ['offered', undefined, false],
    ['a stranger has it', undefined, false],
  ];
  expect(makeTaskEntries(list, first).map(shown)).toEqual([1, ...rows, ...later]);
  expect(makeTaskEntries(list, first + 1).map(shown)).toEqual([1, ['mine', 'me', true], ...rows.slice(1), ...later]);
});

test('changes only the rows of the tasks that a change affects', () => {
  let before = makeTaskEntries(list, first);
  const changedRows = (now: ListedTasks, time = first) => {
    const entries = makeTaskEntries(now, time);
    const rows = entries.filter((entry) => !before.some((old) => isDeepEqual(old, entry)));
    before = entries;
    return rows.map((entry) => typeof entry === 'object' && entry.task.id);
  };
  const renamed = task('some time', endOfDay(first), { label: 'new' });
  const changed = { ...list, tasks: list.tasks.map((one) => (one.id === renamed.id ? renamed : one)) };
  expect(changedRows({ ...list })).toEqual([]);
  expect(changedRows(changed)).toEqual([renamed.id]);
  expect(changedRows(changed, first + 1)).toEqual(['mine']);
  const renamedUser = { ...eva, firstName: 'Eve' };
  expect(changedRows({ ...changed, users: new Map(list.users).set(eva.id, renamedUser) }, first + 1)).toEqual([
    'closed',
    renamed.id,
  ]);
  expect(changedRows({ ...changed, contacts: new Map() }, first + 1)).toHaveLength(5);
});
