import { Effect } from '../effect';
import { attempt } from './attempt';
import { getAllowedStorage, tryBrowserApi } from './tryBrowserApi';

type StorageKeys = readonly [string, ...string[]];
const keysOfThisWindow = new Map<string, StorageKeys>();

/**
 * Each window stores its data under its own storage key, which starts with `key`. Returns this window's storage key,
 * followed by the storage keys that it has taken over from closed windows.
 */
export const ownStorageKeys = (key: string): StorageKeys => keysOfThisWindow.get(key) ?? [key];
/** Returns the storage keys of all other windows, open or closed. */
export const otherStorageKeys = (key: string): readonly string[] =>
  Object.keys(getAllowedStorage() ?? {}).filter(
    (storageKey) => storageKey.startsWith(key) && !ownStorageKeys(key).includes(storageKey),
  );

/** Locks a storage key until this window is closed. Returns false if another window holds the lock. */
const lockStorageKey = (storageKey: string) =>
  new Promise<boolean>((resolve, reject) => {
    const hold = (lock: Lock | null) => {
      resolve(lock !== null);
      return lock && new Promise<never>(() => {});
    };
    navigator.locks.request(storageKey, { ifAvailable: true }, hold).catch(reject);
  });

/**
 * Takes over all storage keys that no open window uses, such as those of closed windows. The first becomes this
 * window's own key. If there is none, creates a new key.
 */
export const claimStorageKeys = (key: string) =>
  attempt(async () => {
    const taken = [...(keysOfThisWindow.get(key) ?? [])];
    for (const storageKey of new Set([key, ...otherStorageKeys(key)])) {
      if (!taken.includes(storageKey) && (await lockStorageKey(storageKey))) taken.push(storageKey);
    }
    const [first = `${key}/${Math.random()}`, ...others] = taken;
    await lockStorageKey(first);
    keysOfThisWindow.set(key, [first, ...others]);
  });

/** The data under each storage key when this window released the key. Unchanged data is not taken over again. */
const dataAtRelease = new Map<string, string | null>();
/**
 * Waits until another window that has stored data for `key` is closed, and returns that window's storage key. If
 * several windows are waiting, they get the storage key one after another. Each keeps it locked until `release`.
 */
export const waitForClosedWindow = (key: string) =>
  Effect.callback<{ readonly storageKey: string; readonly release: Effect.Effect<void> }>((resume) => {
    const requestedKeys = new Set<string>();
    const waiting = new AbortController();
    const take = (storageKey: string) => () =>
      new Promise<void>((done) => {
        if (waiting.signal.aborted) return done();
        stop();
        const release = Effect.sync(() => {
          dataAtRelease.set(storageKey, localStorage.getItem(storageKey));
          done();
        });
        return resume(Effect.succeed({ storageKey, release }));
      });
    const requestLocks = () => {
      for (const storageKey of otherStorageKeys(key)) {
        if (requestedKeys.has(storageKey) || localStorage.getItem(storageKey) === dataAtRelease.get(storageKey))
          continue;
        requestedKeys.add(storageKey);
        // `stop` cancels the remaining requests, which rejects their promises.
        navigator.locks.request(storageKey, { signal: waiting.signal }, take(storageKey)).catch(() => {});
      }
    };
    const stop = () => {
      removeEventListener('storage', requestLocks);
      waiting.abort();
    };
    addEventListener('storage', requestLocks); // notices windows that open later
    requestLocks();
    return Effect.sync(stop);
  });

let channel: BroadcastChannel | undefined;
const getLogOutChannel = () => {
  channel ??= tryBrowserApi(() => new BroadcastChannel('log-out'));
  return channel;
};
export const broadcastLogOut = (userId: string) => Effect.sync(() => getLogOutChannel()?.postMessage(userId));
export const onLogOutElsewhere = (handler: (userId: string) => void) =>
  Effect.sync(() => {
    const others = getLogOutChannel();
    if (others) others.onmessage = ({ data }) => handler(data);
  });
