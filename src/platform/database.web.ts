const stores = ['files', 'credentials'] as const;

let opening: Promise<IDBDatabase> | undefined;
const open = () => {
  opening ??= new Promise((resolve, reject) => {
    const request = indexedDB.open('quelvan', 1);
    request.onupgradeneeded = () => {
      for (const name of stores) request.result.createObjectStore(name);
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
 * One transaction on a store of the browser's database. `ask` makes the requests, and what it returns reads their
 * results once everything is stored.
 */
export const transact = async <A>(
  name: (typeof stores)[number],
  mode: IDBTransactionMode,
  ask: (store: IDBObjectStore) => () => A,
): Promise<A> => {
  const transaction = (await open()).transaction(name, mode);
  const read = ask(transaction.objectStore(name));
  await new Promise<void>((resolve, reject) => {
    transaction.oncomplete = () => resolve();
    transaction.onabort = () => reject(transaction.error);
  });
  return read();
};
