import { getAllowedStorage } from './tryBrowserApi';

const storeNames = ['files', 'credentials'] as const;

/** A request to the database. Read `result` only after the transaction has completed. */
interface StoreRequest<A> {
  readonly result: A;
}
/** The operations of an IndexedDB object store that the app uses. */
interface Store {
  readonly get: <A>(key: string) => StoreRequest<A | undefined>;
  readonly getAllKeys: (range: IDBKeyRange) => StoreRequest<readonly IDBValidKey[]>;
  readonly count: (query: string | IDBKeyRange) => StoreRequest<number>;
  readonly put: (value: unknown, key: string) => unknown;
  readonly delete: (query: string | IDBKeyRange) => unknown;
}

/** A store in memory, for browsers that block storage. Its data is lost when the page is closed. */
const makeMemoryStore = (): Store => {
  const store = new Map<string, unknown>();
  const keysIn = (query: string | IDBKeyRange) =>
    [...store.keys()].filter((key) => (typeof query === 'string' ? key === query : query.includes(key)));
  return {
    get: <A>(key: string) => ({ result: store.get(key) as A | undefined }),
    getAllKeys: (range) => ({ result: keysIn(range) }),
    count: (query) => ({ result: keysIn(query).length }),
    put: (value, key) => store.set(key, value),
    delete: (query) => keysIn(query).map((key) => store.delete(key)),
  };
};
const memoryStores = { files: makeMemoryStore(), credentials: makeMemoryStore() };

let opening: Promise<IDBDatabase> | undefined;
const openDatabase = () => {
  opening ??= new Promise((resolve, reject) => {
    const request = indexedDB.open('quelvan', 1);
    request.onupgradeneeded = () => {
      for (const name of storeNames) request.result.createObjectStore(name);
    };
    request.onsuccess = () => {
      request.result.onclose = () => {
        opening = undefined;
      };
      resolve(request.result);
    };
    request.onerror = () => {
      opening = undefined;
      reject(request.error);
    };
  });
  return opening;
};

/**
 * Runs a transaction on one store of the database. `makeRequests` starts the requests. The function that it returns is
 * called after the transaction to read the results.
 */
export const runTransaction = async <A>(
  name: (typeof storeNames)[number],
  mode: IDBTransactionMode,
  makeRequests: (store: Store) => () => A,
): Promise<A> => {
  if (!getAllowedStorage()) return makeRequests(memoryStores[name])();
  const transaction = (await openDatabase()).transaction(name, mode);
  const read = makeRequests(transaction.objectStore(name));
  await new Promise<void>((resolve, reject) => {
    transaction.oncomplete = () => resolve();
    transaction.onabort = () => reject(transaction.error);
  });
  return read();
};
