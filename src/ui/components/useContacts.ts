import { useContext, useEffect, useRef, useState } from 'react';
import { merge } from '../../core/change';
import { untilAnswered } from '../../core/untilAnswered';
import { run } from '../../core/work';
import { Effect } from '../../effect';
import type { Contact } from '../../messages/contact/Contact';
import type { AddressBookId, ContactId, CxId } from '../../messages/shared/Ids';
import { CurrentSession, Shown, useSessionState } from '../framework/useSessionState';

/** Whom nobody knows stands there without a contact, lest they are asked for again and again. */
export type Contacts = ReadonlyMap<ContactId, Contact | undefined>;

/**
 * Looks up who is meant by these ids: a merged contact too stands under the id that was asked for. Yields nothing before
 * the first answer. All are looked up again on a new connection, and when the user comes back from where they may have
 * changed them.
 */
export const useContacts = (abId: AddressBookId | undefined, ids: readonly ContactId[]): Contacts | undefined => {
  const { runtime } = useContext(CurrentSession);
  const connectionId = useSessionState((state) => state.connectionId);
  const shown = useContext(Shown);
  const [contacts, setContacts] = useState<Contacts>();
  const wanted = [...new Set(ids)].join();
  const asked = useRef<CxId>(undefined);
  // biome-ignore lint/correctness/useExhaustiveDependencies: what was not found is not asked for again at once
  useEffect(() => {
    if (!shown) {
      asked.current = undefined;
      return;
    }
    const all = wanted === '' ? [] : (wanted.split(',') as ContactId[]);
    const missing = asked.current === connectionId ? all.filter((id) => !contacts?.has(id)) : all;
    if (!abId || missing.length === 0) return;
    const search = runtime.addressBook.getContacts(abId, missing).pipe(
      Effect.map((found) => {
        asked.current = connectionId;
        const known = found.map((contact) => [contact.id, contact] as const);
        return setContacts((held = new Map()) =>
          merge(held, new Map([...missing.map((id) => [id, held.get(id)] as const), ...known])),
        );
      }),
      // Until another try succeeds, there is no more to say about them.
      Effect.tapError(() => Effect.sync(() => setContacts((held = new Map()) => held))),
    );
    const searching = run(untilAnswered(search, 'Unable to look up contacts'), 'Failed to look up contacts');
    return () => searching.interruptUnsafe();
  }, [runtime, abId, wanted, connectionId, shown]);
  return contacts;
};
