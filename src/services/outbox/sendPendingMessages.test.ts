import * as TestClock from 'effect/testing/TestClock';
import { expect, test } from 'vitest';
import { silenceConsole } from '../../../test/silenceConsole';
import { changeEntry } from '../../core/change';
import type { Id } from '../../core/Id';
import type { FailureReason, RequestFailure } from '../../core/RequestFailure';
import { makeSourceRef } from '../../core/SourceRef';
import { Deferred, Effect, type Scope } from '../../effect';
import { sendPendingMessages } from './sendPendingMessages';
import { noUnsentMessages, type UnsentMessages } from './UnsentMessages';
import * as UnsentMessagesSyntax from './UnsentMessagesSyntax';

silenceConsole();

type Places = ReadonlyMap<string, UnsentMessages>;

/** Starts `sendPendingMessages` for two chats with a fake server. The test responds to each request with `answer`. */
const setUp = Effect.gen(function* () {
  const state = makeSourceRef<Places>(new Map(['here', 'there'].map((place) => [place, noUnsentMessages])));
  const asked: string[] = [];
  const answers = new Map<string, Deferred.Deferred<void, RequestFailure>>();
  const ask = (what: string) =>
    Effect.suspend(() => {
      asked.push(what);
      const answer = Deferred.makeUnsafe<void, RequestFailure>();
      answers.set(what, answer);
      return Effect.onInterrupt(Deferred.await(answer), () => Effect.sync(() => asked.push(`no more ${what}`)));
    });
  /** Lets all fibers run until they wait for a response or the clock. */
  const settle = Effect.repeat(Effect.yieldNow, { times: 20 });
  const update = (place: string, by: (written: UnsentMessages) => UnsentMessages) =>
    Effect.andThen(
      state.update((places) => changeEntry(places, place, by)),
      settle,
    );
  const connection = makeSourceRef(0);
  const work = sendPendingMessages(
    {
      ...{ source: state.source, getAll: state.now, change: update },
      send: (_, { id }) => ask(id),
      confirmSentMessages: (place) => ask(`look ${place}`),
    },
    Effect.flatMap(connection.source.subscribe, ({ next }) => {
      const before = connection.now();
      return Effect.repeat(next, { while: (now) => now === before });
    }),
  );
  yield* Effect.forkChild(work, { startImmediately: true });
  return {
    write: (place: string, id: string) =>
      update(place, (written) =>
        UnsentMessagesSyntax.queueMessages(written, {
          id: id as Id,
          content: { __tpe: 'ClientTextContent', content: id, isPrivate: false },
        }),
      ),
    update,
    connect: Effect.andThen(
      connection.update((n) => n + 1),
      settle,
    ),
    answer: (what: string, reason?: FailureReason) =>
      Effect.andThen(
        reason
          ? Deferred.fail(answers.get(what)!, { reason, message: '' })
          : Deferred.succeed(answers.get(what)!, undefined),
        settle,
      ),
    /** The requests since the last call. */
    asked: Effect.map(settle, () => asked.splice(0)),
    writtenIn: (place: string) => state.now().get(place)!,
  };
});
type Given = Effect.Success<typeof setUp>;

const check = (title: string, run: (given: Given) => Effect.Effect<void, never, Scope.Scope>) =>
  test(title, () =>
    Effect.runPromise(Effect.flatMap(setUp, run).pipe(Effect.scoped, Effect.provide(TestClock.layer()))),
  );

check('sends the texts of one chat in order, without delaying other chats', ({ write, answer, asked }) =>
  Effect.gen(function* () {
    for (const id of ['1', '2']) yield* write('here', id);
    yield* write('there', '3');
    expect(yield* asked).toEqual(['1', '3']);
    yield* answer('1', 'Unanswered');
    yield* TestClock.adjust('5 seconds');
    expect(yield* asked).toEqual(['1']);
    yield* answer('1');
    expect(yield* asked).toEqual(['2']);
  }),
);

check('after a reconnect, immediately resends a text that got no response', ({ write, answer, asked, connect }) =>
  Effect.gen(function* () {
    yield* write('here', '1');
    yield* connect;
    expect(yield* asked).toEqual(['1', 'no more 1', '1']);
    yield* answer('1', 'Unanswered');
    yield* connect;
    expect(yield* asked).toEqual(['1']);
  }),
);

check('stops sending a text when it is withdrawn or found on the server', ({ write, update, asked }) =>
  Effect.gen(function* () {
    for (const id of ['1', '2', '3']) yield* write('here', id);
    yield* update('here', (written) => UnsentMessagesSyntax.withdrawMessage(written, '1' as Id));
    expect(yield* asked).toEqual(['1', 'no more 1', '2']);
    yield* update('here', (written) => UnsentMessagesSyntax.removeMessages(written, '2' as Id));
    expect(yield* asked).toEqual(['no more 2', '3']);
  }),
);

check('reports a text as refused only if the server does not have it', ({ write, answer, asked, update, writtenIn }) =>
  Effect.gen(function* () {
    for (const id of ['1', '2']) yield* write('here', id);
    yield* answer('1', 'Overtaken');
    yield* answer('look here', 'Unanswered');
    expect(writtenIn('here').pending).toHaveLength(2);
    yield* TestClock.adjust('5 seconds');
    expect(yield* asked).toEqual(['1', 'look here', 'look here']);
    yield* answer('look here');
    expect(writtenIn('here')).toMatchObject({ draft: '1', takenBack: [{ refusal: { reason: 'Overtaken' } }] });

    yield* answer('2', 'Broken');
    // Simulates a search that finds message 2 on the server.
    yield* update('here', (written) => UnsentMessagesSyntax.removeMessages(written, '2' as Id));
    yield* answer('look here');
    expect(writtenIn('here')).toMatchObject({ draft: '1', pending: [] });
  }),
);

check('searches for a sent text that no push has confirmed', ({ write, answer, asked, update }) =>
  Effect.gen(function* () {
    for (const id of ['1', '2']) {
      yield* write('here', id);
      yield* answer(id);
    }
    yield* write('there', '3');
    yield* answer('3');
    yield* update('here', (written) => UnsentMessagesSyntax.removeMessages(written, '2' as Id));
    yield* update('there', (written) => UnsentMessagesSyntax.removeMessages(written, '3' as Id));
    yield* TestClock.adjust('3 seconds');
    expect(yield* asked).toEqual(['1', '2', '3', 'look here']);
    yield* answer('look here', 'Unanswered');
    yield* TestClock.adjust('5 seconds');
    expect(yield* asked).toEqual(['look here']);
  }),
);
