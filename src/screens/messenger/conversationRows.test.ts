import { v1 } from 'uuid';
import { expect, test } from 'vitest';
import type { Member } from '../../core/Codec';
import { isDeepEqual } from '../../core/isDeepEqual';
import { morePages } from '../../core/Pages';
import type { MessengerMessage, MessengerMessageState } from '../../messages/communication/MessengerMessage';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import type { CommunicationMessageId, ContactId, FileId, TaskId, UserId } from '../../messages/shared/Ids';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import { taskDefaults } from '../../messages/task/taskDefaults';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import type { PendingMessage } from '../../services/messenger/MessengerState';
import {
  type ConversationRow,
  conversationRows,
  previewRows,
  type RowOptions,
  type ShownConversation,
} from './conversationRows';

type Outgoing = Member<typeof MessengerMessage, 'OutgoingMessengerMessage'>;

/** An id created this many minutes after ten o'clock on a day in March. */
const id = <T extends string>(minute: number, day = 9) =>
  v1({ msecs: new Date(2026, 2, day, 10, minute).getTime() }) as T;
const [first, second, third] = [id<TaskId>(0, 7), id<TaskId>(0, 8), id<TaskId>(0)];
const [m1, m2, m3] = [id<CommunicationMessageId>(1), id<CommunicationMessageId>(2), id<CommunicationMessageId>(3)];
const [me, eva] = ['me', 'eva'] as UserId[] as [UserId, UserId];

const options: RowOptions = {
  taskId: third,
  currentUserId: me,
  users: new Map([[eva, { ...UserInfoSyntax.makeInvitedUser(eva, 'Malá'), firstName: 'Eva' }]]),
  contact: { ...ContactSyntax.blankContact('c' as ContactId), tpe: { __tpe: 'Group', name: 'Anna & Sons' } },
};
const none = new Set<never>();
const sent: MessengerMessageState = { __tpe: 'SentSuccessfully', at: 0 };
const notSent: MessengerMessageState = { __tpe: 'FailedToSend', error: 'OutOfWindow' };
const makeIncoming = (messageId: CommunicationMessageId, taskId = third): MessengerMessage => ({
  ...{ __tpe: 'IncomingMessengerMessage', messageId, taskId, sent: 0, messageText: 'Hi', attachments: none },
});
const makeOutgoing = (messageId: CommunicationMessageId, by?: UserId, more: Partial<Outgoing> = {}): Outgoing => ({
  ...{ __tpe: 'OutgoingMessengerMessage', messageId, taskId: third, messageText: 'Hi', attachments: none, state: sent },
  from: by ? { __tpe: 'UserSource', userId: by } : { __tpe: 'BotSource', botId: 'b' as never },
  ...more,
});
const task = (taskId: TaskId, lastMessage?: CommunicationMessageId): [TaskId, ClientUserTask] => [
  taskId,
  {
    ...{ ...taskDefaults, id: taskId, label: '', tpe: { __tpe: 'ManualTask' }, due: { due: 0 } },
    ...(lastMessage && {
      result: [new Date(2026, 2, 8).getTime(), { __tpe: 'ChatCompleted', lastMessage, hashTags: none }],
    }),
  },
];
const conversation = (
  messages: readonly MessengerMessage[],
  { groups = [[third, messages]], ...changes }: Partial<ShownConversation & ShownConversation['display']> = {},
): ShownConversation => ({
  ...{ display: { groups, newer: morePages, older: morePages }, pending: [], tasks: new Map(), closed: false },
  ...changes,
});
const makePending = (at: CommunicationMessageId, changes: Partial<PendingMessage> = {}): PendingMessage => ({
  ...{ id: at, content: { __tpe: 'ClientTextContent', content: 'Hi', isPrivate: false }, ...changes },
});
const refusal = { reason: 'Refused', message: '' } as const;
const messages = (rows: readonly ConversationRow[]) =>
  rows.flatMap((row) => (row.__tpe === 'Message' ? row.message : []));

test.each<[string, MessengerMessage, Partial<ShownConversation>, string]>([
  ['from a customer, unread', makeIncoming(m2), { userRead: m1 }, 'Anna & Sons ReceivedStatus'],
  ['from a customer, read', makeIncoming(m2), { userRead: m2 }, 'Anna & Sons Seen'],
  ['from the signed-in user', makeOutgoing(m2, me), {}, 'me OnItsWay'],
  ['from a colleague, unread', makeOutgoing(m2, eva), { userRead: m1 }, 'Eva Malá OnItsWay new'],
  ['from a colleague, read', makeOutgoing(m2, eva), { userRead: m2 }, 'Eva Malá OnItsWay'],
  ['from a bot', makeOutgoing(m2), {}, ' OnItsWay new'],
  ['delivered to the customer', makeOutgoing(m2, me), { otherPartyDeliver: m2, otherPartyRead: m1 }, 'me Delivered'],
  ['seen by the customer', makeOutgoing(m2, me), { otherPartyDeliver: m1, otherPartyRead: m3 }, 'me SeenBy'],
  ['being sent by the service', makeOutgoing(m2, me, { state: { __tpe: 'Sending' } }), {}, 'me SendingStatus'],
])('shows the author and status of a message: %s', (_, message, marks, expected) => {
  const [row] = messages(conversationRows(conversation([message], marks), options));
  const { mine, senderName, status, isNew } = row!;
  expect(`${mine ? 'me' : senderName} ${status.__tpe}${isNew ? ' new' : ''}`).toBe(expected);
});

test('shows between two tasks when one ended and the next began, and puts "Mark all read" at the end', () => {
  const groups = [first, second, third].map((taskId) => [taskId, [makeIncoming(id(1), taskId)]] as const);
  const rows = (changes: Partial<ShownConversation>) =>
    conversationRows(conversation([], { groups, ...changes }), options).map(({ __tpe, ...row }) =>
      'taskId' in row ? `${__tpe}${row.at === undefined ? '' : ` ${new Date(row.at).getDate()}`}` : __tpe,
    );
  const between = ['Message', 'Closed 8', 'Started 8', 'Message', 'Closed 8', 'Started', 'Message'];
  expect(rows({ tasks: new Map([task(first, m1), task(second)]) })).toEqual([...between, 'MarkAllRead']);
  expect(rows({ tasks: new Map([task(first, m1), task(second)]), closed: true })).toEqual(between);
});

test('counts the messages of a completed task as read, up to the last one before its completion', () => {
  const written = (taskId: TaskId) =>
    [taskId, [makeOutgoing(m1, eva, { taskId }), makeOutgoing(m2, eva, { taskId })]] as const;
  const given = conversation([], { groups: [written(second), written(third)], tasks: new Map([task(second, m1)]) });
  expect(messages(conversationRows(given, options)).map(({ isNew = false }) => isNew)).toEqual([
    false,
    true,
    true,
    true,
  ]);
});

test('puts markers between days, and shows the full date of a pressed message', () => {
  const before = id<CommunicationMessageId>(5, 8);
  const rows = (selected?: CommunicationMessageId) =>
    messages(
      conversationRows(conversation([makeIncoming(before), makeIncoming(m1)], { userRead: m1 }), {
        ...options,
        selected,
      }),
    );
  const dayOf = (at: number | undefined) => at && new Date(at).getDate();
  expect(rows().map(({ time, dayAbove, dayMarker }) => [dayOf(dayAbove), time, dayOf(dayMarker)])).toEqual([
    [8, '10:05', 9],
    [undefined, '10:01', undefined],
  ]);
  expect(rows(m1)[1]).toMatchObject({ time: '03/09/2026 10:01', status: { __tpe: 'ReceivedStatus' } });
});

test.each<[string, readonly MessengerMessage[], Partial<ShownConversation>, readonly string[]]>([
  ['refused by the service', [], { pending: [makePending(m1, { refusal })] }, ['Remove,SendAgain']],
  ['could not be delivered', [makeOutgoing(m1, me, { state: notSent })], {}, ['SendAgain']],
  [
    'could not be delivered, but was sent again',
    [makeOutgoing(m1, me, { state: notSent })],
    { pending: [makePending(m2)] },
    ['', 'Remove'],
  ],
  [
    'in a completed conversation',
    [makeOutgoing(m1, me, { state: notSent })],
    { pending: [makePending(m2, { refusal })], closed: true },
    ['', 'Remove'],
  ],
])('offers to remove or resend an unsent message: %s', (_, received, changes, expected) => {
  const rows = messages(conversationRows(conversation(received, changes), options));
  expect(rows.map(({ status }) => ('actions' in status ? String(status.actions) : status.__tpe))).toEqual(expected);
});

test('shows pending messages before the first page is loaded', () => {
  expect(
    messages(conversationRows(conversation([], { groups: [], pending: [makePending(m1)] }), options)),
  ).toHaveLength(1);
});

test("uses the server's id to sort a pending message that has arrived, and puts the others at the end", () => {
  const waiting = makePending(id(0));
  const given = conversation([makeOutgoing(m3, me)], { pending: [makePending(m1, { serverId: m2 }), waiting] });
  expect(messages(conversationRows(given, options)).map((message) => message.id)).toEqual([m2, m3, waiting.id]);
});

test('changes only the rows of the affected messages when a message arrives or is read', () => {
  const groups = (...own: readonly MessengerMessage[]) => [
    [second, [makeIncoming(m1, second)]] as const,
    [third, own] as const,
  ];
  const given = conversation([], { groups: groups(makeOutgoing(m2, me)), otherPartyDeliver: m2 });
  const before = conversationRows(given, options);
  const stayed = (changed: typeof given) =>
    conversationRows(changed, options).map((row) => before.some((old) => isDeepEqual(old, row)));
  const longer = { ...given.display, groups: groups(makeOutgoing(m2, me), makeIncoming(m3)) };
  expect(stayed({ ...given, display: longer })).toEqual([true, true, true, true, false, true]);
  expect(stayed({ ...given, otherPartyRead: m2 })).toEqual([true, true, true, false, true]);
});

test('previews the newest messages, with the date instead of the time for earlier days', () => {
  const said = Array.from({ length: 20 }, (_, minute) => makeIncoming(id<CommunicationMessageId>(minute, 8)));
  const rows = previewRows(conversation([...said, makeIncoming(m1)]), options, new Date(2026, 2, 9).getTime());
  expect(rows.slice(-2).map(({ time }) => time)).toEqual(['03/08/2026', '10:01']);
  expect(rows.length).toBeLessThan(20);
});

test('lists files in the order of their ids, each with its name or, if it has none, its type', () => {
  const file = (minute: number, mediaType: string, name?: string) => ({
    fileId: id<FileId>(minute),
    data: { mediaType, size: 1, ...(name !== undefined && { name }) },
  });
  const attachments = new Set([
    { fileId: id<FileId>(5) },
    file(4, 'text/plain'),
    file(3, 'video/mp4'),
    file(2, 'image/png'),
    file(1, 'image/png', 'cat.png'),
  ]);
  const [row] = messages(conversationRows(conversation([makeOutgoing(m1, me, { attachments })]), options));
  expect(row?.files?.map(({ name }) => name)).toEqual(['cat.png', 'Image', 'Video', 'File', undefined]);
});
