import { Effect } from '../effect';
import { attempt } from '../platform/attempt';
import { isBrowser } from '../platform/Platform';
import type { RequestFailure } from './RequestFailure';

/** A module that the first screen does not need. Browsers download it later; phones have it in their bundle. */
export interface Later<A> {
  /** Returns undefined until the module has been loaded. */
  readonly loaded: () => A | undefined;
  readonly load: Effect.Effect<A, RequestFailure>;
}
const notLoaded = ({ message }: Error): RequestFailure => ({ reason: 'NotArrived', message });
/** The latest registration comes first, so that screens are loaded before the libraries that some of them use. */
const all: Later<unknown>['load'][] = [];

/** Defers loading a module. `bring` must be `() => import('…')`, which makes a separate file for browsers. */
export const later = <A>(bring: () => Promise<A>): Later<A> => {
  let loaded: A | undefined;
  const load = Effect.suspend(() =>
    loaded
      ? Effect.succeed(loaded)
      : Effect.mapBoth(attempt(bring), { onSuccess: (found) => (loaded = found), onFailure: notLoaded }),
  );
  all.unshift(load);
  return { loaded: () => loaded, load };
};

/** Downloads all deferred modules once the first screen is shown, as a browser could not load them while offline. */
export const fetchAhead = Effect.suspend(() =>
  isBrowser ? Effect.forEach(all, (load) => Effect.ignore(load), { discard: true }) : Effect.void,
);
