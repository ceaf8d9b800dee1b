import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { compareIds } from '../src/core/Id';
import { Effect } from '../src/effect';
import { normalize, phoneNumberRules } from '../src/messages/call/phoneNumbers';
import type { Contact } from '../src/messages/contact/Contact';
import * as ContactQuerySyntax from '../src/messages/contact/ContactQuerySyntax';
import * as MailAccountSyntax from '../src/messages/gateway/MailAccountSyntax';
import type { ContactId } from '../src/messages/shared/Ids';
import * as TaskRequestOwnerSyntax from '../src/messages/shared/TaskRequestOwnerSyntax';
import * as TaskAssigneeSyntax from '../src/messages/task/TaskAssigneeSyntax';
import * as TaskQuerySyntax from '../src/messages/task/TaskQuerySyntax';
import type { OpenedServer } from './client';
import { ccId } from './company/configuration';
import { createCompany } from './company/sample';
import { startStandin } from './standin';
import { signIn, type TestClient } from './testClient';

const run = Effect.runPromise;
let server: OpenedServer;
let ann: TestClient;
beforeAll(async () => {
  server = await startStandin();
  ann = await signIn(server);
});
afterAll(() => server.kill());

/** Loads all pages of a query. */
const loadAllPages = async <Item, Query>(
  ask: (
    query: { readonly query: Query; readonly count: number } | { readonly page: string; readonly count: number },
  ) => Effect.Effect<{ readonly result: readonly Item[]; readonly next?: string }, unknown>,
  query: Query,
) => {
  const items: Item[] = [];
  let page = await run(ask({ query, count: 40 }));
  for (;;) {
    items.push(...page.result);
    if (page.next === undefined) return items;
    page = await run(ask({ page: page.next, count: 40 }));
  }
};

test('sends a new client its connection id, then the initial state, in messages that the app can read', () => {
  expect(ann.unreadable).toEqual([]);
  const names = ann.receivedMessages.map((message) => ('__tpe' in message ? message.__tpe : 'ConnectionId'));
  expect([...new Set(names)]).toEqual([
    'ConnectionId',
    'UserProfileUpdate',
    'RegionUpdate',
    'SkillConfigUpdate',
    'AuxConfigUpdate',
    'HashTagConfigUpdate',
    'ActiveTeams',
    'ActiveUsers',
    'InvitedUsers',
    'MobileOffHooks',
    'MailGateway',
    'MailgunGateway',
    'ChatGateway',
    'MessagingStateUpdate',
    'UserInvited',
    'UnSeenCountUpdated',
    'SavedTaskQuery',
    'AllSent',
  ]);
  const gateways = [...ann.messagesOfType('MailGateway'), ...ann.messagesOfType('MailgunGateway')];
  const accounts = MailAccountSyntax.validAccountsForUser(gateways, ann.messagesOfType('UserProfileUpdate')[0]!.user);
  expect(accounts.map(([, address]) => address)).toEqual([
    'care@example.com',
    'complaints@example.com',
    'billing@example.com',
  ]);
});

test('returns the people, comments, e-mails, messages and files of every task that Ann may see', async () => {
  const { addressBook, email, messenger, task } = ann.routing;
  const users = new Set(
    ann.messagesOfType('ActiveUsers').flatMap((message) => ('users' in message ? [...message.users.keys()] : [])),
  );
  const tasks = await loadAllPages((page) => task.queryTasks(undefined, page), TaskQuerySyntax.empty);
  expect(new Set(tasks.map(({ tpe }) => tpe.__tpe)).size).toBe(13);

  const files = tasks.flatMap((one) =>
    one.files.map(({ fileId, size }): readonly [string, number] => [`/task/file/${fileId}/stream`, size]),
  );
  const customers = new Set<ContactId>();
  for (const { id, tpe, owner, assignee, lastComment, workspaceId } of tasks) {
    const customer = TaskRequestOwnerSyntax.contactId(owner);
    if (customer) customers.add(customer);
    for (const userId of [TaskRequestOwnerSyntax.userId(owner), TaskAssigneeSyntax.user(assignee)]) {
      if (userId) expect(users).toContain(userId);
    }
    if (lastComment > 0) {
      const comments = await run(task.commentHistory(workspaceId, id, undefined, 100));
      expect(comments.map(({ commentIdx }) => commentIdx)).toEqual(
        Array.from({ length: lastComment }, (_, n) => lastComment - n),
      );
    }
    if (tpe.__tpe === 'EmailCommunicationTask') {
      const previews = await run(email.emailConversation(id));
      expect([previews[0]?.mailId, previews.at(-1)?.mailId]).toEqual([tpe.lastMessageId, tpe.firstMessageId]);
      for (const { mailId, hasAttachment = 0, preview } of previews) {
        expect(preview).not.toMatch(/<|&#?\w+;/);
        const { attachments } = await run(email.emailDetail(mailId, id));
        expect(attachments).toHaveLength(hasAttachment);
        for (const { fileId, size } of attachments) files.push([`/email/attachment/${fileId}`, size]);
      }
      await run(email.emailReads(id));
    }
    if (tpe.__tpe === 'ChatTask' && tpe.tpe.__tpe === 'MessengerChat') {
      const { chatRoom } = tpe.tpe;
      const query = { __tpe: 'PagedQuery', newer: false } as const;
      const messages = await loadAllPages((page) => messenger.queryMessages(chatRoom, page), query);
      const own = messages.filter(({ taskId }) => taskId === id).map(({ messageId }) => messageId);
      expect(own.sort(compareIds)[0]).toBe(tpe.firstMessage);
      await run(messenger.getReads(chatRoom));
      for (const { messageId, attachments } of messages) {
        for (const { fileId, data } of attachments) {
          files.push([`/messenger/${chatRoom}/file/${messageId}/${fileId}`, data!.size]);
        }
      }
    }
  }
  expect(await run(addressBook.getContacts(ccId, 'plain', [...customers]))).toHaveLength(customers.size);
  expect(files.length).toBeGreaterThan(10);
  for (const [path, size] of files) expect(await ann.download(path)).toEqual({ status: 200, size });
});

test('returns the history, notes and files of every contact, and only valid phone numbers', async () => {
  await run(phoneNumberRules.load);
  const { addressBook } = ann.routing;
  const query = { ...ContactQuerySyntax.empty, includeDeactivated: true };
  const contacts = await loadAllPages((page) => addressBook.queryContacts(ccId, page), query);
  expect(contacts).toHaveLength(298); // two of the 300 were merged into others
  const known = new Set(contacts.map(({ id }) => id));
  const changes = new Set<string>();
  const open = async ({ id, phoneNumbers, relation }: Contact) => {
    for (const { phone } of phoneNumbers) expect(normalize(phone)).toBe(phone);
    for (const other of relation) expect(known).toContain(other);
    const [history, notes] = await Promise.all([
      loadAllPages((page) => addressBook.contactUpdateHistory(id, ccId, page), {}),
      loadAllPages((page) => addressBook.noteHistory(id, ccId, page), {}),
      loadAllPages((page) => addressBook.taskHistory(id, ccId, page), { withRelated: true }),
    ]);
    expect(history.at(-1)?.[0]).toBe(id);
    for (const [, change] of history) changes.add('R' in change ? change.R.__tpe : 'whole');
    for (const { content } of notes) {
      if (content.__tpe !== 'FileNote') continue;
      const { fileId, size } = content.fileContent;
      expect(await ann.download(`/contact/${id}/${ccId}/note/file/${fileId}/stream`)).toEqual({ status: 200, size });
    }
  };
  for (let n = 0; n < contacts.length; n += 5) await Promise.all(contacts.slice(n, n + 5).map(open));
  expect(changes.size).toBe(12); // eleven types of changes, and entries that contain the whole contact
});

test('returns the messages and files of every chat, and the tasks of the newest notifications', async () => {
  const { messaging, notification, task } = ann.routing;
  const { rooms, privateUnread } = ann.messagesOfType('MessagingStateUpdate')[0]!;
  const chats = [
    ...[...rooms.keys()].map((room) => ({ __tpe: 'SubscribedRoom', room }) as const),
    ...[...privateUnread.keys()].map((to) => ({ __tpe: 'UserPrivateRoom', from: ann.userId, to }) as const),
  ];
  const silent: unknown[] = [];
  for (const chat of chats) {
    const page = await run(messaging.history(chat, undefined, 20));
    if (page.length === 0) silent.push('room' in chat && rooms.get(chat.room)?.label);
    for (const { id, content } of page) {
      if (content.__tpe !== 'ClientFileContent') continue;
      const [kind, name] = 'room' in chat ? ['rooms', chat.room] : ['private', chat.to];
      const file = await ann.download(`/messaging/${kind}/${name}/file/${id}/stream`);
      expect(file).toEqual({ status: 200, size: content.size });
    }
    await run(messaging.reads(chat));
    if (chat.__tpe === 'SubscribedRoom') await run(messaging.members(chat.room));
  }
  expect(silent).toEqual(['Christmas party']);

  const first = await run(notification.newest(20));
  const second = await run(notification.before(first.at(-1)!.notificationId, 20));
  const taskIds = new Set([...first, ...second].map(({ tpe }) => tpe.taskId));
  expect([first.length, second.length]).toEqual([20, 20]);
  expect(await run(task.taskDetails(undefined, [...taskIds]))).toHaveLength(taskIds.size);
});

test('has a user, Filip, without tasks, chats, notifications or saved queries', async () => {
  const filip = await signIn(server, 'filip');
  expect(filip.messagesOfType('UnSeenCountUpdated')).toMatchObject([{ count: 0 }]);
  const { rooms, privateUnread } = filip.messagesOfType('MessagingStateUpdate')[0]!;
  const query = { ...TaskQuerySyntax.empty, assignedTo: new Set([filip.userId]) };
  const tasks = await loadAllPages((page) => filip.routing.task.queryTasks(undefined, page), query);
  const news = await run(filip.routing.notification.newest(20));
  const invitations = [...filip.messagesOfType('UserInvited'), ...filip.messagesOfType('SavedTaskQuery')];
  expect([rooms.size, privateUnread.size, tasks, news, invitations]).toEqual([0, 0, [], [], []]);
});

test('returns the picture of every colleague who has one', async () => {
  const [users] = ann.messagesOfType('ActiveUsers');
  const pictures = await Promise.all(
    [...(users as Extract<typeof users, { readonly users: unknown }>).users.values()].map(async ({ id, avatar }) => [
      avatar !== undefined,
      (await ann.download(`/user/photo/${id}`)).status === 200,
    ]),
  );
  expect(pictures.every(([has, loads]) => has === loads)).toBe(true);
  expect(pictures.filter(([has]) => has).length).toBeGreaterThan(20);
});

test('creates the same users, contacts and task names, and as many overdue tasks, at any time of day', () => {
  const atHour = (hour: number) => {
    vi.useFakeTimers({ toFake: ['Date'], now: new Date().setHours(hour, 1, 0, 0) });
    const { people, tasks, contacts, files } = createCompany();
    const overdue = [...tasks.values()].filter(({ due, result }) => !result && due.due < Date.now());
    const dueBeforeToday = overdue.filter(({ due }) => due.due < new Date().setHours(0, 0, 0, 0));
    const labels = [...tasks.values()].map(({ label }) => label);
    return [[...people.keys()], labels, [...contacts.keys()], files.size, overdue.length, dueBeforeToday.length];
  };
  const [morning, evening] = [atHour(0), atHour(23)];
  vi.useRealTimers();
  expect(evening).toEqual(morning);
});
