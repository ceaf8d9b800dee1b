import * as TestClock from 'effect/testing/TestClock';
import { expect, test } from 'vitest';
import { findWork, getWrittenTexts, openDesk } from '../../../test/desk';
import { runWithTestClock, startPhone, until } from '../../../test/phone';
import { silenceConsole } from '../../../test/silenceConsole';
import { Effect } from '../../effect';
import { toMessengerTask } from '../../services/messenger/toMessengerTask';

silenceConsole();

test('receives the changes of a reopened task, even if the service is slow to close its earlier stream', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const ann = yield* startPhone('ann', { fresh: true });
      const jana = yield* startPhone('jana', { beside: ann.server });
      const work = yield* findWork([ann, jana]);
      const [desk, { session, rooms }] = [yield* openDesk(ann, work), yield* openDesk(jana, work)];
      const { id, workspaceId } = work.task;
      const asked = (what: RegExp, times: number) =>
        until(async () => expect(await Effect.runPromise(ann.getRequests(what))).toHaveLength(times));
      yield* asked(/detail\/./, 1);
      yield* ann.simulateFault({ path: '/detail/$', fault: 'slow' });
      yield* desk.session.openTasks.close(id);
      yield* asked(/detail\/$/, 1);
      // This push message shows that the connection is alive. Otherwise the slow request would cause a reconnect.
      yield* session.chats.sendContent(rooms[1]!, { __tpe: 'ClientTextContent', content: 'Hello', isPrivate: false });
      yield* until(() => expect(getWrittenTexts(desk)).toContain('Hello'));
      yield* TestClock.adjust('4 seconds');
      yield* desk.session.openTasks.open(id, workspaceId);
      yield* desk.conversation;
      yield* asked(/detail\/./, 2);
      yield* ann.release;
      const { chatRoom } = toMessengerTask(work.task)!.messengerChat;
      yield* Effect.promise(() => ann.server.writeAsCustomer(chatRoom, 'Is anybody there?'));
      yield* TestClock.adjust('1 minute');
      yield* until(() => expect(getWrittenTexts(desk)).toContain('Is anybody there?'));
    }),
  ));
