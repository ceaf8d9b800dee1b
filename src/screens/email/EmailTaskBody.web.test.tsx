import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { mountInSession } from '../../../test/inSession';
import { change, changeField, withEntry } from '../../core/change';
import { Deferred, Effect } from '../../effect';
import type { CommunicationEndPoint } from '../../messages/communication/CommunicationEndPoint';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import type { EmailPreview } from '../../messages/email/EmailPreview';
import type { AddressBookId, CommunicationMessageId, ContactId, CxId, TaskId, UserId } from '../../messages/shared/Ids';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import { EmailTaskBody } from './EmailTaskBody';

beforeEach(() => void vi.spyOn(console, 'warn').mockImplementation(() => {}));

const taskId = 'task' as TaskId;
const account = { __tpe: 'EmailGatewaySource', gwId: 'g', account: 'care@example.com' } as const;
const writer = (userId: string) => ({ __tpe: 'UserEndPoint', userId, source: account }) as CommunicationEndPoint;
const customer = (contactId: string) =>
  ({
    __tpe: 'ContactEndPoint',
    contactId,
    abId: 'book',
    source: { __tpe: 'EmailSource', email: `${contactId}@example.com` },
  }) as CommunicationEndPoint;
const preview = (mailId: string, from: CommunicationEndPoint, more: Partial<EmailPreview> = {}): EmailPreview => ({
  mailId: mailId as CommunicationMessageId,
  sent: new Date(2025, 2, 9).getTime(),
  subject: `Subject of ${mailId}`,
  preview: 'Dear all',
  from,
  hashTags: [],
  ...more,
});
const sendState = { __tpe: 'SendOk', at: 0 } as const;
const sendFailed = { __tpe: 'SendFailed', err: { __tpe: 'InvalidEmail', mail: 'x@' }, at: 0 } as never;

/** Shows a thread of e-mails from a fake server. Tests can change its responses. `asked` lists the requests. */
const show = (previews: readonly EmailPreview[], reads: readonly string[] = []) => {
  const server = { previews, reads, down: false, answers: Effect.void, asked: [] as string[], lost: '' };
  const answer = <A,>(what: string, give: () => A) =>
    Effect.suspend(() => {
      server.asked.push(what);
      const isLost = server.lost !== '' && what.startsWith(server.lost);
      const given = server.down || isLost ? Effect.fail({ reason: 'Unanswered', message: '' }) : Effect.succeed(give());
      return Effect.andThen(server.answers, given);
    });
  const pressed: string[] = [];
  const session = mountInSession(
    <EmailTaskBody
      taskId={taskId}
      users={
        new Map([
          [
            'petr' as UserId,
            { ...UserInfoSyntax.makeInvitedUser('petr' as UserId, ''), firstName: 'Petr', lastName: 'Novák' },
          ],
        ])
      }
      currentUserId={'me' as UserId}
      addressBookId={'book' as AddressBookId}
      signal={(mailId) => Effect.sync(() => pressed.push(mailId))}
    />,
    {
      runtime: {
        routing: {
          email: {
            emailConversation: () => answer('thread', () => server.previews),
            emailReads: () => answer('reads', () => server.reads),
          },
        },
        addressBook: {
          getContacts: (_: unknown, ids: readonly ContactId[]) =>
            answer(`contacts ${ids}`, () =>
              ids
                .filter((id) => id !== 'gone')
                .map((id) => ({ ...ContactSyntax.blankContact(id), tpe: { __tpe: 'Group', name: `Firm ${id}` } })),
            ),
        },
      },
    },
  );
  return { server, pressed, session };
};
const rows = () =>
  page
    .getByRole('button')
    .elements()
    .map((row) => row.textContent);
const row = (name: string | RegExp) => page.getByRole('button', { name });

test('shows who wrote each e-mail, which ones are unread, and which were not sent', async () => {
  const { server, pressed } = show(
    [
      preview('m1', customer('c1'), { hasAttachment: 0 }),
      preview('m2', writer('me'), { sendState: sendFailed }),
      preview('m3', writer('petr'), { sendState }),
      preview('m4', customer('gone')),
    ],
    ['m2', 'm3', 'm4'],
  );
  await expect
    .element(row(/Received With attachment Unread Firm c1 03\/09\/2025 Subject of m1 Dear all/))
    .toBeVisible();
  await expect
    .element(row(/^Sent Me .* Subject of m2 Not sent. This e-mail address is not valid: x@ Dear all/))
    .toBeVisible();
  await expect.element(row(/^Sent Petr Novák/)).toBeVisible();
  await expect.element(row(/^Received gone@example.com/)).toBeVisible();
  await row(/m3/).click();
  expect(pressed).toEqual(['m3']);
  expect(server.asked.filter((what) => what.startsWith('contacts'))).toEqual(['contacts c1,gone']);
});

test('shows the addresses of senders whose contacts failed to load, and their names after a retry', async () => {
  const { server } = show([preview('m1', customer('c1'))]);
  server.lost = 'contacts';
  await expect.element(row(/^Received Unread c1@example.com/)).toBeVisible();
  server.lost = '';
  await expect.element(row(/^Received Unread Firm c1/)).toBeVisible();
  expect(server.asked.filter((what) => what.startsWith('contacts'))).toEqual(['contacts c1', 'contacts c1']);
});

test('reloads the thread after a push message or a reconnect, and keeps the old rows if that fails', async () => {
  const { server, session } = show([preview('m1', writer('me'))]);
  await expect.element(row(/Unread/)).toBeVisible();
  const push = (task: Partial<ClientUserTask>) =>
    session.state
      .part('tasks')
      .update((tasks) =>
        changeField(tasks, 'details', (details) => withEntry(details, taskId, { task: task as ClientUserTask })),
      );
  server.previews = [preview('m2', writer('petr')), ...server.previews];
  server.reads = ['m1'];
  await Effect.runPromise(push({ label: 'Answered' }));
  await expect.poll(rows).toHaveLength(2);
  await expect.element(row(/m1/)).not.toHaveAccessibleName(/Unread/);

  const answers = Deferred.makeUnsafe<void>();
  server.answers = Deferred.await(answers);
  server.asked = [];
  await Effect.runPromise(push({ label: 'Changed' }));
  await expect.poll(() => server.asked).toEqual(['thread']);
  for (const label of ['once', 'twice', 'three times']) await Effect.runPromise(push({ label }));
  await Effect.runPromise(Deferred.succeed(answers, undefined));
  await expect.poll(() => server.asked).toEqual(['thread', 'reads', 'thread', 'reads']);

  server.down = true;
  server.asked = [];
  await Effect.runPromise(session.state.update((state) => change(state, { connectionId: 'cx' as CxId })));
  await expect.poll(() => server.asked).toEqual(['thread', 'reads']);
  expect(rows()).toHaveLength(2);
});

test('reports a thread that could not be loaded, and lets the user retry', async () => {
  const { server } = show([preview('m1', writer('me'))]);
  server.down = true;
  await page.getByRole('button', { name: 'Try again' }).click();
  server.down = false;
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect.element(row(/m1/)).toBeVisible();
});
