import * as TestClock from 'effect/testing/TestClock';
import { vi } from 'vitest';
import { Effect, Redacted, type Scope } from '../src/effect';
import { signIn } from '../src/screens/main/signIn';
import { build } from '../src/services/MobileRuntime';
import { openSession } from '../src/session/Session';
import { openServer } from '../standin/client';

/** Waits in real time until `check` no longer throws. */
export const until = (check: () => unknown) => Effect.promise(() => vi.waitFor(check));
/** Advances the apps' clock in small steps until `isDone`, because a test cannot know when an app starts a timer. */
export const advanceClockUntil = (isDone: () => boolean) => {
  const aWhile = Effect.promise(() => new Promise((resolve) => setTimeout(resolve, 300)));
  return Effect.repeat(Effect.andThen(aWhile, TestClock.adjust('3 seconds')), { until: isDone });
};

/** Runs a test, then closes everything that it has opened. The apps' clock advances only when the test advances it. */
export const runWithTestClock = (test: Effect.Effect<void, unknown, Scope.Scope>) =>
  Effect.runPromise(test.pipe(Effect.scoped, Effect.provide(TestClock.layer({ warningDelay: '1 minute' }))));

/** Simulates a phone with a server of its own: starts the whole app without its screens, and signs a user in. */
export const startPhone = (firstName: string, serverOptions?: Parameters<typeof openServer>[0]) =>
  Effect.gen(function* () {
    const server = yield* Effect.acquireRelease(
      Effect.promise(() => openServer({ sendsInitialState: true, ...serverOptions })),
      ({ kill }) => Effect.promise(kill),
    );
    const runtime = yield* build;
    yield* runtime.httpService.useServers([server]);
    const startSessionAs = (name: string) =>
      Effect.gen(function* () {
        const copy = { ...runtime }; // as after a change of the language or time zone
        const user = yield* signIn(copy, { userName: `${name}@example.com`, password: Redacted.make('welcome') });
        const session = yield* Effect.acquireRelease(openSession(copy, user), ({ end }) => end);
        const hasInitialState = () => {
          const { connectionId, tasks } = session.state.now();
          // The saved queries are the last part of the initial state.
          if (!connectionId || !tasks.allQueriesReceived) throw new Error(`${name} has no initial state`);
        };
        yield* until(hasInitialState);
        return session;
      });
    const startSession = startSessionAs(firstName);
    const session = yield* startSession;
    return {
      ...runtime,
      firstName,
      server,
      session,
      startSession,
      startSessionAs,
      /** Simulates a fault for the next requests whose path matches. */
      simulateFault: (fault: Parameters<typeof server.simulateFault>[0]) =>
        Effect.promise(() => server.simulateFault(fault)),
      /** Releases the requests held back by faults. */
      release: Effect.promise(server.release),
      /** Lists the requests so far whose method and path match, for example "GET /user". */
      getRequests: (pattern: RegExp) =>
        Effect.map(Effect.promise(server.requests), (all) =>
          all.map(({ method, path }) => `${method} ${path}`).filter((line) => pattern.test(line)),
        ),
    };
  });
export type Phone = Effect.Success<ReturnType<typeof startPhone>>;
