import { afterAll, beforeAll, expect, test } from 'vitest';
import { Effect } from '../src/effect';
import * as ContactQuerySyntax from '../src/messages/contact/ContactQuerySyntax';
import type { MailSendRequest } from '../src/messages/email/MailSendRequest';
import type { AssignableTo } from '../src/messages/shared/AssignableTo';
import type { E164 } from '../src/messages/shared/Ids';
import type { ClientUserTask } from '../src/messages/task/ClientUserTask';
import * as TaskQuerySyntax from '../src/messages/task/TaskQuerySyntax';
import { taskDefaults } from '../src/messages/task/taskDefaults';
import * as UserInfoSyntax from '../src/messages/user/UserInfoSyntax';
import type { OpenedServer } from './client';
import { auxes, ccId, skillSet, tag, teams, workspaces } from './company/configuration';
import { mailAccounts } from './company/gateways';
import { newId } from './company/newId';
import { startStandin } from './standin';
import { signIn, type TestClient } from './testClient';

const run = Effect.runPromise;
/** Resolves with the message of the failure, or with "done". */
const refusalOf = (operation: Effect.Effect<unknown, { readonly message: string }>) =>
  run(Effect.match(operation, { onFailure: ({ message }) => message, onSuccess: () => 'done' }));

let server: OpenedServer;
let ann: TestClient;
let jana: TestClient;
let petr: TestClient;
beforeAll(async () => {
  server = await startStandin();
  [ann, jana, petr] = await Promise.all([signIn(server), signIn(server, 'jana'), signIn(server, 'petr')]);
});
afterAll(() => server.kill());

const findTask = async (fullText: string) => {
  const { result } = await run(
    ann.routing.task.queryTasks(undefined, { query: { ...TaskQuerySyntax.empty, fullText }, count: 9 }),
  );
  return result[0]!;
};
const findContact = async (fullText: string) => {
  const query = { ...ContactQuerySyntax.empty, fullText };
  return (await run(ann.routing.addressBook.queryContacts(ccId, { query, count: 9 }))).result[0]!;
};

test('adds a new task to the list of its assignee, and removes the task when it is completed', async () => {
  const query = { ...TaskQuerySyntax.empty, seq: 7, assignedTo: new Set([ann.userId]), completed: 'Others' } as const;
  await run(ann.routing.task.monitorTask(undefined, ann.cxId, query));
  const wanted: ClientUserTask = {
    ...taskDefaults,
    id: newId(),
    label: 'Water the plants',
    owner: { __tpe: 'UserRequestOwner', userId: jana.userId },
    assignee: { __tpe: 'Assigned', userId: ann.userId },
    due: { due: Date.now() + 3_600_000 },
    tpe: { __tpe: 'CommonTask', requireConfirm: false, endOfDay: false },
  };
  const care = workspaces.care.id;
  const { id: taskId } = await run(jana.routing.task.createTask(care, { task: wanted, linked: [] }));
  await expect
    .poll(() => ann.messagesOfType('UpdateTask'))
    .toMatchObject([{ taskId, updateQuery: 7, task: { workspaceId: care } }]);
  await expect
    .poll(() => ann.messagesOfType('UserClientNotification'))
    .toMatchObject([{ tpe: { __tpe: 'TaskCreated', taskId } }]);

  const complete = ann.routing.task.completeTask(care, taskId, { hashTags: new Set([tag('call-again')]) });
  await run(complete);
  await expect.poll(() => ann.messagesOfType('RemoveFromQuery')).toMatchObject([{ taskId, query: 7 }]);
  expect(ann.messagesOfType('UpdateTask').at(-1)).toMatchObject({
    updateQuery: 7,
    task: { label: 'Call again', linked: new Set([taskId]) },
  });
  await expect
    .poll(() => jana.messagesOfType('UserClientNotification').at(-1))
    .toMatchObject({ tpe: { update: { __tpe: 'CloseTask' } } });
  expect(petr.messagesOfType('UpdateTask')).toEqual([]);
  expect(await refusalOf(complete)).toContain('409');
  expect(
    await refusalOf(ann.routing.task.completeTask(workspaces.support.id, taskId, { hashTags: new Set() })),
  ).toContain('404');
  expect(await refusalOf(jana.routing.task.monitorTask(undefined, ann.cxId, query))).toContain('404');
});

test('shows a task to its assignee even if they are not in its workspace', async () => {
  const assignee = { __tpe: 'Assigned', userId: petr.userId } as const;
  const owner = { __tpe: 'UserRequestOwner', userId: ann.userId } as const;
  const tpe = { __tpe: 'CommonTask', requireConfirm: false, endOfDay: false } as const;
  const wanted: ClientUserTask = {
    ...taskDefaults,
    id: newId(),
    label: 'Help',
    owner,
    assignee,
    due: { due: Date.now() },
    tpe,
  };
  await run(ann.routing.task.createTask(workspaces.care.id, { task: wanted, linked: [] }));
  await expect
    .poll(() => petr.messagesOfType('UserClientNotification').at(-1))
    .toMatchObject({ tpe: { __tpe: 'TaskCreated', taskId: wanted.id } });
  expect(await run(petr.routing.task.taskDetails(workspaces.support.id, [wanted.id]))).toHaveLength(1);
});

test.each<[string, () => AssignableTo]>([
  ['colleagues', () => ({ __tpe: 'Users', users: new Set([jana.userId, petr.userId]) })],
  ['a skill', () => ({ __tpe: 'Skills', skill: skillSet(['installation']) })],
  ['a team', () => ({ __tpe: 'Teams', teams: new Set([teams.support.id]) })],
])('lets users outside the workspace see a task that is offered to %s', async (_, offeredTo) => {
  const wanted: ClientUserTask = {
    ...taskDefaults,
    ...{ id: newId(), label: 'Who can help?', due: { due: Date.now() }, assignableTo: offeredTo() },
    owner: { __tpe: 'UserRequestOwner', userId: ann.userId },
    tpe: { __tpe: 'CommonTask', requireConfirm: false, endOfDay: false },
  };
  await run(ann.routing.task.createTask(workspaces.care.id, { task: wanted, linked: [] }));
  expect(await run(petr.routing.task.taskDetails(workspaces.support.id, [wanted.id]))).toHaveLength(1);
});

test('notifies users about a task offered to them, until somebody has taken it', async () => {
  const wanted: ClientUserTask = {
    ...taskDefaults,
    ...{ id: newId(), label: 'Who has an hour?', due: { due: Date.now() } },
    assignableTo: { __tpe: 'Users', users: new Set([jana.userId, petr.userId]) },
    owner: { __tpe: 'UserRequestOwner', userId: ann.userId },
    tpe: { __tpe: 'CommonTask', requireConfirm: false, endOfDay: false },
  };
  const newsTo = (client: TestClient) =>
    client
      .messagesOfType('UserClientNotification')
      .flatMap(({ tpe }) => ('taskId' in tpe && tpe.taskId === wanted.id ? tpe.__tpe : []));
  await run(ann.routing.task.createTask(undefined, { task: wanted, linked: [] }));
  await run(petr.routing.task.assign(wanted.id, wanted.due.due));
  const content = { __tpe: 'ClientTextContent', content: 'Thank you', isPrivate: false } as const;
  await run(ann.routing.task.addComment(undefined, wanted.id, [content, newId()]));
  await expect.poll(() => newsTo(petr)).toEqual(['TaskCreated', 'CommentAppended']);
  expect(newsTo(jana)).toEqual(['TaskCreated', 'TaskUpdated']);
});

test('assigns a free task to only one of two users who take it at the same time', async () => {
  const { id, due } = await findTask('Complaint about a late delivery');
  const answers = await Promise.all([jana, petr].map(({ routing }) => refusalOf(routing.task.assign(id, due.due))));
  expect([...answers].sort()).toEqual([expect.stringContaining('409'), 'done']);
});

test('pushes each comment once to clients that have the task open', async () => {
  const { id, workspaceId, lastComment } = await findTask('Replace the router at Hotel Morava');
  await run(petr.routing.task.openTaskStream(workspaceId, petr.cxId, id));
  const localId = newId();
  const content = { __tpe: 'ClientTextContent', content: 'Is it there?', isPrivate: false } as const;
  for (let times = 0; times < 2; times++) await run(ann.routing.task.addComment(workspaceId, id, [content, localId]));
  await expect
    .poll(() => petr.messagesOfType('TaskCommented'))
    .toMatchObject([{ comment: { content, localId }, commentIdx: lastComment + 1 }]);
  expect(jana.messagesOfType('TaskCommented')).toEqual([]);

  await run(petr.routing.task.closeTaskStream(petr.cxId));
  await run(ann.routing.task.addComment(workspaceId, id, [content, newId()]));
  await expect
    .poll(() => petr.messagesOfType('UserClientNotification').at(-1))
    .toMatchObject({ tpe: { __tpe: 'CommentAppended' } });
  expect(petr.messagesOfType('TaskCommented')).toHaveLength(1);
});

test('pushes messages, typing and read marks of a private chat to the other user, not to outsiders', async () => {
  const [annsRoom, janasRoom] = [
    { __tpe: 'UserPrivateRoom', from: ann.userId, to: jana.userId } as const,
    { __tpe: 'UserPrivateRoom', from: jana.userId, to: ann.userId } as const,
  ];
  const clientId = newId<'ClientRoomMessage'>();
  await run(ann.routing.messaging.typing(annsRoom));
  await run(ann.routing.messaging.sendText(annsRoom, clientId, 'Hello'));
  await expect
    .poll(() => jana.messagesOfType('MessagePublished'))
    .toMatchObject([{ clientId, msg: { roomId: annsRoom } }]);
  expect(jana.messagesOfType('UserTyping')).toEqual([{ __tpe: 'UserTyping', roomId: annsRoom, userId: ann.userId }]);
  const { msg } = jana.messagesOfType('MessagePublished')[0]!;
  await run(jana.routing.messaging.markRead(janasRoom, msg.id));
  const read = { __tpe: 'PrivateMessageRead', from: ann.userId, by: jana.userId, lastMessageId: msg.id };
  await expect.poll(() => ann.messagesOfType('PrivateMessageRead')).toEqual([read]);
  expect([ann.messagesOfType('UserTyping'), petr.messagesOfType('MessagePublished')]).toEqual([[], []]);
});

test('lets an invited user join a room, and refuses others', async () => {
  const { room, label } = ann.messagesOfType('UserInvited')[0]!;
  const inRoom = { __tpe: 'SubscribedRoom', room } as const;
  expect(await refusalOf(ann.routing.messaging.history(inRoom, undefined, 20))).toContain('403');
  expect(await refusalOf(jana.routing.messaging.subscribe(room))).toContain('403');
  await run(ann.routing.messaging.subscribe(room));
  await expect.poll(() => ann.messagesOfType('RoomUpdated')).toMatchObject([{ room, label }]);
  await expect
    .poll(() => petr.messagesOfType('UserSubscriptionChanged'))
    .toMatchObject([{ userId: ann.userId, subscribed: true }]);
  expect(await run(ann.routing.messaging.history(inRoom, undefined, 20))).not.toEqual([]);
});

test('pushes changes of a contact to clients that have it open, and refuses an outdated edit', async () => {
  const { id: contactId, phoneNumbers, tpe } = await findContact('whitfield');
  const { addressBook } = ann.routing;
  await run(jana.routing.addressBook.monitorContacts(jana.cxId, { contacts: new Set([[ccId, contactId]]) }));
  const first = [phoneNumbers[0]!.tpe, phoneNumbers[0]!.phone] as const;
  const second = [{ __tpe: 'Fixed' }, '+442079460999'] as const;
  const renamed = { __tpe: 'Person', firstName: 'Sarah', lastName: 'Wood' } as const;
  const edit = addressBook.updateContact(ccId, {
    contactId,
    updates: [
      { __tpe: 'ContactTypeUpdate', current: tpe, update: renamed },
      { __tpe: 'ContactPhoneNumberUpdate', update: second, idx: 0 },
      { __tpe: 'ContactPhoneNumberUpdate', current: first },
    ],
  });
  expect(await run(edit)).toBe(2n);
  await expect
    .poll(() => jana.receivedMessages.filter((message) => 'update' in message && 'abId' in message))
    .toMatchObject([
      { contactId, update: { field: { __tpe: 'TypeUpdated', tpe: renamed } } },
      { update: { field: { numbers: [{ phone: second[1] }, ...phoneNumbers.slice(1)] } } },
    ]);
  expect(await refusalOf(edit)).toContain('409');
  const { result } = await run(addressBook.contactUpdateHistory(contactId, ccId, { query: {}, count: 3 }));
  expect(result.map(([, change, by]) => ['R' in change && change.R.__tpe, by])).toEqual([
    ['UpdateContactPhoneNumber', ann.userId],
    ['UpdateContactPhoneNumber', ann.userId],
    ['UpdateContactType', ann.userId],
  ]);
});

test("changes a contact's e-mail address even if a user with this address was invited in the meantime", async () => {
  const { id: contactId, emails } = await findContact('krejcarova');
  const { tpe, email } = emails[0]!;
  await run(ann.routing.user.createUser(UserInfoSyntax.makeInvitedUser(newId(), email)));
  const update = { __tpe: 'ContactEmailUpdate', current: [tpe, email], update: [tpe, 'new@example.com'] } as const;
  const edit = ann.routing.addressBook.updateContact(ccId, { contactId, updates: [update] });
  expect(await refusalOf(edit)).toBe('done');
  expect(await refusalOf(edit)).toContain('409');
});

test('pushes a new note to clients that have the contact open, and lets only its author edit it', async () => {
  const { id: contactId } = await findContact('krejcarova');
  await run(petr.routing.addressBook.monitorContacts(petr.cxId, { contacts: new Set([[ccId, contactId]]) }));
  const localId = newId<'Note'>();
  const note = { textContent: { content: 'Closed on Wednesdays.', isPrivate: false }, hashTags: new Set([tag('vip')]) };
  const noteId = await run(ann.routing.addressBook.createTextNote(contactId, ccId, localId, note));
  await expect
    .poll(() => petr.receivedMessages.filter((message) => 'contactId' in message))
    .toMatchObject([{ contactId, update: { __tpe: 'NoteUpdated', localId, note: { by: ann.userId, content: note } } }]);
  const change = ({ routing }: TestClient) =>
    refusalOf(routing.addressBook.putNote(contactId, ccId, newId(), noteId as typeof localId, undefined, note));
  expect([await change(ann), await change(petr)]).toEqual(['done', expect.stringContaining('403')]);
  // A retry after a lost response creates no second note.
  expect(await run(ann.routing.addressBook.createTextNote(contactId, ccId, localId, note))).toBe(noteId);
});

test('returns new ids only for the added files of a task, and serves each file once it is uploaded', async () => {
  const { id, due, files } = await findTask('Offer for the school');
  const file = { fileName: 'plan.txt', mimeType: 'text/plain', size: 5, fileId: newId<'FileContent'>() };
  const update = { __tpe: 'UpdateFiles', files: [...files, file] } as const;
  const expected = await run(ann.routing.task.editTask(undefined, id, [update]));
  expect([...expected.keys()]).toEqual([files.length]);
  const fileId = expected.get(files.length)!;
  const others = [...files, { ...file, fileId }, { ...file, fileId: newId<'FileContent'>() }];
  const next = await run(petr.routing.task.editTask(undefined, id, [{ __tpe: 'UpdateFiles', files: others }]));
  expect([...next.keys()]).toEqual([files.length + 1]);
  const headers = {
    Authorization: `srp6a token=${ann.token}`,
    'Content-Disposition': 'attachment; filename="plan.txt"',
    'Content-Type': 'text/plain',
  };
  expect((await petr.download(`/task/file/${fileId}/stream`)).status).toBe(404);
  await fetch(`${server.url}/task/${id}/${due.due}/file/${fileId}`, { method: 'POST', headers, body: 'hello' });
  expect(await petr.download(`/task/file/${fileId}/stream`)).toEqual({ status: 200, size: 5 });
});

test('pushes an update when a message to a customer is sent, and another when it is delivered', async () => {
  const { id, tpe } = await findTask('order 4802');
  if (tpe.__tpe !== 'ChatTask' || tpe.tpe.__tpe !== 'MessengerChat') throw new Error('Not a messenger task');
  const { chatRoom } = tpe.tpe;
  await run(jana.routing.task.openTaskStream(undefined, jana.cxId, id));
  const localId = newId<'CommunicationMessage'>();
  const context = { __tpe: 'MessengerConversation', chatRoom, messageType: 'Response' } as const;
  const message = { context, messageText: 'It comes today.', attachments: new Set([]), localId };
  const messageId = await run(ann.routing.messenger.sendMessage(tpe.gwId, message));
  const firstUpdates = () =>
    jana
      .messagesOfType('TaskCommunicationUpdated')
      .map(({ update }) => update)
      .slice(0, 3);
  await expect.poll(firstUpdates).toMatchObject([
    { __tpe: 'MessageAppended', messageId, localId },
    { __tpe: 'MessageStateUpdated', messageId },
    { __tpe: 'OtherPartyDelivered', messageId },
  ]);
  const [stored] = await run(jana.routing.messenger.getMessages(chatRoom, [messageId]));
  expect(stored).toMatchObject({ messageText: 'It comes today.', state: { __tpe: 'SentSuccessfully' } });
});

test('adds a reply to its e-mail thread, and quotes the previous e-mail', async () => {
  const { id: taskId } = await findTask('Internet drops every evening');
  const [latest] = await run(ann.routing.email.emailConversation(taskId));
  const { gwId: gw, address: from } = mailAccounts[0]!;
  const request: MailSendRequest = {
    ...{ from, gw, plaintextBody: 'The new router <3 is on its way.', subject: 'Re: Internet drops every evening' },
    ...{ to: ['sarah@blackwood.example'], cc: [], bcc: [], attachments: [], mailAttachments: [] },
    previousMail: { messageId: latest!.mailId, blockQuote: true, attachments: false, forward: false },
    locale: 'en_US',
    addSignature: true,
  };
  expect(await run(ann.routing.email.sendEmail(taskId, request))).toBeUndefined();
  const [sent] = await run(ann.routing.email.emailConversation(taskId));
  expect(sent).toMatchObject({ preview: expect.stringContaining('is on its way'), from: { userId: ann.userId } });
  const plaintextBody = 'Patience, please. '.repeat(20);
  expect(await run(ann.routing.email.sendEmail(taskId, { ...request, plaintextBody }))).toBeUndefined();
  const [long] = await run(ann.routing.email.emailConversation(taskId));
  expect(long?.preview).toMatch(/^(Patience, please. )+(Patience, )?…$/);
  const { emailMessageBody } = await run(ann.routing.email.emailDetail(sent!.mailId, taskId));
  expect(emailMessageBody).toMatchObject({
    body: expect.stringMatching(/router &lt;3 .*Jasan.*<blockquote>.*yesterday/s),
  });

  expect(await run(petr.routing.email.sendEmail(taskId, request))).toEqual({ __tpe: 'DoesNotHaveSkill' });
  const silent = { ...request, plaintextBody: ' ' };
  expect(await run(ann.routing.email.sendEmail(taskId, silent))).toEqual({ __tpe: 'CouldNotProcessBody' });
  const nobody = { ...request, to: [] };
  expect(await run(ann.routing.email.sendEmail(taskId, nobody))).toEqual({ __tpe: 'NoDestination' });
});

test('does not let the styles of a quoted e-mail affect the reply', async () => {
  const { id: taskId } = await findTask('Jaro u moře');
  const [newsletter] = await run(ann.routing.email.emailConversation(taskId));
  const { gwId: gw, address: from } = mailAccounts[0]!;
  const request: MailSendRequest = {
    ...{ from, gw, plaintextBody: 'No, thank you.', subject: 'Re: Jaro u moře', locale: 'en_US', addSignature: false },
    ...{ to: ['lenka.majerova@majak.example'], cc: [], bcc: [], attachments: [], mailAttachments: [] },
    previousMail: { messageId: newsletter!.mailId, blockQuote: true, attachments: false, forward: false },
  };
  await run(ann.routing.email.sendEmail(taskId, request));
  const [sent] = await run(ann.routing.email.emailConversation(taskId));
  const { emailMessageBody } = await run(ann.routing.email.emailDetail(sent!.mailId, taskId));
  const { body } = emailMessageBody as { readonly body: string };
  expect(body).toContain('blockquote { margin: 0; background: #e8f0f2');
  expect(body).not.toMatch(/<\/?(body|html)|body \{/);
});

test('pushes state changes to everyone, and lets team leaders, not agents, change the state of others', async () => {
  const { lunch } = auxes;
  await run(jana.routing.user.setAux(undefined, lunch.id));
  await expect
    .poll(() => petr.messagesOfType('UserStateUpdated'))
    .toMatchObject([{ userId: jana.userId, state: { auxId: lunch.id } }]);
  // The initial state already included Jana's time in her workspace, so the update adds only the time since then.
  const [atFirst] = petr
    .messagesOfType('ActiveUsers')
    .flatMap((message) => ('workspaceUsages' in message ? [message.workspaceUsages] : []));
  const timeThere = (usage?: ReadonlyMap<unknown, number>) => usage?.get(workspaces.care.id) ?? 0;
  const added =
    timeThere(petr.messagesOfType('UserStateUpdated')[0]!.workspaceUsage) - timeThere(atFirst?.get(jana.userId));
  expect(added).toBeLessThan(60_000);
  expect(await refusalOf(petr.routing.user.setAux(jana.userId, auxes.break.id))).toContain('403');
  expect(await refusalOf(ann.routing.user.setWorkspace(jana.userId, workspaces.care.id))).toBe('done');
});

test('shows the tasks of a workspace to users who start to work there', async () => {
  const petr = await signIn(server, 'petr');
  const [configuration] = petr.messagesOfType('AuxConfigUpdate');
  const labels = async () => {
    const page = { query: { ...TaskQuerySyntax.empty, fullText: 'nabídka telefonů' }, count: 9 };
    return (await run(petr.routing.task.queryTasks(undefined, page))).result.map(({ label }) => label);
  };
  expect(await labels()).toEqual([]);
  for (const id of configuration!.workspaces.keys()) await run(petr.routing.user.setWorkspace(undefined, id));
  expect(await labels()).toEqual(['Nabídka kancelářských telefonů']);
});

test('lets team leaders invite users, who can then sign in, and refuses invitations by agents', async () => {
  const guest = UserInfoSyntax.makeInvitedUser(newId(), 'maria@example.com');
  expect(await run(petr.routing.user.createUser(guest))).toEqual({ __tpe: 'Unauthorized' });
  expect(await run(ann.routing.user.createUser(guest))).toMatchObject({ __tpe: 'UserCreatedSuccessfully' });
  const taken = UserInfoSyntax.makeInvitedUser(newId(), 'petr@example.com');
  expect(await run(ann.routing.user.createUser(taken))).toEqual({ __tpe: 'UserNameConflict' });
  const names = () =>
    ann
      .messagesOfType('InvitedUsers')
      .at(-1)
      ?.invited.map(([{ userName }]) => userName);
  await expect.poll(names).toContain('maria@example.com');
  await signIn(server, 'maria');
  await expect.poll(names).not.toContain('maria@example.com');
  expect(petr.messagesOfType('InvitedUsers')).toEqual([]);
});

test("refuses blank and invalid values, which the app's own forms do not send", async () => {
  const { addressBook, call, messaging, notification, task, user } = ann.routing;
  const [{ id: taskId }, contact] = [await findTask('Internet drops every evening'), await findContact('krejcarova')];
  const room = { __tpe: 'UserPrivateRoom', from: ann.userId, to: petr.userId } as const;
  const textContent = { content: ' ', isPrivate: false };
  const nobody = { phoneNumbers: [], emails: [], relation: new Set([]), skills: new Set([]), hashTags: new Map() };
  const unknown = { ...nobody, tpe: { __tpe: 'Anonymous', phone: true } } as const;
  const nameless = { __tpe: 'Person', firstName: ' ', lastName: '' } as const;
  const asked = {
    message: messaging.sendText(room, newId(), '\n'),
    comment: task.addComment(undefined, taskId, [{ __tpe: 'ClientTextContent', ...textContent }, newId()]),
    note: addressBook.createTextNote(contact.id, ccId, newId(), { textContent, hashTags: new Set([]) }),
    'name of a task': task.editTask(undefined, taskId, [{ __tpe: 'UpdateLabel', label: '' }]),
    'e-mail address of a user': user.createUser(UserInfoSyntax.makeInvitedUser(newId(), 'maria')),
    'way to a contact': addressBook.createContact(ccId, unknown),
    'number of a contact': addressBook.createContact(ccId, {
      ...unknown,
      phoneNumbers: [[{ __tpe: 'Mobile' }, 'abc']],
    }),
    'address of a contact': addressBook.createContact(ccId, { ...unknown, emails: [[{ __tpe: 'Work' }, 'abc@']] }),
    'name of a contact': addressBook.updateContact(ccId, {
      contactId: contact.id,
      updates: [{ __tpe: 'ContactTypeUpdate', current: contact.tpe, update: nameless }],
    }),
    'number to dial': call.dial({
      target: { __tpe: 'E164NumberTarget', number: 'abc' as E164 },
      ...{ skills: new Set([]), hashTags: [] },
    }),
    messages: messaging.history(room, undefined, 0),
    comments: task.commentHistory(undefined, taskId, undefined, 0),
    notifications: notification.newest(0),
  };
  const answers = Object.entries(asked).map(async ([what, operation]) => [what, await refusalOf(operation)] as const);
  const accepted = (await Promise.all(answers)).filter(([, answer]) => !/\b40[04]\b/.test(answer));
  expect(accepted).toEqual([]);
});

test('lets every user see who is on the phone, and adds calls to the history of the contact', async () => {
  const number = '+420601999888' as E164;
  const request = { target: { __tpe: 'E164NumberTarget', number }, skills: new Set([]), hashTags: [] } as const;
  const sessionId = await run(ann.routing.call.dial(request));
  const onThePhone = () => petr.messagesOfType('MobileOffHooks').at(-1)?.offHookUsers.has(ann.userId);
  await expect.poll(onThePhone).toBe(true);
  expect(await refusalOf(petr.routing.call.release(sessionId))).toContain('403');
  await run(ann.routing.call.release(sessionId));
  await expect.poll(onThePhone).toBe(false);
  const { id } = await findContact('601999888');
  const page = { query: { withRelated: false }, count: 5 };
  expect(await run(ann.routing.addressBook.taskHistory(id, ccId, page))).toMatchObject({
    result: [{ tpe: { __tpe: 'CallSessionTask' }, result: [expect.any(Number), { __tpe: 'CallTaskCompleted' }] }],
  });
});

test('marks notifications as seen in all windows of a user', async () => {
  const other = await signIn(server);
  const [newest] = await run(ann.routing.notification.newest(1));
  await run(ann.routing.notification.markAllSeen(newest!.notificationId));
  const seen = { __tpe: 'UserSeenNotification', notificationId: newest!.notificationId, seenBefore: true };
  await expect.poll(() => other.messagesOfType('UserSeenNotification')).toEqual([seen]);
  const third = await signIn(server);
  expect(third.messagesOfType('UnSeenCountUpdated')).toMatchObject([{ count: 0, lastFullAck: newest!.notificationId }]);
});
