import { Effect } from '../effect';
import { attempt } from '../platform/attempt';
import { isBrowser } from '../platform/Platform';
import type { RequestFailure } from './RequestFailure';

/** A module that the first screen does not need. Browsers download it later; phones have it in their bundle. */
export interface LazyModule<A> {
  /** Returns undefined until the module has been loaded. */
  readonly getLoaded: () => A | undefined;
  readonly load: Effect.Effect<A, RequestFailure>;
}
const toLoadFailure = ({ message }: Error): RequestFailure => ({ reason: 'NotArrived', message });
/** The last registered module comes first, so that screens are loaded before the libraries that some of them use. */
const allLoads: LazyModule<unknown>['load'][] = [];

/** Defers loading a module. `importModule` must call `import('…')`, so that browsers get the module as its own file. */
export const lazyImport = <A>(importModule: () => Promise<A>): LazyModule<A> => {
  let loaded: A | undefined;
  const load = Effect.suspend(() =>
    loaded
      ? Effect.succeed(loaded)
      : Effect.mapBoth(attempt(importModule), { onSuccess: (found) => (loaded = found), onFailure: toLoadFailure }),
  );
  allLoads.unshift(load);
  return { getLoaded: () => loaded, load };
};

/** Loads all deferred modules in advance, because browsers cannot download them offline. Does nothing on phones. */
export const preloadModules = Effect.suspend(() =>
  isBrowser ? Effect.forEach(allLoads, (load) => Effect.ignore(load), { discard: true }) : Effect.void,
);
