import { v1 } from 'uuid';
import { expect, test, vi } from 'vitest';
import { untilSettled } from '../../../test/untilSettled';
import { Logger } from '../../core/Logger';
import type { FailureReason, RequestFailure } from '../../core/RequestFailure';
import { Deferred, Effect } from '../../effect';
import type { MessengerMessage, MessengerMessageState } from '../../messages/communication/MessengerMessage';
import type { CommunicationMessageId, FacebookPsid, GatewayId, TaskId, UserId } from '../../messages/shared/Ids';
import type { TaskResultType } from '../../messages/task/TaskResultType';
import { makeLoggedUser, nextId } from '../LoggedUser';
import { sendPendingMessages } from '../outbox/sendPendingMessages';
import * as UnsentMessagesSyntax from '../outbox/UnsentMessagesSyntax';
import type { MessengerServices } from './MessengerConversationOps';
import { makeMessengerGatewayService } from './MessengerGatewayService';
import { type MessengerCommunicationState, type MessengerTask, UnsentToCustomer } from './MessengerState';

const { runPromise } = Effect;

const id = <A extends string = CommunicationMessageId>(n: number) =>
  `${String(n).padStart(8, '0')}-0000-1000-8000-000000000000` as string as A;
const [taskId, me, chatRoom] = [id<TaskId>(1), id<UserId>(900), 'ann' as FacebookPsid];
const incoming = (n: number, messageText = 'Hi'): MessengerMessage => ({
  ...{ __tpe: 'IncomingMessengerMessage', messageId: id(n), taskId, sent: n, messageText, attachments: new Set() },
});
const outgoing = (
  n: number,
  messageText = 'Hello',
  state: MessengerMessageState = { __tpe: 'Sending' },
): MessengerMessage => ({
  ...{ __tpe: 'OutgoingMessengerMessage', messageId: id(n), taskId, messageText, state, attachments: new Set() },
  from: { __tpe: 'UserSource', userId: me },
});
const chat: MessengerTask = {
  taskId,
  chatTask: {
    ...{ __tpe: 'ChatTask', firstMessage: id(2), gwId: id<GatewayId>(800), outgoing: false },
    tpe: { __tpe: 'MessengerChat', chatRoom },
  },
  messengerChat: { __tpe: 'MessengerChat', chatRoom },
};
const chatCompleted: NonNullable<MessengerTask['chatCompleted']> = {
  ...{ __tpe: 'ChatCompleted', lastMessage: id(50), hashTags: new Set() },
};

type Answer = Deferred.Deferred<unknown, RequestFailure>;
interface Request {
  readonly name: string;
  readonly args: readonly unknown[];
  readonly answer: Answer;
}

/** Starts the service with a fake server. The test answers its requests in any order, with `answer` and `fail`. */
const setUp = (task = chat, timed = false) => {
  const asked: Request[] = [];
  const route = new Proxy({} as Record<string, unknown>, {
    get:
      (_, name: string) =>
      (...args: readonly unknown[]) =>
        Effect.suspend(() => {
          const answer: Answer = Deferred.makeUnsafe();
          asked.push({ name, args, answer });
          return Deferred.await(answer);
        }),
  });
  const routing = { messenger: route, notification: route, task: route } as unknown as MessengerServices['routing'];
  const loggedUser = makeLoggedUser();
  Effect.runSync(loggedUser.update((user) => ({ ...user, user: me })));
  let ids = 500;
  const service = makeMessengerGatewayService({
    ...{ routing, loggedUser },
    nextId: timed ? nextId(loggedUser) : Effect.sync(() => id(ids++)),
  });
  Effect.runFork(sendPendingMessages(service.outbox));

  const take = (name: string) => {
    const at = asked.findIndex((request) => request.name === name);
    if (at === -1) throw new Error(`No pending request ${name}, only ${asked.map((request) => request.name)}`);
    return asked.splice(at, 1)[0]!;
  };
  return {
    service,
    setClock: (serverClockAheadMs: number) =>
      Effect.runSync(loggedUser.update((user) => ({ ...user, serverClockAheadMs }))),
    asked: (name: string) => asked.filter((request) => request.name === name).map(({ args }) => args),
    answer: async (name: string, value?: unknown) => {
      await runPromise(Deferred.succeed(take(name).answer, value));
      await untilSettled();
    },
    fail: async (name: string, reason: FailureReason = 'Unanswered') => {
      await runPromise(Deferred.fail(take(name).answer, { reason, message: 'no network' }));
      await untilSettled();
    },
    open: () => runPromise(service.openConversation(task)),
    state: async () => {
      const { next } = await runPromise(service.source.subscribe);
      return (await runPromise(next)).communications.get(taskId);
    },
  };
};
type App = ReturnType<typeof setUp>;
const texts = async ({ state }: App) =>
  (await state())?.display.groups.flatMap(([, messages]) => messages.map(({ messageText }) => messageText));
const numbers = async ({ state }: App) =>
  (await state())?.display.groups.flatMap(([, messages]) =>
    messages.map(({ messageId }) => Number(messageId.slice(0, 8))),
  );
const run = async (effect: Effect.Effect<unknown>) => {
  const done = runPromise(effect).catch(() => undefined); // rejects if the conversation is closed
  await untilSettled();
  return done;
};
/** Starts an effect that waits for a response which the test gives later. */
const begin = async (effect: Effect.Effect<unknown, unknown>) => {
  Effect.runFork(effect);
  await untilSettled();
};

test('opens a conversation only once, requests its read marks only once, and shows it immediately', async () => {
  const app = setUp({ ...chat, chatCompleted });
  const [a, b] = await Promise.all([app.open(), app.open()]);
  expect(a).toBe(b);
  expect(app.asked('getReads')).toEqual([[chatRoom]]);
  expect(await app.state()).toMatchObject({ display: { groups: [] }, closed: true });
});

test('loads one page at a time, allows a retry after a failure, and then loads the tasks of the messages', async () => {
  const app = setUp();
  const ops = await app.open();
  await begin(ops.load);
  await begin(ops.load);
  expect(app.asked('queryMessages')).toEqual([[chatRoom, { query: { __tpe: 'PagedQuery', newer: false }, count: 50 }]]);
  await app.fail('queryMessages');
  expect(await app.state()).toMatchObject({
    display: { older: { __tpe: 'Failed', failure: { reason: 'Unanswered', message: 'Failed Query: no network' } } },
  });

  await begin(ops.load);
  await app.answer('queryMessages', { result: [incoming(4), incoming(3)], next: 'AQ==' });
  expect(await app.state()).toMatchObject({ display: { older: { __tpe: 'More' } } });
  expect(await numbers(app)).toEqual([3, 4]);
  await begin(ops.load);
  await app.answer('queryMessages', { result: [incoming(2)] });
  expect(await app.state()).toMatchObject({ display: { older: { __tpe: 'Complete' } } });

  expect(app.asked('taskDetails')).toEqual([[undefined, [taskId]]]);
  await app.answer('taskDetails', [{ id: taskId, result: [1, chatCompleted], workspaceId: 'ws' }]);
  expect((await app.state())?.tasks.has(taskId)).toBe(true);
  expect(app.asked('seenDetail')).toEqual([['ws', taskId]]);
  await app.answer('seenDetail', { links: new Set(), lastNotification: id(70) });
  expect(app.asked('markTaskSeen')).toEqual([[taskId, id(70)]]);
});

test('batches messages that are pushed while a request is running, and retries a failed request', async () => {
  const app = setUp();
  const ops = await app.open();
  await begin(ops.load);
  for (const n of [10, 11, 12, 13]) await run(ops.queueMessage(id(n)));
  expect(app.asked('getMessages')).toEqual([[chatRoom, [id(10)]]]);
  await app.fail('getMessages');
  expect((await app.state())?.display.newer).toMatchObject({ __tpe: 'Failed', failure: { message: 'no network' } });
  expect(app.asked('getMessages')).toEqual([[chatRoom, [id(11), id(12), id(13)]]]);
  await app.answer('getMessages', new Set([incoming(13), incoming(11), incoming(12)]));
  await app.answer('getMessages', new Set([incoming(10)])); // the retry of the failed request
  // The server created the page before the last two messages.
  await app.answer('queryMessages', { result: [incoming(11), incoming(10), incoming(9)] });
  expect(await numbers(app)).toEqual([9, 10, 11, 12, 13]);
  expect((await app.state())?.display.newer.__tpe).toBe('Complete');
});

test('retries loading a new message when the next page is requested', async () => {
  const app = setUp();
  const ops = await app.open();
  await run(ops.queueMessage(id(10)));
  await app.answer('getMessages', new Set()); // the server does not know the message yet
  expect(app.asked('getMessages')).toEqual([]);
  await begin(ops.load);
  await app.answer('getMessages', new Set([incoming(10)]));
  expect(await numbers(app)).toEqual([10]);
});

test('reloads a message that changes while its page is being loaded', async () => {
  const app = setUp();
  const ops = await app.open();
  await begin(ops.load);
  await run(ops.refreshMessage(id(3)));
  await app.answer('queryMessages', { result: [incoming(3, 'sending'), incoming(2)] });
  expect(app.asked('getMessages')).toEqual([[chatRoom, [id(3)]]]);
  await app.answer('getMessages', new Set([incoming(3, 'sent')]));
  expect(await texts(app)).toEqual(['Hi', 'sent']);
});

test('logs and retries a failed update of a message, and shows the old version until the retry succeeds', async () => {
  const log = vi.spyOn(Logger, 'error').mockImplementation(() => undefined);
  const app = setUp();
  const ops = await app.open();
  await begin(ops.load);
  await app.answer('queryMessages', { result: [incoming(3, 'sending')] });
  await run(ops.refreshMessage(id(3)));
  await app.fail('getMessages');
  expect(log).toHaveBeenCalledWith('Could not load a message with updated state.', id(3), 'no network');
  log.mockRestore();
  expect(await texts(app)).toEqual(['sending']);
  await run(ops.queueMessage(id(4)));
  await app.answer('getMessages', new Set([incoming(4)]));
  await app.answer('getMessages', new Set([incoming(3, 'sent')]));
  expect(await texts(app)).toEqual(['sent', 'Hi']);
});

test.each([
  ['the push comes first', ['push', 'answer']],
  ['the response comes first', ['answer', 'push']],
  ['the response is lost', ['failure', 'push']],
])('shows a sent text until its message is loaded: %s', async (_, steps) => {
  const app = setUp();
  const ops = await app.open();
  await run(ops.send); // no effect without a draft
  await run(ops.setInput('Hello'));
  await begin(ops.send);
  expect(await app.state()).toMatchObject({ draft: '', pending: [{ content: { content: 'Hello' } }] });
  expect(app.asked('sendMessage')).toEqual([
    [
      id(800),
      {
        context: { __tpe: 'MessengerConversation', chatRoom, messageType: 'Response' },
        messageText: 'Hello',
        attachments: new Set(),
        localId: id(501),
      },
    ],
  ]);
  for (const step of steps) {
    if (step === 'answer') await app.answer('sendMessage', id(20));
    else if (step === 'failure') await app.fail('sendMessage');
    else await run(ops.queueMessage(id(20), id(501)));
    expect((await app.state())?.pending).toHaveLength(1);
  }
  expect((await app.state())?.pending).toMatchObject([{ serverId: id(20) }]);
  await app.answer('getMessages', new Set([incoming(20)]));
  expect(await app.state()).toMatchObject({ pending: [], userRead: id(20) });
  expect(await numbers(app)).toEqual([20]);
});

test.each([
  ['before', ['page', 'failure']],
  ['after', ['failure', 'page']],
])('shows a sent message only once if it is loaded %s the response to its request is lost', async (_, steps) => {
  const app = setUp();
  const ops = await app.open();
  await run(ops.setInput('Hello'));
  await begin(ops.send);
  await begin(ops.load);
  for (const step of steps) {
    if (step === 'failure') await app.fail('sendMessage');
    else await app.answer('queryMessages', { result: [outgoing(600)] });
  }
  expect(await texts(app)).toEqual(['Hello']);
  expect((await app.state())?.pending).toEqual([]);
});

test('sends texts in order, and drops queued ones when another user signs in', async () => {
  const app = setUp();
  const ops = await app.open();
  const sent = () => app.asked('sendMessage').map(([, data]) => (data as { messageText: string }).messageText);
  for (const text of ['One', 'Two', 'Three']) {
    await run(ops.setInput(text));
    await begin(ops.send);
  }
  expect(sent()).toEqual(['One']);
  await app.answer('sendMessage', id(3));
  expect(sent()).toEqual(['Two']);
  await run(app.service.reset);
  await app.answer('sendMessage', id(4));
  expect(sent()).toEqual([]);
});

test('resends a text once after a lost response, then lets the user decide and sends the next text', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'Date'] });
  const app = setUp(chat, true);
  const ops = await app.open();
  for (const text of ['One', 'Two', 'Three']) {
    await run(ops.setInput(text));
    await begin(ops.send);
  }
  const lookFor = async (seconds: number, found: readonly MessengerMessage[] = []) => {
    await app.fail('sendMessage');
    for (let waited = 0; waited < seconds; waited += 5) {
      expect(app.asked('sendMessage')).toEqual([]);
      await app.answer('queryMessages', { result: [] });
      await vi.advanceTimersByTimeAsync(5_000);
      await untilSettled();
    }
    await app.answer('queryMessages', { result: found });
    return app.asked('sendMessage').map(([, data]) => data);
  };
  app.setClock(600_000); // the server's time becomes known
  expect(await lookFor(60)).toMatchObject([{ messageText: 'One' }]);
  const said = { ...outgoing(0, 'One'), messageId: v1() as CommunicationMessageId };
  expect(await lookFor(25, [said])).toMatchObject([{ messageText: 'Two' }]);
  await lookFor(60);
  await lookFor(60);
  await app.answer('queryMessages', { result: [] });
  expect((await app.state())?.pending).toMatchObject([{ isAccepted: true }, { refusal: { reason: 'Broken' } }, {}]);
  expect(app.asked('sendMessage')).toMatchObject([[id(800), { messageText: 'Three' }]]);
  vi.useRealTimers();
});

test('resends a text from a closed window only if it has not arrived within a minute', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'Date'] });
  const ended = setUp(chat, true);
  const ops = await ended.open();
  for (const text of ['One', 'Two']) {
    await run(ops.setInput(text));
    await begin(ops.send);
  }
  await vi.advanceTimersByTimeAsync(20_000);
  const stored = UnsentToCustomer.write(ended.service.getUnsentTexts().get(taskId)!);
  const { pending } = UnsentToCustomer.read(stored) as UnsentToCustomer;

  const app = setUp(chat, true);
  await app.open();
  const takeOver = (conversation: MessengerCommunicationState) =>
    UnsentMessagesSyntax.queueMessages(conversation, ...pending);
  await begin(app.service.outbox.change(taskId, takeOver));
  for (let waited = 20; waited < 60; waited += 5) {
    await app.answer('queryMessages', { result: [] });
    expect(app.asked('sendMessage')).toEqual([]);
    await vi.advanceTimersByTimeAsync(5_000);
    await untilSettled();
  }
  await app.answer('queryMessages', { result: [] });
  expect(app.asked('sendMessage')).toMatchObject([[id(800), { messageText: 'One' }]]);

  const seen = setUp(chat, true);
  await run((await seen.open()).queueMessage(id(20)));
  const said = { ...outgoing(0, 'One'), messageId: v1() as CommunicationMessageId };
  await seen.answer('getMessages', new Set([said]));
  await begin(seen.service.outbox.change(taskId, takeOver));
  await seen.answer('queryMessages', { result: [said] });
  expect((await seen.state())?.pending).toMatchObject([{ content: { content: 'Two' } }]);
  vi.useRealTimers();
});

test('distinguishes a pending text from an equal earlier one that was not loaded before closing', async () => {
  const app = setUp();
  const ops = await app.open();
  const sendHello = Effect.andThen(ops.setInput('Hello'), ops.send);
  await begin(sendHello);
  await app.answer('sendMessage', id(600));
  await begin(sendHello);
  await run(app.service.closeConversation(taskId));
  await app.open();
  await app.fail('sendMessage');
  await app.answer('queryMessages', { result: [outgoing(600)] });
  expect((await app.state())?.pending).toMatchObject([{ id: id(501) }]);
  expect((await app.state())?.pending[0]).not.toHaveProperty('isAccepted');
});

test('does not mark a text as sent when an earlier text is resent', async () => {
  const app = setUp();
  const ops = await app.open();
  for (const text of ['One', 'Two']) {
    await run(ops.setInput(text));
    await begin(ops.send);
  }
  await app.fail('sendMessage', 'Refused');
  await app.answer('queryMessages', { result: [] });
  await app.fail('sendMessage');
  await begin(ops.sendAgain((await app.state())!.pending[0]!.id));
  await app.answer('queryMessages', { result: [] });
  expect((await app.state())?.pending.map(({ isAccepted }) => isAccepted)).toEqual([undefined, undefined]);
});

test('does not mistake the first of two equal texts for the second in a closed conversation', async () => {
  const app = setUp();
  const ops = await app.open();
  for (const text of ['ok', 'ok']) {
    await run(ops.setInput(text));
    await begin(ops.send);
  }
  await run(app.service.closeConversation(taskId));
  await app.answer('sendMessage', id(600));
  const details = [{ id: taskId, tpe: chat.chatTask }];
  await app.answer('taskDetails', details);
  await app.fail('sendMessage');
  await app.answer('taskDetails', details);
  await app.answer('queryMessages', { result: [outgoing(600, 'ok')] });
  expect(app.service.getUnsentTexts().get(taskId)?.pending).toMatchObject([{ id: id(501) }]);
});

test.each([false, true])(
  'distinguishes two messages with the same text in a reopened conversation (first one loaded before: %s)',
  async (wasSeen) => {
    const app = setUp();
    const ops = await app.open();
    for (const text of ['ok', 'ok']) {
      await run(ops.setInput(text));
      await begin(ops.send);
    }
    if (wasSeen) {
      await begin(ops.queueMessage(id(600), id(500)));
      await app.answer('getMessages', new Set([outgoing(600, 'ok')]));
    }
    await run(app.service.closeConversation(taskId));
    if (!wasSeen) {
      await app.answer('sendMessage', id(600));
      await app.answer('taskDetails', [{ id: taskId, tpe: chat.chatTask }]);
    }
    const again = await app.open();
    await begin(again.load);
    await app.answer('queryMessages', { result: [outgoing(600, 'ok')] });
    expect((await app.state())?.pending).toMatchObject([{ id: id(501) }]);
    expect((await app.state())?.pending[0]).not.toHaveProperty('isAccepted');
  },
);

test('stops sending a withdrawn text, and searches for it before it is sent again', async () => {
  const app = setUp();
  const ops = await app.open();
  await run(ops.setInput('Hello'));
  await begin(ops.send);
  await begin(ops.withdraw(id(500)));
  expect(await app.state()).toMatchObject({ draft: 'Hello', pending: [] });
  await app.fail('sendMessage');
  expect(await app.state()).toMatchObject({ draft: 'Hello', pending: [] });

  await begin(ops.send);
  expect(app.asked('sendMessage')).toEqual([]);
  await app.answer('queryMessages', { result: [outgoing(600)] });
  expect(app.asked('sendMessage')).toEqual([]);
  expect((await app.state())?.pending).toMatchObject([{ serverId: id(600) }]);
});

test('keeps a refused text in a closed conversation, and resends it on demand', async () => {
  const app = setUp();
  const first = await app.open();
  await run(first.setInput('Hello'));
  await begin(first.send);
  await run(app.service.closeConversation(taskId));
  expect(await app.state()).toBeUndefined();
  await app.fail('sendMessage', 'Refused');
  await app.answer('taskDetails', [{ id: taskId, tpe: chat.chatTask }]);
  await app.answer('queryMessages', { result: [] });

  const ops = await app.open();
  expect((await app.state())?.pending).toMatchObject([
    { content: { content: 'Hello' }, refusal: { reason: 'Refused' } },
  ]);
  for (const _ of [1, 2]) await begin(ops.sendAgain(id(500)));
  expect(app.asked('sendMessage')).toEqual([]);
  await app.answer('queryMessages', { result: [incoming(501)] });
  expect(app.asked('sendMessage')).toMatchObject([[id(800), { messageText: 'Hello', localId: id(500) }]]);
});

test.each([
  ['slow', 10],
  ['fast', -10],
])("recognizes a sent text even if the device's clock was %s and has been corrected since", async (_, late) => {
  const app = setUp(chat, true);
  app.setClock(late * 60_000);
  const ops = await app.open();
  await run(ops.setInput('Hello'));
  await begin(ops.send);
  const [copy] = (await app.state())!.pending;
  await app.fail('sendMessage', 'Broken');
  app.setClock(0);
  const saidAt = (minutes: number): MessengerMessage => ({
    ...{ ...outgoing(0), messageId: v1({ msecs: Date.now() + (late + minutes) * 60_000 }) as CommunicationMessageId },
  });

  await app.answer('queryMessages', { result: [saidAt(-5)] });
  await begin(ops.sendAgain(copy!.id));
  await app.answer('queryMessages', { result: [saidAt(-5)] });
  expect(app.asked('sendMessage')).toMatchObject([[id(800), { messageText: 'Hello' }]]);
  await app.fail('sendMessage', 'Broken');
  await app.answer('queryMessages', { result: [saidAt(-5), saidAt(1)] });
  expect((await app.state())?.pending).toMatchObject([{ serverId: expect.anything() }]);
  expect(app.asked('sendMessage')).toEqual([]);
});

test('resends a message as a new one only if the messenger has refused it', async () => {
  const app = setUp();
  const ops = await app.open();
  await begin(ops.load);
  await app.answer('queryMessages', {
    result: [
      outgoing(3, 'Text 3', { __tpe: 'FailedToSend', error: 'OutOfWindow' }),
      outgoing(4, 'Text 4', { __tpe: 'SentSuccessfully', at: 4 }),
    ],
  });
  for (const n of [3, 4]) await begin(ops.sendAgain(id(n)));
  expect(app.asked('sendMessage')).toMatchObject([[id(800), { messageText: 'Text 3', localId: id(500) }]]);
  expect((await app.state())?.pending).toMatchObject([{ content: { content: 'Text 3' } }]);
});

test('restores the read mark if marking as read fails', async () => {
  const app = setUp();
  const ops = await app.open();
  await app.answer('getReads', { userRead: id(9) });
  await begin(ops.markRead);
  expect(app.asked('markRead')).toEqual([[chatRoom, id(2)]]); // the task's first message, because no message is loaded
  expect((await app.state())?.userRead).toBe(id(2));
  await app.fail('markRead');
  expect((await app.state())?.userRead).toBe(id(9));
});

test('moves the read marks of the user and the customer, and ignores colleagues', async () => {
  const app = setUp();
  const ops = await app.open();
  await run(ops.applyRead(id(5), { __tpe: 'UserRequestOwner', userId: id(901) }));
  await run(ops.applyRead(id(4), { __tpe: 'UserRequestOwner', userId: me }));
  await run(ops.applyRead(id(3), { __tpe: 'Anonymous' }));
  await app.answer('getReads', { userRead: id(1), otherPartyDeliver: id(6) }); // the pushed `userRead` is newer
  expect(await app.state()).toMatchObject({ userRead: id(4), otherPartyRead: id(3), otherPartyDeliver: id(6) });
});

test('shows a completed conversation up to its last message, even if the first page lacks that message', async () => {
  const app = setUp({ ...chat, chatCompleted });
  const ops = await app.open();
  await run(ops.queueMessage(id(60)));
  await run(ops.loadMissed);
  await begin(ops.load);
  expect(app.asked('queryMessages')).toMatchObject([[chatRoom, { query: { newer: false, from: id(50) } }]]);
  await app.answer('queryMessages', { result: [incoming(49)] });
  expect(app.asked('getMessages')).toEqual([[chatRoom, [id(50)]]]);
  await app.answer('getMessages', new Set([incoming(50)]));
  expect(await numbers(app)).toEqual([49, 50]);
});

test('loads all missed messages after a reconnect', async () => {
  const app = setUp();
  const ops = await app.open();
  await begin(ops.load);
  await app.answer('queryMessages', { result: [incoming(3)], next: 'AQ==' });
  await run(ops.loadMissed);
  await run(ops.queueMessage(id(8)));
  await app.answer('queryMessages', { result: [incoming(7), incoming(6)], next: 'Ag==' });
  expect(app.asked('queryMessages')).toEqual([[chatRoom, { page: 'Ag==', count: 50 }]]);
  await app.answer('queryMessages', { result: [incoming(5), incoming(4), incoming(3)], next: 'Aw==' });
  await app.answer('getMessages', new Set([incoming(8)]));
  expect(await numbers(app)).toEqual([3, 4, 5, 6, 7, 8]);
  expect(app.asked('queryMessages')).toEqual([]);

  // After the next reconnect, a new message is pushed before the missed ones are requested.
  await run(ops.queueMessage(id(12)));
  await app.answer('getMessages', new Set([incoming(12)]));
  await run(ops.loadMissed);
  // The clocks of the service's servers may differ, so a missed message can have an older id than a loaded one.
  await app.answer('queryMessages', { result: [incoming(12), incoming(2)], next: 'BA==' });
  await app.answer('queryMessages', { result: [10, 9, 8, 7].map((n) => incoming(n)), next: 'BQ==' });
  expect(await numbers(app)).toEqual([2, 3, 4, 5, 6, 7, 8, 9, 10, 12]);
});

test('leaves no gap after a reconnect if only pushed messages were loaded before', async () => {
  const app = setUp();
  const ops = await app.open();
  for (const n of [3, 6]) {
    await run(ops.queueMessage(id(n)));
    await app.answer('getMessages', new Set([incoming(n)]));
  }
  await run(ops.loadMissed);
  await app.answer('queryMessages', { result: [incoming(6), incoming(5)], next: 'AQ==' });
  await app.answer('queryMessages', { result: [incoming(4), incoming(3)], next: 'Ag==' });
  expect(app.asked('queryMessages')).toEqual([]);
  expect(await numbers(app)).toEqual([3, 4, 5, 6]);
});

test('after a reconnect, reloads messages that were still being sent', async () => {
  const app = setUp();
  const ops = await app.open();
  await begin(ops.load);
  await app.answer('queryMessages', { result: [incoming(5), outgoing(4), incoming(3)], next: 'AQ==' });
  await run(ops.loadMissed);
  await app.answer('queryMessages', { result: [incoming(6), incoming(5)], next: 'Ag==' });
  await app.answer('queryMessages', {
    result: [outgoing(4, 'Hello', { __tpe: 'SentSuccessfully', at: 7 })],
    next: 'Aw==',
  });
  expect(app.asked('queryMessages')).toEqual([]);
  expect((await app.state())?.display.groups).toMatchObject([[taskId, [{}, { state: { at: 7 } }, {}, {}]]]);
});

test('reloads the read marks after a reconnect', async () => {
  const app = setUp();
  const ops = await app.open();
  await app.answer('getReads', { otherPartyRead: id(3) });
  await run(ops.loadMissed);
  await app.answer('getReads', { otherPartyRead: id(5) });
  expect(await app.state()).toMatchObject({ otherPartyRead: id(5) });
});

test('ignores responses to requests that were sent before a conversation was closed and reopened', async () => {
  const app = setUp();
  const ops = await app.open();
  await begin(ops.load);
  await run(ops.queueMessage(id(10)));
  const late = [app.asked('getReads'), app.asked('queryMessages'), app.asked('getMessages')];
  expect(late.map(({ length }) => length)).toEqual([1, 1, 1]);
  await run(app.service.closeConversation(taskId));
  expect(await runPromise(app.service.conversation(taskId))).toBeUndefined();
  expect(await app.open()).not.toBe(ops);
  await app.answer('getReads', { userRead: id(9) });
  await app.answer('queryMessages', { result: [incoming(3)] });
  await app.answer('getMessages', new Set([incoming(10)]));
  const { userRead, display } = (await app.state())!;
  expect([userRead, display.groups]).toEqual([undefined, []]);
});

test('discards drafts and pending texts when another user signs in', async () => {
  const app = setUp();
  const ops = await app.open();
  await run(ops.setInput('Hello'));
  await begin(ops.send);
  await run(ops.setInput('more'));
  await run(app.service.reset);
  await app.fail('sendMessage');
  await app.open();
  expect(await app.state()).toMatchObject({ pending: [], draft: '', closed: false });
});

test.each<[TaskResultType, boolean]>([
  [chatCompleted, true],
  [{ __tpe: 'Completed', cancelled: false, hashTag: new Set() }, false],
])('ends the conversation only if the chat was completed: %o', async (result, closed) => {
  const app = setUp();
  const ops = await app.open();
  await run(ops.setInput('Hello'));
  await run(app.service.taskClosed(taskId, result));
  expect(await app.state()).toMatchObject({ draft: 'Hello', closed });
});
