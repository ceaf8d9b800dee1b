import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { mountInSession } from '../../../test/inSession';
import { endOfDay } from '../../core/DateTimeUtil';
import { Effect } from '../../effect';
import type { HashTagConfig } from '../../messages/config/HashTagConfig';
import type { SkillInfo } from '../../messages/config/SkillInfo';
import type { Contact } from '../../messages/contact/Contact';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import type { AddressBookId, ContactId, FileId, HashTagId, SkillId, TaskId, UserId } from '../../messages/shared/Ids';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import type { TaskResultType } from '../../messages/task/TaskResultType';
import { taskDefaults } from '../../messages/task/taskDefaults';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import { TaskView } from './TaskView';

const noon = new Date(2026, 2, 9, 12).getTime();
const [me, eva] = ['me', 'eva'] as UserId[] as [UserId, UserId];
const users = new Map(
  [me, eva].map((id) => [id, { ...UserInfoSyntax.makeInvitedUser(id, ''), firstName: 'Eva', lastName: id }]),
);
const [abId, contactId] = ['book' as AddressBookId, 'anna' as ContactId];
const anna: Contact = { ...ContactSyntax.blankContact(contactId), tpe: { __tpe: 'Group', name: 'Anna & Sons' } };
const file = { fileName: 'offer.pdf', mimeType: 'application/pdf', size: 3, fileId: 'f' as FileId };
const solved = { __tpe: 'SimpleHashTag', hashTagId: 'solved' as HashTagId } as const;
const task: ClientUserTask = {
  ...taskDefaults,
  id: 't' as TaskId,
  label: 'Send the offer',
  due: { due: noon },
  tpe: { __tpe: 'ManualTask' },
};

const show = (changes: Partial<ClientUserTask>, contact?: Contact) => {
  const done: unknown[] = [];
  const note = (what: unknown) => Effect.sync(() => void done.push(what));
  mountInSession(
    <TaskView
      task={{ ...task, ...changes }}
      users={users}
      currentUserId={me}
      skills={
        new Map([['en' as SkillId, { id: 'en', label: 'English', shape: 'circle', colorScheme: 1 } as SkillInfo]])
      }
      contact={contact}
      hashTagConfigs={new Map([[solved.hashTagId, { hashTag: 'solved' } as HashTagConfig]])}
      addressBookId={abId}
      today={0}
      signal={note}
    />,
    { runtime: { navigator: { push: note } } },
  );
  return done;
};
const button = (name: string | RegExp) => page.getByRole('button', { name });
const text = () => document.body.textContent;

const call: TaskResultType = {
  __tpe: 'CallTaskCompleted',
  ringing: noon,
  answered: { R: noon + 5000 },
  terminated: noon + 90_000,
  byCaller: false,
  forwardStatus: { __tpe: 'CallSolved', by: task.id },
};
const contactOwner = { __tpe: 'ContactRequestOwner', abId, contactId } as const;
test.each<[string, Partial<ClientUserTask>, RegExp]>([
  ['a task without assignee, creator and customer', {}, /Due date03\/09\/2026 12:00CustomerNo contactComments \(0\)/],
  ['a due date without a time', { due: { due: endOfDay(noon) } }, /Due date03\/09\/2026Customer/],
  [
    'the assignee and the creator',
    { assignee: { __tpe: 'Assigned', userId: me }, owner: { __tpe: 'UserRequestOwner', userId: eva } },
    /Assigned toMeCreated byEva evaCustomer/,
  ],
  ['a placeholder until the customer is loaded', { owner: contactOwner }, /Customer…/],
  [
    'the required skills and the description',
    {
      assignableTo: { __tpe: 'Skills', skill: new Set(['en', 'unknown'] as SkillId[]) },
      message: { content: 'See www.example.com', isPrivate: false },
    },
    /EnglishSee www\.example\.com/,
  ],
  ['a finished call', { result: [noon, call] }, /Duration 00:01:30Resolved by team.?Task closed$/],
  [
    'the hashtags with which a task was closed',
    { result: [noon, { __tpe: 'Completed', cancelled: false, hashTag: new Set([solved]) }], lastComment: 2 },
    /^#solvedTask NameSend the offer.*Comments \(2\)/,
  ],
  [
    'an error for a chat of an unsupported type',
    {
      tpe: {
        __tpe: 'ChatTask',
        firstMessage: 'm' as never,
        gwId: 'g' as never,
        outgoing: false,
        tpe: { __tpe: 'AppleBusinessChat', chatRoom: '' },
      },
    },
    /^This cannot be shown\.$/,
  ],
])('shows %s', async (_, changes, expected) => {
  show(changes);
  await expect.poll(text).toMatch(expected);
});

test('opens the people, files and comments of a task', async () => {
  const done = show(
    { assignee: { __tpe: 'Assigned', userId: eva }, owner: contactOwner, files: [file], lastComment: 3 },
    anna,
  );
  for (const name of [/Eva eva/, /Anna & Sons/, 'offer.pdf', 'Comments (3)', 'Complete task'])
    await button(name).click();
  expect(done).toEqual([
    { __tpe: 'UserSingle', userId: eva },
    { __tpe: 'ContactSingle', contactId },
    { __tpe: 'SelectFile', file },
    { __tpe: 'TaskComments', taskId: task.id },
    { __tpe: 'MakeComplete' },
  ]);
});

test('does not offer to complete a closed task', async () => {
  show({ result: [noon, call] });
  await expect.element(page.getByText('Task closed')).toBeVisible();
  await expect.element(button('Complete task')).not.toBeInTheDocument();
  await expect.element(button(/Comments/)).not.toBeInTheDocument();
});
