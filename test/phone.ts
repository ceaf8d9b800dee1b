import * as TestClock from 'effect/testing/TestClock';
import { vi } from 'vitest';
import { Effect, Redacted, type Scope } from '../src/effect';
import { signIn } from '../src/screens/main/signIn';
import { build } from '../src/services/MobileRuntime';
import { openSession } from '../src/session/Session';
import { openServer } from '../standin/client';

/** Waits for what the server and the apps do in their own time. */
export const until = (check: () => unknown) => Effect.promise(() => vi.waitFor(check));
/** The same where time has to pass for the apps too: nobody can say when they begin to wait for that. */
export const untilInTime = (isDone: () => boolean) => {
  const aWhile = Effect.promise(() => new Promise((resolve) => setTimeout(resolve, 300)));
  return Effect.repeat(Effect.andThen(aWhile, TestClock.adjust('3 seconds')), { until: isDone });
};

/** Ends all that the test has opened. For the apps no time passes but what the test lets pass. */
export const live = (test: Effect.Effect<void, unknown, Scope.Scope>) =>
  Effect.runPromise(test.pipe(Effect.scoped, Effect.provide(TestClock.layer({ warningDelay: '1 minute' }))));

/** The whole app but its screens, as on a phone of its own, with somebody signed in at a server of its own. */
export const startPhone = (firstName: string, beside?: Parameters<typeof openServer>[0]) =>
  Effect.gen(function* () {
    const server = yield* Effect.acquireRelease(
      Effect.promise(() => openServer({ greets: true, ...beside })),
      ({ kill }) => Effect.promise(kill),
    );
    const runtime = yield* build;
    yield* runtime.httpService.useServers([server]);
    const enterAs = (name: string) =>
      Effect.gen(function* () {
        const user = yield* signIn(runtime, { userName: `${name}@example.com`, password: Redacted.make('welcome') });
        const session = yield* Effect.acquireRelease(openSession(runtime, user), ({ end }) => end);
        const isConnected = () => {
          const { connectionId, userAuxTeam } = session.state.now();
          if (!connectionId || !userAuxTeam.users.has(session.userId)) throw new Error(`${name} is not connected`);
        };
        yield* until(isConnected);
        return session;
      });
    const enter = enterAs(firstName);
    const session = yield* enter;
    return {
      ...runtime,
      firstName,
      server,
      session,
      enter,
      enterAs,
      /** Lets something go wrong with the next request. */
      fails: (fault: Parameters<typeof server.fault>[0]) => Effect.promise(() => server.fault(fault)),
      /** Lets the answers go that were to be held. */
      release: Effect.promise(server.release),
      /** The requests so far whose method and path match. */
      asked: (what: RegExp) =>
        Effect.map(Effect.promise(server.requests), (all) =>
          all.map(({ method, path }) => `${method} ${path}`).filter((line) => what.test(line)),
        ),
    };
  });
export type Phone = Effect.Success<ReturnType<typeof startPhone>>;
