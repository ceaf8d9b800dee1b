import { Effect } from '../effect';
import { attempt } from '../platform/attempt';
import { isBrowser } from '../platform/Platform';
import type { RequestFailure } from './RequestFailure';

/** Something that the first screen does not need. Phones have it on board and read it at its first use. */
export interface Later<A> {
  /** Nothing until it has been loaded. */
  readonly loaded: () => A | undefined;
  readonly load: Effect.Effect<A, RequestFailure>;
}
const notLoaded = ({ message }: Error): RequestFailure => ({ reason: 'NotArrived', message });
/** The newest first: screens come before the libraries that some of them use. */
const all: Later<unknown>['load'][] = [];

/** Takes `() => import('…')`, which makes a file of its own for browsers. */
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

/** For when the first screen stands: without a connection, a browser could not fetch them any more. */
export const fetchAhead = Effect.suspend(() =>
  isBrowser ? Effect.forEach(all, (load) => Effect.ignore(load), { discard: true }) : Effect.void,
);
