import { v1 } from 'uuid';
import { expect, test } from 'vitest';
import { map } from '../../core/Codec';
import type { MessengerMessage } from '../../messages/communication/MessengerMessage';
import { type CommunicationMessageId, TaskId, type UserId } from '../../messages/shared/Ids';
import * as UnsentMessagesSyntax from '../outbox/UnsentMessagesSyntax';
import { noConversations, UnsentToCustomer } from './MessengerState';
import * as MessengerStateSyntax from './MessengerStateSyntax';

const id = (n: number) => `${String(n).padStart(8, '0')}-0000-1000-8000-000000000000` as CommunicationMessageId;
const task = (n: number) => id(n) as string as TaskId;
const message = (n: number, taskId = task(1), messageText = 'Hi'): MessengerMessage => ({
  ...{ __tpe: 'IncomingMessengerMessage', messageId: id(n), taskId, sent: n, messageText, attachments: new Set() },
});
const { mergeOlderMessages, emptyConversation, mergeNewerMessages } = MessengerStateSyntax;
const shown = ({ display }: ReturnType<typeof emptyConversation>) =>
  display.groups.map(([taskId, messages]) => [taskId, messages.map(({ messageId }) => messageId)]);

test('groups messages by task, sorts them by id and removes duplicates', () => {
  const pushed = mergeNewerMessages(emptyConversation(false), task(2), [message(9, task(2)), message(7, task(2))]);
  const paged = mergeOlderMessages(pushed, task(2), [message(8, task(2)), message(7, task(2)), message(3)]);
  expect(shown(paged)).toEqual([
    [task(1), [id(3)]],
    [task(2), [id(7), id(8), id(9)]],
  ]);
  expect(shown(mergeOlderMessages(emptyConversation(false), task(2), [message(3)]))).toEqual([
    [task(1), [id(3)]],
    [task(2), []],
  ]);
});

test('does not replace a message with an older version from a history page', () => {
  const conversation = mergeNewerMessages(emptyConversation(false), task(1), [message(1, task(1), 'new')]);
  const texts = (state: typeof conversation) =>
    MessengerStateSyntax.messagesOf(state, task(1)).map((m) => m.messageText);
  expect(texts(mergeOlderMessages(conversation, task(1), [message(1, task(1), 'old')]))).toEqual(['new']);
  expect(texts(mergeNewerMessages(conversation, task(1), [message(1, task(1), 'newer')]))).toEqual(['newer']);
});

test.each([
  ['a text at the limit', 'a'.repeat(2000), 'a'.repeat(2000)],
  ['a longer text', 'a'.repeat(2001), 'a'.repeat(2000)],
  ['an emoji across the limit', `${'a'.repeat(1999)}😀`, 'a'.repeat(1999)],
  ['no text', undefined, ''],
])('limits the length of the draft: %s', (_, given, text) => {
  expect(MessengerStateSyntax.setInput(emptyConversation(false), given).draft).toBe(text);
});

test('moves read marks only forward', () => {
  const read = MessengerStateSyntax.applyReads(emptyConversation(false), { userRead: id(2), otherPartyRead: id(1) });
  expect(MessengerStateSyntax.applyReads(read, { userRead: id(1), otherPartyRead: id(3) })).toMatchObject({
    userRead: id(2),
    otherPartyRead: id(3),
  });
});

const me = id(99) as string as UserId;
/** Sends a message with the given id. */
const send = (state: ReturnType<typeof emptyConversation>, localId: number, text = `text ${localId}`) =>
  UnsentMessagesSyntax.queueText(state, text, (content) => ({
    ...{ id: id(localId), content: { __tpe: 'ClientTextContent', content, isPrivate: false } },
  }));
const texts = ({ pending }: ReturnType<typeof emptyConversation>) => pending.map(UnsentMessagesSyntax.textOf);

test('restores the draft and the unsent texts when a conversation is opened again', () => {
  const taskId = task(1);
  const opened = MessengerStateSyntax.openConversation(noConversations, taskId, false);
  const written = MessengerStateSyntax.updateIfOpen(opened, taskId, (conversation) => {
    const back = MessengerStateSyntax.withdrawText(
      [10, 11, 12, 13].reduce((all, n) => send(all, n), conversation),
      id(10),
    );
    return MessengerStateSyntax.setInput(back, `${back.draft}\nhalf a sen`);
  });
  const closed = MessengerStateSyntax.closeConversation(written, taskId);
  expect(closed.communications.size).toBe(0);

  // The responses arrive while the conversation is closed.
  const refusal = { reason: 'Refused', message: '' } as const;
  const failed = MessengerStateSyntax.updateUnsentTexts(closed, taskId, (s) =>
    UnsentMessagesSyntax.markRefused(s, id(11), refusal),
  );
  const sent = MessengerStateSyntax.updateUnsentTexts(failed, taskId, (s) =>
    MessengerStateSyntax.markSent(s, id(12), id(20)),
  );
  const stored = JSON.stringify(map(TaskId, UnsentToCustomer).write(MessengerStateSyntax.collectUnsentTexts(sent)));
  const kept = map(TaskId, UnsentToCustomer).read(JSON.parse(stored)) as ReadonlyMap<TaskId, UnsentToCustomer>;
  const givenBack = MessengerStateSyntax.updateUnsentTexts(noConversations, taskId, (s) => ({
    ...s,
    ...kept.get(taskId),
  }));
  for (const before of [sent, givenBack]) {
    const reopened = MessengerStateSyntax.openConversation(before, taskId, true);
    expect(reopened.closedWithUnsent.size).toBe(0);
    const state = reopened.communications.get(taskId)!;
    expect(state).toMatchObject({ draft: 'text 10\nhalf a sen', takenBack: [{ id: id(10) }], closed: true });
    expect(texts(state)).toEqual(['text 11', 'text 13']);
    expect(state.pending.map((copy) => copy.refusal)).toEqual([refusal, undefined]);
  }
});

const outgoing = (n: number, userId = me): MessengerMessage => ({
  ...{ ...message(n, task(1), 'ok'), __tpe: 'OutgoingMessengerMessage', state: { __tpe: 'Sending' } },
  from: { __tpe: 'UserSource', userId },
});

test('matches each arrived message with only one of several equal texts', () => {
  const taskId = task(1);
  const three = [20_011, 20_012, 20_013].reduce(
    (conversation, n) => send(conversation, n, 'ok '), // the service may remove the blank
    emptyConversation(false),
  );
  const written = MessengerStateSyntax.markSent(three, id(20_011), id(20_020));
  const recognise = (...messages: readonly MessengerMessage[]) =>
    MessengerStateSyntax.matchLoadedMessages(written, messages, me);
  expect(recognise(outgoing(20))).toBe(written);
  const ours = [20_020, 20_021].map((n) => outgoing(n));
  const found = recognise(...ours, outgoing(20_022, id(98) as string as UserId));
  expect(mergeNewerMessages(found, taskId, ours).pending).toMatchObject([{ id: id(20_013) }]);
});

test('distinguishes two messages with the same text after a restart and in another window', () => {
  const two = [20_011, 20_012].reduce((conversation, n) => send(conversation, n, 'ok'), emptyConversation(false));
  const sent = MessengerStateSyntax.markSent(two, id(20_011), id(20_020));
  const stored = JSON.stringify(UnsentToCustomer.write(UnsentMessagesSyntax.selectUnsentMessages(sent)!));
  const { pending } = UnsentToCustomer.read(JSON.parse(stored)) as UnsentToCustomer;
  const there = [20_020, 20_021].map((n) => outgoing(n));
  for (const shown of [[], there]) {
    const again = UnsentMessagesSyntax.queueMessages(
      mergeNewerMessages(emptyConversation(false), task(1), shown),
      ...pending,
    );
    expect(MessengerStateSyntax.matchLoadedMessages(again, there.slice(0, 1), me)).toBe(again);
    const found = MessengerStateSyntax.matchLoadedMessages(again, there, me);
    expect(mergeNewerMessages(found, task(1), there).pending).toEqual([]);
  }
});

test('removes a withdrawn text from the draft if it has arrived, unless it was edited', () => {
  const given = [20_011, 20_012].reduce((conversation, n) => send(conversation, n), emptyConversation(false));
  const back = [20_011, 20_012].reduce(
    (conversation, n) => MessengerStateSyntax.withdrawText(conversation, id(n)),
    given,
  );
  const changed = MessengerStateSyntax.setInput(back, 'text 20011\ntext 20012!');
  const there = [20_011, 20_012].map(
    (n): MessengerMessage => ({
      ...{ ...message(n + 10, task(1), `text ${n}`), __tpe: 'OutgoingMessengerMessage', state: { __tpe: 'Sending' } },
      from: { __tpe: 'UserSource', userId: me },
    }),
  );
  const { draft, takenBack } = MessengerStateSyntax.matchLoadedMessages(changed, there, me);
  expect([draft, takenBack]).toEqual(['text 20012!', []]);
});

test('lets the user replace a withdrawn text at once in a browser', () => {
  const back = MessengerStateSyntax.withdrawText(send(emptyConversation(false), 10), id(10));
  expect([back.draft, MessengerStateSyntax.setInput(back, 'n').draft]).toEqual(['text 10', 'n']);
});

test("recognizes texts stored by an earlier release even if the device's clock was wrong", () => {
  const taskId = task(1);
  const at = (hour: number) => v1({ msecs: Date.UTC(2026, 0, 1, hour) }) as CommunicationMessageId;
  const kept = UnsentToCustomer.read({ pending: [{ localId: at(12), text: 'Hello' }] }) as UnsentToCustomer;
  const given = MessengerStateSyntax.updateUnsentTexts(noConversations, taskId, (state) => ({ ...state, ...kept }));
  const conversation = MessengerStateSyntax.openConversation(given, taskId, false).communications.get(taskId)!;
  expect(conversation.pending).toMatchObject([{ refusal: { reason: 'Unanswered' } }]); // not resent automatically
  const arrived: MessengerMessage = {
    ...{ ...message(0, taskId, 'Hello'), __tpe: 'OutgoingMessengerMessage', messageId: at(10) },
    ...{ from: { __tpe: 'UserSource', userId: me }, state: { __tpe: 'Sending' } },
  };
  const [found] = MessengerStateSyntax.matchLoadedMessages(conversation, [arrived], me).pending;
  expect([found?.serverId, found?.refusal]).toEqual([arrived.messageId, undefined]);
});
