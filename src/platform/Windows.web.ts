import { Effect } from '../effect';
import { getAllowedStorage, tryBrowserApi } from './allowed';
import { attempt } from './attempt';

type StorageKeys = readonly [string, ...string[]];
const keysOfThisWindow = new Map<string, StorageKeys>();

/** The storage keys of this window for the given key: its own first, then those taken over from closed windows. */
export const ownStorageKeys = (key: string): StorageKeys => keysOfThisWindow.get(key) ?? [key];
/** The storage keys of other windows, whether open or closed, for the given key. */
export const otherStorageKeys = (key: string): readonly string[] =>
  Object.keys(getAllowedStorage() ?? {}).filter(
    (place) => place.startsWith(key) && !ownStorageKeys(key).includes(place),
  );

/** Locks a storage key until this window is closed. Returns false if another window holds the lock. */
const lockStorageKey = (place: string) =>
  new Promise<boolean>((resolve, reject) => {
    const hold = (lock: Lock | null) => {
      resolve(lock !== null);
      return lock && new Promise<never>(() => {});
    };
    navigator.locks.request(place, { ifAvailable: true }, hold).catch(reject);
  });

/** Takes over the storage keys of closed windows, and chooses the key of this window. */
export const takeOverClosedWindows = (key: string) =>
  attempt(async () => {
    const taken = [...(keysOfThisWindow.get(key) ?? [])];
    for (const place of new Set([key, ...otherStorageKeys(key)])) {
      if (!taken.includes(place) && (await lockStorageKey(place))) taken.push(place);
    }
    const [first = `${key}/${Math.random()}`, ...others] = taken;
    await lockStorageKey(first);
    keysOfThisWindow.set(key, [first, ...others]);
  });

/** What this window has left under the storage keys of closed windows, for the next window that opens. */
const releasedTexts = new Map<string, string | null>();
/**
 * Waits until another window with data under the key is closed. Only one window gets its storage key, and holds it
 * until `release`.
 */
export const waitForClosedWindow = (key: string) =>
  Effect.callback<{ readonly place: string; readonly release: Effect.Effect<void> }>((resume) => {
    const asked = new Set<string>();
    const waiting = new AbortController();
    const take = (place: string) => () =>
      new Promise<void>((done) => {
        if (waiting.signal.aborted) return done();
        stop();
        const release = Effect.sync(() => {
          releasedTexts.set(place, localStorage.getItem(place));
          done();
        });
        return resume(Effect.succeed({ place, release }));
      });
    const ask = () => {
      for (const place of otherStorageKeys(key)) {
        if (asked.has(place) || localStorage.getItem(place) === releasedTexts.get(place)) continue;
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
  channel ??= tryBrowserApi(() => new BroadcastChannel('log-out'));
  return channel;
};
export const broadcastLogOut = (userId: string) => Effect.sync(() => otherWindows()?.postMessage(userId));
export const onLogOutElsewhere = (handler: (userId: string) => void) =>
  Effect.sync(() => {
    const others = otherWindows();
    if (others) others.onmessage = ({ data }) => handler(data);
  });
