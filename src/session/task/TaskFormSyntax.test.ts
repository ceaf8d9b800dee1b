import { expect, test } from 'vitest';
import { change } from '../../core/change';
import { endOfDay } from '../../core/DateTimeUtil';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import * as AssignableToSyntax from '../../messages/shared/AssignableToSyntax';
import type { AddressBookId, ContactId, FileId, SkillId, TaskId, TeamId, UserId } from '../../messages/shared/Ids';
import { bareTask } from '../../messages/task/bareTask';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import { diffTask } from '../../messages/task/TaskUtil';
import type { TaskFormState } from './TaskFormState';
import * as Syntax from './TaskFormSyntax';

const [me, eva, petr, gone] = ['me', 'eva', 'petr', 'gone'] as UserId[] as [UserId, UserId, UserId, UserId];
const sales = 'sales' as SkillId;
const taskId = 't' as TaskId;
const addressBookId = 'firm' as AddressBookId;
const writer = { taskId, userId: me, addressBookId, users: new Map([me, eva, petr].map((id) => [id, {}])) };
const finish = (form: TaskFormState) => Syntax.finishedTask(form, writer);
const choose = <A>(...items: readonly A[]) => ({ value: new Set(items) });
const file = (name: string, size = 1) => ({
  ...{ fileName: name, mimeType: 'text/plain', size, fileId: `id of ${name}` as FileId },
});
const filesOf = (...names: readonly string[]) => names.map((name) => ({ content: file(name) }));

/** Offered by Eva to those who can sell, to a team and to somebody who has left. */
const edited: ClientUserTask = {
  ...{ ...bareTask, id: taskId, label: 'Water the plants', tpe: { __tpe: 'ManualTask' } },
  owner: { __tpe: 'ContactRequestOwner', abId: addressBookId, contactId: 'anna' as ContactId },
  assignee: { __tpe: 'Offered', by: eva },
  assignableTo: AssignableToSyntax.fromParts(new Set([gone]), new Set([sales]), new Set(['night' as TeamId]))!,
  due: { due: 1000, alertBefore: 5 },
  message: { content: 'Not the cactus', isPrivate: true },
  files: [file('plan')],
};
const customer = ContactSyntax.blankContact('anna' as ContactId);
const edit = Syntax.open({ now: 0, edited, customer });

test.each<[string, Partial<TaskFormState>, readonly object[]]>([
  ['nothing', {}, []],
  ['a selector that was left again', { formSkills: { ...edit.formSkills, edit: new Set() } }, []],
  ['the name', { name: 'Water' }, [{ __tpe: 'UpdateLabel', label: 'Water' }]],
  ['the time', { due: 2000 }, [{ __tpe: 'UpdateTaskDue', due: { due: 2000, alertBefore: 5 } }]],
  [
    'the description',
    { description: 'All' },
    [{ __tpe: 'UpdateTextContent', message: { content: 'All', isPrivate: true } }],
  ],
  ['the description away', { description: '' }, [{ __tpe: 'UpdateTextContent' }]],
  [
    'the skills',
    { formSkills: choose() },
    [
      {
        __tpe: 'UpdateAssignableTo',
        assignable: AssignableToSyntax.fromParts(new Set([gone]), new Set(), new Set(['night' as TeamId])),
      },
    ],
  ],
  [
    'the assignee',
    { formAssignees: choose(gone, petr) },
    [
      {
        __tpe: 'UpdateAssignableTo',
        assignable: AssignableToSyntax.fromParts(new Set([petr]), new Set([sales]), new Set(['night' as TeamId])),
      },
      { __tpe: 'AssignTask', assignee: petr },
    ],
  ],
  [
    'the customer',
    { formCustomer: ContactSyntax.blankContact('ben' as ContactId) },
    [{ __tpe: 'UpdateContact', contact: [addressBookId, 'ben'] }],
  ],
])('of an edited task only what the user changed is sent: %s', (_, changes, updates) => {
  const form = { ...edit, ...changes };
  expect(diffTask(edited, finish(form), addressBookId)).toEqual(updates);
  expect(Syntax.isChanged(form)).toBe(updates.length > 0);
});

test('without its customer a task has none', () => {
  expect(diffTask(edited, finish(change(edit, { formCustomer: undefined })), addressBookId)).toEqual([
    { __tpe: 'UpdateContact' },
  ]);
});

test.each([
  { chosen: [], assignee: { __tpe: 'UnAssigned' }, assignableTo: undefined },
  {
    chosen: [eva],
    assignee: { __tpe: 'Assigned', userId: eva },
    assignableTo: { __tpe: 'Users', users: new Set([eva]) },
  },
  {
    chosen: [eva, petr],
    assignee: { __tpe: 'UnAssigned' },
    assignableTo: { __tpe: 'Users', users: new Set([eva, petr]) },
  },
])('a new task is assigned to the one who is chosen: $chosen', ({ chosen, ...expected }) => {
  const begun = Syntax.open({ now: 0 });
  expect(begun.due).toBe(endOfDay(0));
  expect(Syntax.isChanged(begun)).toBe(false);
  const task = finish({ ...begun, name: 'New', formAssignees: choose(...chosen) });
  expect(task).toMatchObject({ id: taskId, label: 'New', owner: { userId: me }, tpe: { endOfDay: true } });
  expect({ assignee: task.assignee, assignableTo: task.assignableTo }).toEqual(expected);
  expect(task).not.toHaveProperty('message');
});

test('a follow-up begins with the people, skills and customer of its task, but with a name of its own', () => {
  const followed: ClientUserTask = { ...edited, assignee: { __tpe: 'Assigned', userId: eva } };
  const form = Syntax.open({ now: 0, followed, customer, due: 5000 });
  expect(form).toMatchObject({ name: '', description: '', files: [], due: 5000, formCustomer: customer });
  expect([form.formAssignees, form.formSkills]).toEqual([choose(gone, eva), choose(sales)]);
  expect(finish(form)).toMatchObject({
    assignee: { __tpe: 'Assigned', userId: eva },
    owner: { __tpe: 'UserRequestOwner', userId: me, contact: [addressBookId, 'anna'] },
    tpe: { __tpe: 'CommonTask', endOfDay: false },
  });
});

test('files that others add meanwhile stay, and those that were sent without an answer come once', () => {
  const [theirs, ours] = [file('theirs'), { ...file('ours'), fileId: 'of the service' as FileId }];
  const now = { ...edited, files: [file('plan'), theirs, ours] };
  const names = (form: TaskFormState) =>
    Syntax.withOthersFiles(edited, finish(form), now).files.map(({ fileId }) => fileId);
  expect(names({ ...edit, files: filesOf('ours') })).toEqual(['id of theirs', 'id of ours']);
  expect(names({ ...edit, name: 'Water' })).toEqual(['id of plan']); // nothing to send
});

test('whether an edit has arrived shows in the task, also when others have changed it since', () => {
  const sent = finish({ ...edit, name: 'Water', files: filesOf('plan', 'photo') });
  const updates = diffTask(edited, sent, addressBookId);
  const stored = { ...sent, due: { due: 9 }, files: [file('plan'), { ...file('photo'), fileId: 'new' as FileId }] };
  const arrived = (now: ClientUserTask) => Syntax.isStored(updates, sent, now, addressBookId);
  expect([stored, edited, { ...stored, files: [file('plan')] }].map(arrived)).toEqual([true, false, false]);
});
