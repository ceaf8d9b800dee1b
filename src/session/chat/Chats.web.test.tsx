import * as TestClock from 'effect/testing/TestClock';
import { expect, test } from 'vitest';
import { type Phone, runWithTestClock, startPhone, until } from '../../../test/phone';
import { silenceConsole } from '../../../test/silenceConsole';
import { Effect } from '../../effect';
import type { RoomId } from '../../messages/messaging/RoomId';
import type { ChatState } from './ChatState';

silenceConsole();

const text = (content: string) => ({ __tpe: 'ClientTextContent', content, isPrivate: false }) as const;
const stateOf = ({ session }: Phone) => Effect.runSync(session.state.get);

/** Ann's and Petr's phones, on which their private chat is open. Each phone has helpers such as `write`. */
const twoInChat = Effect.gen(function* () {
  const ann = yield* startPhone('ann', { fresh: true });
  const petr = yield* startPhone('petr', { beside: ann.server });
  const side = (phone: Phone, other: Phone) => {
    const { session } = phone;
    const room: RoomId = { __tpe: 'UserPrivateRoom', from: session.userId, to: other.session.userId };
    const chat = (): ChatState => stateOf(phone).messaging.chats.get(room.to)!;
    return {
      ...phone,
      room,
      chat,
      write: (content: string) => session.chats.sendContent(room, text(content)),
      /** Waits until these are the last messages of the chat and no pending message is visible. */
      sees: (...expected: readonly string[]) =>
        until(() => {
          const { items, pending } = chat();
          const last = items.slice(-expected.length).map(({ content }) => 'content' in content && content.content);
          expect([last, pending.filter(({ hiddenBy }) => !hiddenBy)]).toEqual([expected, []]);
        }),
      goOffline: Effect.gen(function* () {
        yield* Effect.promise(phone.server.cutSockets);
        yield* until(() => expect(stateOf(phone)).not.toHaveProperty('connectionId'));
      }),
      goOnline: Effect.gen(function* () {
        yield* TestClock.adjust('5 seconds');
        yield* until(() => expect(stateOf(phone)).toHaveProperty('connectionId'));
      }),
    };
  };
  const [one, other] = [side(ann, petr), side(petr, ann)];
  for (const { session, room, chat } of [one, other]) {
    yield* session.state.update((main) => ({
      ...main,
      navigationState: [{ __tpe: 'UserSingle', userId: room.to }],
    }));
    yield* session.chats.open(room);
    yield* until(() => expect(chat().items.length).toBeGreaterThan(0));
  }
  return { ann: one, petr: other };
});

test('shows two users the same complete chat after each of them has been offline', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { ann, petr } = yield* twoInChat;
      yield* Effect.all([ann.write('1'), ann.write('2')]);
      yield* petr.sees('1', '2');

      yield* petr.goOffline;
      yield* ann.write('3');
      yield* ann.sees('1', '2', '3');
      yield* petr.simulateFault({ path: '/messaging/private/', fault: 'lost', times: 3 });
      yield* petr.write('4');
      yield* petr.write('5');
      yield* until(() => expect(Effect.runPromise(petr.getRequests(/POST .messaging/))).resolves.toHaveLength(3));
      yield* petr.goOnline;
      yield* petr.sees('3', '4', '5');
      yield* ann.sees('3', '4', '5');

      yield* ann.goOffline;
      yield* Effect.forEach(
        Array.from({ length: 30 }, (_, i) => String(10 + i)),
        petr.write,
      );
      yield* petr.sees('37', '38', '39');
      yield* ann.goOnline;
      yield* ann.sees('3', '4', '5', ...Array.from({ length: 30 }, (_, i) => String(10 + i)));
    }),
  ));

test('does not report a delivered message as refused when only its retry was refused', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { ann } = yield* twoInChat;
      yield* ann.goOffline;
      const sent = '/messaging/private/[^/]*/[^/]*-[^/]*$';
      yield* ann.simulateFault({ path: sent, fault: 'lost', times: 2 });
      yield* ann.simulateFault({ path: sent, fault: { status: 404 } });
      yield* ann.write('1');
      yield* ann.write('1');
      yield* until(() => expect(ann.chat().pending.every(({ isAccepted }) => isAccepted)).toBe(true));
      expect(ann.chat().takenBack).toEqual([]);
      yield* TestClock.adjust('3 seconds');
      yield* ann.sees('1', '1');
    }),
  ));

test('does not take a response with 404 for the beginning of a chat that has messages', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { ann, petr } = yield* twoInChat;
      yield* Effect.forEach(Array(30).fill('Hi'), petr.write);
      yield* until(() => expect(ann.chat().items.length).toBeGreaterThan(30));
      yield* ann.session.chats.open(ann.room); // now the chat contains only its newest page
      yield* ann.simulateFault({ path: '/history/', fault: { status: 404 } });
      yield* ann.session.chats.loadOlder(ann.room);
      expect(ann.chat().pages).toMatchObject({ __tpe: 'Failed' });
    }),
  ));

test('restores unsent messages when their author signs in again, but not for another user', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { ann, petr } = yield* twoInChat;
      yield* ann.goOffline;
      yield* ann.simulateFault({ path: '/messaging/private/', fault: 'never' });
      yield* ann.write('1');
      yield* ann.session.chats.change(ann.room, (chat) => ({ ...chat, draft: 'And' }));
      yield* petr.sees('1');
      yield* ann.session.signOut;

      const { state, signOut } = yield* ann.startSession;
      const chat = () => state.now().messaging.chats.get(ann.room.to);
      yield* until(() => expect(chat()).toMatchObject({ draft: 'And', pending: [{ isAccepted: true }] }));
      yield* petr.sees('1');
      yield* signOut;
      expect((yield* ann.startSessionAs('jana')).state.now().messaging.chats.size).toBe(0);
    }),
  ));

test('retries until it has loaded the read marks that were missed while disconnected', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { ann, petr } = yield* twoInChat;
      yield* ann.write('1');
      yield* petr.sees('1');
      const { id } = petr.chat().items.at(-1)!;
      yield* ann.session.chats.markRead(ann.room, id);
      yield* until(() => expect(stateOf(ann).messaging.ownPrivateReads.get(ann.room.to)).toBe(id));
      yield* ann.goOffline;
      yield* petr.session.chats.markRead(petr.room, id);
      yield* until(() => expect(stateOf(petr).messaging.ownPrivateReads.get(petr.room.to)).toBe(id));
      yield* ann.simulateFault({ path: '/reads$', fault: { status: 500 } });
      yield* ann.goOnline;
      yield* until(() => expect(stateOf(ann).messaging.privateReads.get(ann.room.to)).toBe(id));
    }),
  ));
