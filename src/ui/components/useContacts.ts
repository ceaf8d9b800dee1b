import { useContext, useEffect, useRef, useState } from 'react';
import { mergeMaps } from '../../core/change';
import { memoizePerObject } from '../../core/memoizePerObject';
import { retryEachUntilSettled } from '../../core/retryUntilSettled';
import { runInBackground } from '../../core/work';
import { Effect } from '../../effect';
import type { Contact } from '../../messages/contact/Contact';
import type { AddressBookId, ContactId, CxId } from '../../messages/shared/Ids';
import type { Session } from '../../session/Session';
import { CurrentSession, useSessionState, VisibleContext } from '../framework/useSessionState';

/** Contacts by id. The value is undefined if the service does not know the contact. Missing ids are not loaded yet. */
export type Contacts = ReadonlyMap<ContactId, Contact | undefined>;

/** Caches the contacts loaded in a session, so that they can be shown at once, and while offline. */
const getContactCache = memoizePerObject((_: Session) => new Map<ContactId, Contact | undefined>());
export const getCachedContact = (session: Session, id: ContactId): Contact | undefined =>
  getContactCache(session).get(id);

/**
 * Loads contacts by id. The old id of a contact that was merged into another still works. Returns undefined until the
 * first request has succeeded or failed, unless all contacts are cached. Reloads the contacts after a reconnect, and
 * when the user returns from another screen, where the contacts may have been edited.
 */
export const useContacts = (abId: AddressBookId | undefined, ids: readonly ContactId[]): Contacts | undefined => {
  const session = useContext(CurrentSession);
  const cache = getContactCache(session);
  const getCachedContacts = (some: readonly ContactId[]): Contacts => new Map(some.map((id) => [id, cache.get(id)]));
  const connectionId = useSessionState((state) => state.connectionId);
  const shown = useContext(VisibleContext);
  const [contacts, setContacts] = useState(() =>
    ids.length > 0 && ids.every((id) => cache.has(id)) ? getCachedContacts(ids) : undefined,
  );
  const wantedIds = [...new Set(ids)].join();
  const loadedConnectionId = useRef<CxId>(undefined);
  // biome-ignore lint/correctness/useExhaustiveDependencies: changed `contacts` must not restart a pending lookup
  useEffect(() => {
    if (!shown) {
      loadedConnectionId.current = undefined;
      return;
    }
    const all = wantedIds === '' ? [] : (wantedIds.split(',') as ContactId[]);
    const isCurrent = connectionId === undefined || connectionId === loadedConnectionId.current;
    const idsToLoad = isCurrent ? all.filter((id) => !contacts?.has(id)) : all;
    if (!abId || idsToLoad.length === 0) return;
    const lookUp = (some: readonly ContactId[]) =>
      session.runtime.addressBook.getContacts(abId, some).pipe(
        Effect.map((found) => {
          loadedConnectionId.current = connectionId;
          for (const id of some) if (!cache.has(id)) cache.set(id, undefined);
          for (const contact of found) cache.set(contact.id, contact);
          return setContacts((before = new Map()) => mergeMaps(before, getCachedContacts(some)));
        }),
        // After a failure, returns the contacts known so far instead of undefined. The lookup is retried.
        Effect.tapError(() => Effect.sync(() => setContacts((before = new Map()) => before))),
      );
    const lookUpAll = retryEachUntilSettled(idsToLoad, lookUp, 'Unable to look up contacts');
    const lookupFiber = runInBackground(lookUpAll, 'Failed to look up contacts');
    return () => lookupFiber.interruptUnsafe();
  }, [session, abId, wantedIds, connectionId, shown]);
  return contacts;
};
