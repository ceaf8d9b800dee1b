import { v1 } from 'uuid';
import { expect, test } from 'vitest';
import type { MessengerMessage } from '../../messages/communication/MessengerMessage';
import type { CommunicationMessageId, TaskId, UserId } from '../../messages/shared/Ids';
import { noConversations, WrittenToCustomer } from './MessengerState';
import * as MessengerStateSyntax from './MessengerStateSyntax';

const id = (n: number) => `${String(n).padStart(8, '0')}-0000-1000-8000-000000000000` as CommunicationMessageId;
const task = (n: number) => id(n) as string as TaskId;
const message = (n: number, taskId = task(1), messageText = 'Hi'): MessengerMessage => ({
  ...{ __tpe: 'IncomingMessengerMessage', messageId: id(n), taskId, sent: n, messageText, attachments: new Set() },
});
const { addMessages, initial, putMessages } = MessengerStateSyntax;
const shown = ({ display }: ReturnType<typeof initial>) =>
  display.groups.map(([taskId, messages]) => [taskId, messages.map(({ messageId }) => messageId)]);

test('messages stand in the order of their ids within their task, each once, whatever order they come in', () => {
  const pushed = putMessages(initial(false), task(2), [message(9, task(2)), message(7, task(2))]);
  const paged = addMessages(pushed, task(2), [message(8, task(2)), message(7, task(2)), message(3)]);
  expect(shown(paged)).toEqual([
    [task(1), [id(3)]],
    [task(2), [id(7), id(8), id(9)]],
  ]);
  expect(shown(addMessages(initial(false), task(2), [message(3)]))).toEqual([
    [task(1), [id(3)]],
    [task(2), []],
  ]);
});

test('an older page does not bring back an older version of a message', () => {
  const held = putMessages(initial(false), task(1), [message(1, task(1), 'new')]);
  const texts = (state: typeof held) => MessengerStateSyntax.messagesOf(state, task(1)).map((m) => m.messageText);
  expect(texts(addMessages(held, task(1), [message(1, task(1), 'old')]))).toEqual(['new']);
  expect(texts(putMessages(held, task(1), [message(1, task(1), 'newer')]))).toEqual(['newer']);
});

test.each([
  ['a text at the limit', 'a'.repeat(2000), 'a'.repeat(2000)],
  ['a longer text', 'a'.repeat(2001), 'a'.repeat(2000)],
  ['an emoji across the limit', `${'a'.repeat(1999)}😀`, 'a'.repeat(1999)],
  ['no text', undefined, undefined],
])('the input holds %s', (_, given, held) => {
  expect(MessengerStateSyntax.setInput(initial(false), given).input.text).toBe(held);
});

test('marks only move forward', () => {
  const read = MessengerStateSyntax.applyReads(initial(false), { userRead: id(2), otherPartyRead: id(1) });
  expect(MessengerStateSyntax.applyReads(read, { userRead: id(1), otherPartyRead: id(3) })).toMatchObject({
    userRead: id(2),
    otherPartyRead: id(3),
  });
});

test('what was written and not sent comes back with the conversation', () => {
  const [taskId, user] = [task(1), id(99) as string as UserId];
  const type = (state: typeof noConversations, text: string) =>
    MessengerStateSyntax.changeOpen(state, taskId, (held) => MessengerStateSyntax.setInput(held, text));
  const write = (state: typeof noConversations, localId: number) =>
    MessengerStateSyntax.startSending(type(state, `text ${localId}`), taskId, {
      ...{ localId: id(localId), userId: user, vague: false },
    })[0];
  const written = type(
    [11, 12, 13].reduce(write, MessengerStateSyntax.open(noConversations, taskId, false)),
    'half a sen',
  );
  const closed = MessengerStateSyntax.close(written, taskId);
  expect(closed.communications.size).toBe(0);

  // The answers arrive while it is closed.
  const failed = MessengerStateSyntax.changeWritten(closed, taskId, (s) => MessengerStateSyntax.sendFailed(s, id(11)));
  const sent = MessengerStateSyntax.changeWritten(failed, taskId, (s) => MessengerStateSyntax.sent(s, id(12), id(20)));
  const reopened = MessengerStateSyntax.open(sent, taskId, true);
  expect(reopened.unsent.size).toBe(0);
  expect(reopened.communications.get(taskId)).toMatchObject({
    input: { text: 'half a sen', closed: true },
    pending: [
      { messageText: 'text 11', state: { __tpe: 'FailedToSend' } },
      { messageText: 'text 13', state: { __tpe: 'Sending' } },
    ],
  });
});

test('of texts that seemed lost, as many count as sent as have arrived since', () => {
  const [taskId, user] = [task(1), id(99) as string as UserId];
  const write = (state: typeof noConversations, localId: number) => {
    const typed = MessengerStateSyntax.changeOpen(state, taskId, (held) => MessengerStateSyntax.setInput(held, 'ok'));
    const own = { localId: id(localId), userId: user, vague: false };
    return MessengerStateSyntax.startSending(typed, taskId, own)[0];
  };
  const begun = MessengerStateSyntax.open(noConversations, taskId, false);
  const { communications } = [20_011, 20_012, 20_013].reduce(write, begun);
  const written = MessengerStateSyntax.sent(communications.get(taskId)!, id(20_011), id(20_020));
  const [earlier, ...outgoing] = [20, 20_020, 20_021].map((n) => ({ ...written.pending[0]!, messageId: id(n) }));
  const theirs = { ...earlier!, messageId: id(20_022), from: { __tpe: 'UserSource', userId: user.slice(1) as UserId } };
  expect(MessengerStateSyntax.recognise(written, [earlier!])).toBe(written);
  const found = MessengerStateSyntax.recognise(written, [...outgoing, theirs as MessengerMessage]);
  expect(putMessages(found, taskId, outgoing).pending).toMatchObject([{ messageId: id(20_013) }]);
});

test('what an earlier release has kept is recognised, however wrong the clock of the phone was', () => {
  const [taskId, user] = [task(1), id(99) as string as UserId];
  const at = (hour: number) => v1({ msecs: Date.UTC(2026, 0, 1, hour) }) as CommunicationMessageId;
  const kept = WrittenToCustomer.read({ pending: [{ localId: at(12), text: 'Hello' }] }) as WrittenToCustomer;
  const given = MessengerStateSyntax.withWritten(noConversations, new Map([[taskId, kept]]), user);
  const held = MessengerStateSyntax.open(given, taskId, false).communications.get(taskId)!;
  const arrived = { ...held.pending[0]!, messageId: at(10) };
  expect(MessengerStateSyntax.recognise(held, [arrived]).pending).toMatchObject([{ sentAs: arrived.messageId }]);
});
