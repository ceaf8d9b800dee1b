import { Effect } from '../effect';
import { allowed, allowedStorage } from './allowed';
import { attempt } from './attempt';

type Places = readonly [string, ...string[]];
const own = new Map<string, Places>();

/** The storage keys of this window for the given key: its own first, then those taken over from closed windows. */
export const ownPlaces = (key: string): Places => own.get(key) ?? [key];
/** The storage keys of other windows, whether open or closed, for the given key. */
export const otherPlaces = (key: string): readonly string[] =>
  Object.keys(allowedStorage() ?? {}).filter((place) => place.startsWith(key) && !ownPlaces(key).includes(place));

/** Locks a storage key until this window is closed. Returns false if another window holds the lock. */
const claim = (place: string) =>
  new Promise<boolean>((resolve, reject) => {
    const hold = (lock: Lock | null) => {
      resolve(lock !== null);
      return lock && new Promise<never>(() => {});
    };
    navigator.locks.request(place, { ifAvailable: true }, hold).catch(reject);
  });

/** Takes over the storage keys of closed windows, and chooses the key of this window. */
export const takeOver = (key: string) =>
  attempt(async () => {
    const taken = [...(own.get(key) ?? [])];
    for (const place of new Set([key, ...otherPlaces(key)])) {
      if (!taken.includes(place) && (await claim(place))) taken.push(place);
    }
    const [first = `${key}/${Math.random()}`, ...others] = taken;
    await claim(first);
    own.set(key, [first, ...others]);
  });

/** What this window has left under the storage keys of closed windows, for the next window that opens. */
const left = new Map<string, string | null>();
/**
 * Waits until another window with data under the key is closed. Only one window gets its storage key, and holds it
 * until `release`.
 */
export const nextClosed = (key: string) =>
  Effect.callback<{ readonly place: string; readonly release: Effect.Effect<void> }>((resume) => {
    const asked = new Set<string>();
    const waiting = new AbortController();
    const take = (place: string) => () =>
      new Promise<void>((done) => {
        if (waiting.signal.aborted) return done();
        stop();
        const release = Effect.sync(() => {
          left.set(place, localStorage.getItem(place));
          done();
        });
        return resume(Effect.succeed({ place, release }));
      });
    const ask = () => {
      for (const place of otherPlaces(key)) {
        if (asked.has(place) || localStorage.getItem(place) === left.get(place)) continue;
        asked.add(place);
        // `stop` cancels the remaining requests, which rejects their promises.
        navigator.locks.request(place, { signal: waiting.signal }, take(place)).catch(() => {});
      }
    };
    const stop = () => {
      removeEventListener('storage', ask);
      waiting.abort();
    };
    addEventListener('storage', ask); // other windows may open later
    ask();
    return Effect.sync(stop);
  });

let channel: BroadcastChannel | undefined;
const otherWindows = () => {
  channel ??= allowed(() => new BroadcastChannel('log-out'));
  return channel;
};
export const tellLogOut = (userId: string) => Effect.sync(() => otherWindows()?.postMessage(userId));
export const hearLogOut = (handler: (userId: string) => void) =>
  Effect.sync(() => {
    const others = otherWindows();
    if (others) others.onmessage = ({ data }) => handler(data);
  });
