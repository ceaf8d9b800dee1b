import { expect, test } from 'vitest';
import type { ClientFileContent } from '../shared/ClientMessageContent';
import type { AddressBookId, ContactId, FileId, SkillId, TaskId, UserId } from '../shared/Ids';
import type { ClientTaskUpdate } from './ClientTaskUpdate';
import type { ClientUserTask } from './ClientUserTask';
import { diffTask } from './TaskUtil';

const [eve, max] = ['eve', 'max'] as UserId[] as [UserId, UserId];
const [ownBook, otherBook] = ['own', 'other'] as AddressBookId[] as [AddressBookId, AddressBookId];
const [anna, ben] = ['anna', 'ben'] as ContactId[] as [ContactId, ContactId];
const file = (name: string): ClientFileContent => ({
  fileName: name,
  mimeType: 'text/plain',
  size: 1,
  fileId: name as FileId,
});

const before: ClientUserTask = {
  id: 'task' as TaskId,
  label: 'Call',
  owner: { __tpe: 'ContactRequestOwner', abId: otherBook, contactId: anna },
  assignee: { __tpe: 'Offered', by: eve },
  assignableTo: { __tpe: 'Skills', skill: new Set(['a', 'b'] as SkillId[]) },
  due: { due: 5, alertBefore: 15 },
  message: { content: 'Hello', isPrivate: true },
  files: [file('a'), file('b')],
  tpe: { __tpe: 'ManualTask' },
  linked: new Set(),
  subscribed: new Set(),
  lastComment: 0,
  lastLog: 0,
  hashTags: [],
  workflow: new Map(),
};
const { assignableTo: _, message: __, ...bare } = before;

const cases: readonly [string, ClientUserTask, readonly ClientTaskUpdate[]][] = [
  [
    'equal copies of values, and changes that the app cannot send',
    {
      ...before,
      assignableTo: { __tpe: 'Skills', skill: new Set(['b', 'a'] as SkillId[]) },
      due: { due: 5, alertBefore: 15 },
      files: [file('a'), file('b')],
      lastComment: 3,
      subscribed: new Set([eve]),
    },
    [],
  ],
  ['a label with a trailing space', { ...before, label: 'Call ' }, [{ __tpe: 'UpdateLabel', label: 'Call ' }]],
  ['a removed alert', { ...before, due: { due: 5 } }, [{ __tpe: 'UpdateTaskDue', due: { due: 5 } }]],
  [
    'a withdrawn offer',
    { ...before, assignee: { __tpe: 'Assigned', userId: eve } },
    [{ __tpe: 'AssignTask', assignee: eve }],
  ],
  [
    'the same contact in another address book',
    { ...before, owner: { __tpe: 'UserRequestOwner', userId: max, contact: [ownBook, anna] } },
    [],
  ],
  [
    'another contact, which is sent with the given address book',
    { ...before, owner: { __tpe: 'UserRequestOwner', userId: max, contact: [otherBook, ben] } },
    [{ __tpe: 'UpdateContact', contact: [ownBook, ben] }],
  ],
  [
    'files in another order',
    { ...before, files: [file('b'), file('a')] },
    [{ __tpe: 'UpdateFiles', files: [file('b'), file('a')] }],
  ],
  [
    'all values removed, in a fixed order',
    {
      ...bare,
      label: '',
      owner: { __tpe: 'Anonymous' },
      assignee: { __tpe: 'UnAssigned' },
      due: { due: 6 },
      files: [],
    },
    [
      { __tpe: 'UpdateLabel', label: '' },
      { __tpe: 'UpdateAssignableTo' },
      { __tpe: 'AssignTask' },
      { __tpe: 'UpdateTaskDue', due: { due: 6 } },
      { __tpe: 'UpdateContact' },
      { __tpe: 'UpdateTextContent' },
      { __tpe: 'UpdateFiles', files: [] },
    ],
  ],
];
test.each(cases)('returns the updates for %s', (_, after, updates) => {
  expect(diffTask(before, after, ownBook)).toStrictEqual(updates);
});
