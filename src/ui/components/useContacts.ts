import { useContext, useEffect, useRef, useState } from 'react';
import { merge } from '../../core/change';
import { onceForEach } from '../../core/onceForEach';
import { untilEachAnswered } from '../../core/untilAnswered';
import { run } from '../../core/work';
import { Effect } from '../../effect';
import type { Contact } from '../../messages/contact/Contact';
import type { AddressBookId, ContactId, CxId } from '../../messages/shared/Ids';
import type { Session } from '../../session/Session';
import { CurrentSession, Shown, useSessionState } from '../framework/useSessionState';

/** Contacts by id. Ids that the service does not know are kept as undefined, so that they are not requested again. */
export type Contacts = ReadonlyMap<ContactId, Contact | undefined>;

/** Caches the contacts loaded in a session, so that they can be shown at once, and while offline. */
const lookedUpIn = onceForEach((_: Session) => new Map<ContactId, Contact | undefined>());
export const knownContact = (session: Session, id: ContactId): Contact | undefined => lookedUpIn(session).get(id);

/**
 * Loads contacts by id, also by the old id of a merged contact. Returns undefined until the first response, unless all
 * contacts are cached. Reloads them after a reconnect, and when the user comes back from another screen, where the
 * contacts may have been edited.
 */
export const useContacts = (abId: AddressBookId | undefined, ids: readonly ContactId[]): Contacts | undefined => {
  const session = useContext(CurrentSession);
  const known = lookedUpIn(session);
  const knownOf = (some: readonly ContactId[]): Contacts => new Map(some.map((id) => [id, known.get(id)]));
  const connectionId = useSessionState((state) => state.connectionId);
  const shown = useContext(Shown);
  const [contacts, setContacts] = useState(() =>
    ids.length > 0 && ids.every((id) => known.has(id)) ? knownOf(ids) : undefined,
  );
  const wanted = [...new Set(ids)].join();
  const asked = useRef<CxId>(undefined);
  // biome-ignore lint/correctness/useExhaustiveDependencies: `contacts` must not restart a lookup that waits to retry
  useEffect(() => {
    if (!shown) {
      asked.current = undefined;
      return;
    }
    const all = wanted === '' ? [] : (wanted.split(',') as ContactId[]);
    const isCurrent = connectionId === undefined || connectionId === asked.current;
    const missing = isCurrent ? all.filter((id) => !contacts?.has(id)) : all;
    if (!abId || missing.length === 0) return;
    const lookUp = (some: readonly ContactId[]) =>
      session.runtime.addressBook.getContacts(abId, some).pipe(
        Effect.map((found) => {
          asked.current = connectionId;
          for (const id of some) if (!known.has(id)) known.set(id, undefined);
          for (const contact of found) known.set(contact.id, contact);
          return setContacts((before = new Map()) => merge(before, knownOf(some)));
        }),
        // After a failure, returns the contacts known so far instead of undefined. The lookup is retried.
        Effect.tapError(() => Effect.sync(() => setContacts((before = new Map()) => before))),
      );
    const looking = untilEachAnswered(missing, lookUp, 'Unable to look up contacts');
    const searching = run(looking, 'Failed to look up contacts');
    return () => searching.interruptUnsafe();
  }, [session, abId, wanted, connectionId, shown]);
  return contacts;
};
