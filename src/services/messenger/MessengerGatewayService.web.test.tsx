import * as TestClock from 'effect/testing/TestClock';
import { expect, test } from 'vitest';
import { type Phone, runWithTestClock, startPhone, until } from '../../../test/phone';
import { silenceConsole } from '../../../test/silenceConsole';
import { Effect, Fiber } from '../../effect';
import * as TaskQuerySyntax from '../../messages/task/TaskQuerySyntax';
import type { MessengerTask } from './MessengerState';

const logged = silenceConsole();

/** The phones of two colleagues, who have the same customer's task open. */
const setUp = Effect.gen(function* () {
  const ann = yield* startPhone('ann', { fresh: true });
  const jana = yield* startPhone('jana', { beside: ann.server });
  const query = { ...TaskQuerySyntax.empty, fullText: 'order 4802' };
  const [task] = (yield* ann.routing.task.queryTasks(undefined, { query, count: 1 })).result;
  const { id: taskId, tpe: chatTask, workspaceId } = task!;
  if (chatTask.__tpe !== 'ChatTask' || chatTask.tpe.__tpe !== 'MessengerChat') throw new Error('Not a messenger task');
  const chat: MessengerTask = { taskId, chatTask, messengerChat: chatTask.tpe };

  /** Opens the task as its screen does, so that its changes are pushed. */
  const listen = ({ session }: Pick<Phone, 'session'>) => session.openTasks.open(taskId, workspaceId);
  const open = ({ messenger }: Phone) => messenger.openConversation(chat);
  for (const { session } of [ann, jana]) {
    yield* listen({ session });
    const taskNow = () => session.state.now().tasks.details.get(taskId)?.task;
    const before = taskNow();
    yield* until(() => expect(taskNow()).not.toBe(before)); // the task was reloaded
  }
  const state = ({ messenger }: Phone) => {
    const { next } = Effect.runSync(messenger.source.subscribe);
    return Effect.runSync(next).communications.get(taskId)!;
  };
  return {
    ...{ ann, jana, listen, open, state, chatRoom: chatTask.tpe.chatRoom },
    conversations: [yield* open(ann), yield* open(jana)] as const,
    close: ({ messenger }: Phone) => messenger.closeConversation(taskId),
    complete: ({ routing }: Phone) => routing.task.completeTask(workspaceId, taskId, { hashTags: new Set() }),
    /** The texts of the loaded messages that the tests have sent. */
    written: (phone: Phone) =>
      state(phone).display.groups.flatMap(([, messages]) =>
        messages.flatMap(({ messageText }) => (messageText?.startsWith('Test') ? messageText : [])),
      ),
  };
});

test('shows both colleagues the delivered message only once, even if its response is lost', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { ann, jana, conversations, state, written } = yield* setUp;
      const [anns, janas] = conversations;
      yield* anns.load;
      // The server creates the page before the message. Either of them may arrive first.
      yield* jana.simulateFault({ path: '^/messenger/.*/query', fault: 'held' });
      const loading = yield* Effect.forkChild(janas.load);
      yield* until(async () => expect(await Effect.runPromise(jana.getRequests(/messenger.*query/))).toHaveLength(1));
      yield* ann.simulateFault({ path: '^/communication/.*/send', fault: 'lost' });
      yield* anns.setInput('Test 1');
      yield* anns.send;
      yield* jana.release;
      yield* Fiber.join(loading);
      yield* until(() => {
        for (const phone of [ann, jana]) {
          const { pending, otherPartyDeliver, display } = state(phone);
          const last = display.groups.at(-1)?.[1].at(-1);
          expect(last).toMatchObject({ messageText: 'Test 1', state: { __tpe: 'SentSuccessfully' } });
          expect([written(phone), pending, otherPartyDeliver]).toEqual([['Test 1'], [], last?.messageId]);
        }
      });
    }),
  ));

test('keeps a failed text when the conversation is closed, and resends it only once', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { ann, jana, conversations, state, written, open, close } = yield* setUp;
      const [anns, janas] = conversations;
      yield* janas.load;
      yield* ann.simulateFault({ path: '^/communication/.*/send', fault: { status: 500 } });
      yield* anns.setInput('Test 1');
      yield* anns.send;
      yield* anns.setInput('half a sen');
      yield* close(ann);
      const again = yield* open(ann);
      yield* again.load;
      yield* until(() => expect(state(ann).pending).toMatchObject([{ refusal: { reason: 'Broken' } }]));
      const { pending, draft } = state(ann);
      expect(draft).toBe('half a sen');
      yield* Effect.all(
        [1, 2].map(() => again.sendAgain(pending[0]!.id)),
        { concurrency: 2 },
      );
      yield* until(() => {
        expect(state(ann).pending).toEqual([]);
        expect([written(ann), written(jana)]).toEqual([['Test 1'], ['Test 1']]);
      });
    }),
  ));

test('loads messages that were missed while offline, each of them once', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { ann, jana, conversations, state, written, complete } = yield* setUp;
      const [anns, janas] = conversations;
      yield* anns.load;
      yield* Effect.promise(ann.server.cutSockets);
      yield* ann.simulateFault({ path: '^/communication/.*/send', fault: 'lost' });
      yield* anns.setInput('Test 1');
      yield* anns.send;
      yield* until(async () => expect(await Effect.runPromise(ann.getRequests(/send$/))).toHaveLength(1));
      const more = Array.from({ length: 10 }, (_, n) => `Test ${n + 2}`); // so that the first page lacks Ann's message
      for (const text of more) yield* Effect.andThen(janas.setInput(text), janas.send);
      yield* until(() => expect(written(jana)).toEqual(['Test 1', ...more]));
      yield* complete(jana);
      yield* until(() => expect(state(jana).closed).toBe(true));

      yield* TestClock.adjust('5 seconds');
      yield* until(() => {
        expect(written(ann)).toEqual(['Test 1', ...more]);
        expect(state(ann)).toMatchObject({ pending: [], closed: true });
      });
    }),
  ));

test('loads messages that a customer sent before the server could push them', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { ann, conversations, chatRoom, written } = yield* setUp;
      yield* conversations[0].load;
      yield* ann.simulateFault({ path: 'task/stream', fault: { status: 500 } });
      yield* Effect.promise(ann.server.cutSockets);
      yield* until(() => expect(ann.session.state.now()).not.toHaveProperty('connectionId'));
      yield* TestClock.adjust('5 seconds');
      yield* until(() => expect(logged()).toContainEqual(['Unable to request task details.', expect.any(String)]));
      yield* Effect.promise(() => ann.server.writeAsCustomer(chatRoom, 'Test 1'));
      yield* TestClock.adjust('5 seconds');
      yield* until(() => expect(written(ann)).toEqual(['Test 1']));
    }),
  ));

test('keeps messages marked as read if the response is lost', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { ann, conversations, state } = yield* setUp;
      yield* conversations[0].load;
      yield* ann.simulateFault({ path: '^/messenger/.*/read/', fault: 'lost', times: 3 });
      yield* Effect.flip(conversations[0].markRead);
      const newest = state(ann).display.groups.at(-1)?.[1].at(-1)?.messageId;
      yield* until(() => expect(state(ann).userRead).toBe(newest));
    }),
  ));

test('ends all requests on sign-out, and sends the pending text after the next sign-in', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { ann, conversations, listen, state, written } = yield* setUp;
      const [anns] = conversations;
      yield* anns.load;
      const { userRead } = state(ann);
      yield* Effect.promise(ann.server.cutSockets);
      yield* anns.setInput('Test 1');
      yield* ann.simulateFault({ path: '/(send$|read/)', fault: 'never', times: 2 });
      const fibers = yield* Effect.forEach([anns.send, anns.markRead], (work) => Effect.forkChild(work));
      yield* until(async () => expect(await Effect.runPromise(ann.getRequests(/\/(send$|read\/)/))).toHaveLength(2));
      yield* ann.session.signOut;
      yield* TestClock.adjust('3 seconds');
      for (const fiber of fibers) yield* Fiber.await(fiber);
      expect(state(ann).userRead).toBe(userRead);
      expect(state(ann).pending).toMatchObject([{ content: { content: 'Test 1' } }]);

      yield* listen({ session: yield* ann.startSession });
      yield* until(() => expect([written(ann), state(ann).pending]).toEqual([['Test 1'], []]));
    }),
  ));
