import { useContext, useEffect, useState } from 'react';
import { run } from '../../core/work';
import { Effect } from '../../effect';
import type { Contact } from '../../messages/contact/Contact';
import type { AddressBookId, ContactId } from '../../messages/shared/Ids';
import { CurrentSession, useSessionState } from '../../ui/framework/useSessionState';

export type Contacts = ReadonlyMap<ContactId, Contact>;

/**
 * Looks up who is meant by these ids: a merged contact too stands under the id that was asked for. Yields nothing before
 * the first answer. Those that were not found are looked up again on a new connection.
 */
export const useContacts = (abId: AddressBookId | undefined, ids: readonly ContactId[]): Contacts | undefined => {
  const { runtime } = useContext(CurrentSession);
  const connectionId = useSessionState((state) => state.connectionId);
  const [contacts, setContacts] = useState<Contacts>();
  const wanted = [...new Set(ids)].join();
  // biome-ignore lint/correctness/useExhaustiveDependencies: what was not found is not asked for again at once
  useEffect(() => {
    const missing = (wanted === '' ? [] : (wanted.split(',') as ContactId[])).filter((id) => !contacts?.has(id));
    if (!abId || missing.length === 0) return;
    const search = Effect.map(runtime.addressBook.getContacts(abId, missing), (found) =>
      setContacts((held = new Map()) => new Map([...held, ...found.map((contact) => [contact.id, contact] as const)])),
    );
    const searching = run(search, 'Failed to look up contacts');
    return () => searching.interruptUnsafe();
  }, [runtime, abId, wanted, connectionId]);
  return contacts;
};
