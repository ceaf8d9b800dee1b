import { expect, test } from 'vitest';
import { change } from '../../core/change';
import { endOfDay } from '../../core/DateTimeUtil';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import * as AssignableToSyntax from '../../messages/shared/AssignableToSyntax';
import type { AddressBookId, ContactId, FileId, SkillId, TaskId, TeamId, UserId } from '../../messages/shared/Ids';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import { diffTask } from '../../messages/task/TaskUtil';
import { taskDefaults } from '../../messages/task/taskDefaults';
import type { TaskFormState } from './TaskFormState';
import * as Syntax from './TaskFormSyntax';

const [me, eva, petr, gone] = ['me', 'eva', 'petr', 'gone'] as UserId[] as [UserId, UserId, UserId, UserId];
const sales = 'sales' as SkillId;
const taskId = 't' as TaskId;
const addressBookId = 'firm' as AddressBookId;
const writer = { taskId, userId: me, addressBookId, users: new Map([me, eva, petr].map((id) => [id, {}])) };
const finish = (form: TaskFormState) => Syntax.toTask(form, writer);
const choose = <A>(...items: readonly A[]) => ({ value: new Set(items) });
const file = (name: string, size = 1) => ({
  ...{ fileName: name, mimeType: 'text/plain', size, fileId: `id of ${name}` as FileId },
});
const filesOf = (...names: readonly string[]) => names.map((name) => ({ content: file(name) }));

/** A task that Eva has offered to a skill, a team, and a user who has left the company. */
const edited: ClientUserTask = {
  ...{ ...taskDefaults, id: taskId, label: 'Water the plants', tpe: { __tpe: 'ManualTask' } },
  owner: { __tpe: 'ContactRequestOwner', abId: addressBookId, contactId: 'anna' as ContactId },
  assignee: { __tpe: 'Offered', by: eva },
  assignableTo: AssignableToSyntax.fromParts(new Set([gone]), new Set([sales]), new Set(['night' as TeamId]))!,
  due: { due: 1000, alertBefore: 5 },
  message: { content: 'Not the cactus', isPrivate: true },
  files: [file('plan')],
};
const customer = ContactSyntax.blankContact('anna' as ContactId);
const edit = Syntax.makeForm({ now: 0, edited, customer });

test.each<[string, Partial<TaskFormState>, readonly object[]]>([
  ['nothing', {}, []],
  ['a picker that was closed without confirming', { formSkills: { ...edit.formSkills, edit: new Set() } }, []],
  ['the name', { name: 'Water' }, [{ __tpe: 'UpdateLabel', label: 'Water' }]],
  ['the due time', { due: 2000 }, [{ __tpe: 'UpdateTaskDue', due: { due: 2000, alertBefore: 5 } }]],
  [
    'the description',
    { description: 'All' },
    [{ __tpe: 'UpdateTextContent', message: { content: 'All', isPrivate: true } }],
  ],
  ['the removed description', { description: '' }, [{ __tpe: 'UpdateTextContent' }]],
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
])('sends only what the user has changed in a task: %s', (_, changes, updates) => {
  const form = { ...edit, ...changes };
  expect(diffTask(edited, finish(form), addressBookId)).toEqual(updates);
  expect(Syntax.hasUnsavedChanges(form)).toBe(updates.length > 0);
});

test('removes the customer of a task', () => {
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
])('assigns a new task if exactly one user is chosen: $chosen', ({ chosen, ...expected }) => {
  const begun = Syntax.makeForm({ now: 0 });
  expect(begun.due).toBe(endOfDay(0));
  expect(Syntax.hasUnsavedChanges(begun)).toBe(false);
  const task = finish({ ...begun, name: 'New', formAssignees: choose(...chosen) });
  expect(task).toMatchObject({ id: taskId, label: 'New', owner: { userId: me }, tpe: { endOfDay: true } });
  expect({ assignee: task.assignee, assignableTo: task.assignableTo }).toEqual(expected);
  expect(task).not.toHaveProperty('message');
});

test('opens a follow-up with the assignees, skills and customer of its task, but without a name', () => {
  const followed: ClientUserTask = { ...edited, assignee: { __tpe: 'Assigned', userId: eva } };
  const form = Syntax.makeForm({ now: 0, followed, customer, due: 5000 });
  expect(form).toMatchObject({ name: '', description: '', files: [], due: 5000, formCustomer: customer });
  expect([form.formAssignees, form.formSkills]).toEqual([choose(gone, eva), choose(sales)]);
  expect(finish(form)).toMatchObject({
    assignee: { __tpe: 'Assigned', userId: eva },
    owner: { __tpe: 'UserRequestOwner', userId: me, contact: [addressBookId, 'anna'] },
    tpe: { __tpe: 'CommonTask', endOfDay: false },
  });
});

test('keeps files that others have added, and does not duplicate those stored by an earlier attempt', () => {
  const [theirs, ours] = [file('theirs'), { ...file('ours'), fileId: 'of the service' as FileId }];
  const now = { ...edited, files: [file('plan'), theirs, ours] };
  const mergedIds = (form: TaskFormState, ...tried: readonly TaskFormState[]) =>
    Syntax.mergeFilesOfOthers(edited, finish(form), now, tried.map(finish)).files.map(({ fileId }) => fileId);
  expect(mergedIds({ ...edit, files: filesOf('ours') })).toEqual(['id of theirs', 'id of ours']);
  expect(mergedIds({ ...edit, name: 'Water' })).toEqual(['id of plan']); // the form's files are unchanged
  expect(mergedIds(edit, { ...edit, files: filesOf('plan', 'ours') })).toEqual(['id of plan', 'id of theirs']);
});

test('recognises a stored edit, even if others have changed the task since', () => {
  const sent = finish({ ...edit, name: 'Water ', description: 'All\nof them', files: filesOf('plan', 'photo') });
  const updates = diffTask(edited, sent, addressBookId);
  const files = [file('plan'), { ...file('photo'), fileId: 'new' as FileId }];
  const message = { content: 'All\r\nof them', isPrivate: true };
  const stored = { ...sent, label: 'Water', message, due: { due: 9 }, files };
  const arrived = (now: ClientUserTask) => Syntax.isEditStored(updates, sent, now, addressBookId);
  expect([stored, edited, { ...stored, files: [file('plan')] }].map(arrived)).toEqual([true, false, false]);
});
