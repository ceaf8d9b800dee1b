import { makeSourceRef } from '../core/SourceRef';
import { startIn } from '../core/work';
import { Deferred, Effect, Exit, Scope } from '../effect';

interface Opening<S, A> {
  /** Puts what it shows into the state. */
  readonly enter: (state: S) => S;
  readonly make: (scope: Scope.Scope) => A;
  /** Runs for as long as it is open. */
  readonly begin: (operations: A) => Effect.Effect<unknown>;
}

/**
 * What screens have open, each thing under its key: its part of one state, the operations on it, and a scope that ends
 * its work when it is closed.
 */
export const makeOpened = <K, S, A>(empty: S, leave: (state: S, key: K) => S) => {
  const state = makeSourceRef(empty);
  const opened = new Map<K, { readonly operations: A; readonly scope: Scope.Closeable }>();
  const loads = new Map<K, Deferred.Deferred<A | undefined>>();
  /** Ends when somebody else signs in, with all that is open or being opened. */
  let session = Scope.makeUnsafe('parallel');

  const get = (key: K): A | undefined => opened.get(key)?.operations;
  return {
    state,
    get,
    all: (): readonly A[] => [...opened.values()].map(({ operations }) => operations),
    /** What is open already stays as it is. */
    open: (key: K, { enter, make, begin }: Opening<S, A>): Effect.Effect<A> =>
      Effect.gen(function* () {
        const open = get(key);
        if (open) return open;
        const scope = Scope.forkUnsafe(session, 'parallel');
        const operations = make(scope);
        opened.set(key, { operations, scope });
        yield* state.update(enter);
        yield* startIn(scope, begin(operations), 'Failed to keep something open current');
        return operations;
      }),
    /** Opens it by a request. Those who ask meanwhile wait for the same one, and none of them can end it. */
    load: (key: K, request: Effect.Effect<A | undefined>): Effect.Effect<A | undefined> =>
      Effect.gen(function* () {
        const open = get(key);
        if (open) return open;
        const running = loads.get(key);
        if (running) return yield* Deferred.await(running);
        const result = Deferred.makeUnsafe<A | undefined>();
        loads.set(key, result);
        const run = Effect.onExit(request, (exit) => {
          if (loads.get(key) === result) loads.delete(key);
          return Deferred.succeed(result, Exit.isSuccess(exit) ? exit.value : undefined);
        });
        yield* startIn(session, run, 'Failed to open something');
        return yield* Deferred.await(result);
      }),
    close: (key: K): Effect.Effect<void> =>
      Effect.gen(function* () {
        const open = opened.get(key);
        opened.delete(key);
        yield* state.update((all) => leave(all, key));
        if (open) yield* Scope.close(open.scope, Exit.void);
      }),
    /** For the moment at which somebody else signs in. */
    reset: Effect.gen(function* () {
      const ended = session;
      session = Scope.makeUnsafe('parallel');
      opened.clear();
      loads.clear();
      yield* state.set(empty);
      yield* Scope.close(ended, Exit.void);
    }),
  };
};
