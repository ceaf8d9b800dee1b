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

/** Whom nobody knows stands there without a contact, lest they are asked for again and again. */
export type Contacts = ReadonlyMap<ContactId, Contact | undefined>;

/** Who was looked up before need not be waited for again, nor without a connection. */
const lookedUpIn = onceForEach((_: Session) => new Map<ContactId, Contact | undefined>());
export const knownContact = (session: Session, id: ContactId): Contact | undefined => lookedUpIn(session).get(id);

/**
 * Looks up who is meant by these ids: a merged contact too stands under the id that was asked for. Yields nothing before
 * the first answer, unless all are known. All are looked up again on a new connection, and when the user comes back from
 * where they may have changed them.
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
  // biome-ignore lint/correctness/useExhaustiveDependencies: what was not found is not asked for again at once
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
        // Until another try succeeds, there is no more to say about them.
        Effect.tapError(() => Effect.sync(() => setContacts((before = new Map()) => before))),
      );
    const looking = untilEachAnswered(missing, lookUp, 'Unable to look up contacts');
    const searching = run(looking, 'Failed to look up contacts');
    return () => searching.interruptUnsafe();
  }, [session, abId, wanted, connectionId, shown]);
  return contacts;
};
