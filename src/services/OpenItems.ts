import { makeSourceRef } from '../core/SourceRef';
import { startInScope } from '../core/work';
import { Deferred, Effect, Exit, Scope } from '../effect';

interface OpenItemOptions<S, A> {
  /** Adds the opened item to the state. */
  readonly addToState: (state: S) => S;
  readonly makeOperations: (scope: Scope.Scope) => A;
  /** Keeps the item up to date. Interrupted when the item is closed. */
  readonly keepUpToDate: (operations: A) => Effect.Effect<unknown>;
}

/**
 * Keeps track of the items that screens have open, such as contacts or conversations. Closing an item removes its part
 * of the shared state and ends the item's background work.
 */
export const makeOpenItems = <K, S, A>(empty: S, removeFromState: (state: S, key: K) => S) => {
  const state = makeSourceRef(empty);
  const openItems = new Map<K, { readonly operations: A; readonly scope: Scope.Closeable }>();
  const pendingLoads = new Map<K, Deferred.Deferred<A | undefined>>();
  /** The parent scope of all open items and running loads. Closed by `reset`. */
  let parentScope = Scope.makeUnsafe('parallel');

  const get = (key: K): A | undefined => openItems.get(key)?.operations;
  return {
    state,
    get,
    allOperations: (): readonly A[] => [...openItems.values()].map(({ operations }) => operations),
    /** Opens an item. If it is already open, returns its operations unchanged. */
    open: (key: K, { addToState, makeOperations, keepUpToDate }: OpenItemOptions<S, A>): Effect.Effect<A> =>
      Effect.gen(function* () {
        const open = get(key);
        if (open) return open;
        const scope = Scope.forkUnsafe(parentScope, 'parallel');
        const operations = makeOperations(scope);
        openItems.set(key, { operations, scope });
        yield* state.update(addToState);
        yield* startInScope(scope, keepUpToDate(operations), 'Failed to keep an open item up to date');
        return operations;
      }),
    /**
     * Runs a request that loads and opens an item. Concurrent calls for the same item share one request, which
     * continues even if a caller is interrupted.
     */
    load: (key: K, request: Effect.Effect<A | undefined>): Effect.Effect<A | undefined> =>
      Effect.gen(function* () {
        const open = get(key);
        if (open) return open;
        const running = pendingLoads.get(key);
        if (running) return yield* Deferred.await(running);
        const result = Deferred.makeUnsafe<A | undefined>();
        pendingLoads.set(key, result);
        const run = Effect.onExit(request, (exit) => {
          if (pendingLoads.get(key) === result) pendingLoads.delete(key);
          return Deferred.succeed(result, Exit.isSuccess(exit) ? exit.value : undefined);
        });
        yield* startInScope(parentScope, run, 'Failed to open an item');
        return yield* Deferred.await(result);
      }),
    close: (key: K): Effect.Effect<void> =>
      Effect.gen(function* () {
        const open = openItems.get(key);
        openItems.delete(key);
        yield* state.update((all) => removeFromState(all, key));
        if (open) yield* Scope.close(open.scope, Exit.void);
      }),
    /** Closes all items when the user logs out or a different user signs in. */
    reset: Effect.gen(function* () {
      const ended = parentScope;
      parentScope = Scope.makeUnsafe('parallel');
      openItems.clear();
      pendingLoads.clear();
      yield* state.set(empty);
      yield* Scope.close(ended, Exit.void);
    }),
  };
};
