import { Effect } from '../../effect';
import type { Contact } from '../../messages/contact/Contact';
import { sortName } from '../../messages/contact/ContactSyntax';
import { stripNormalise } from '../../platform/Utilities';

const initialOf = (contact: Contact) => String.fromCodePoint(sortName(contact).codePointAt(0) ?? 32);

/** Contacts under the first letters of their names, without accents. The order within a letter stays. */
export const groupByInitial = (
  contacts: readonly Contact[],
): Effect.Effect<ReadonlyMap<string, readonly Contact[]>, Error> =>
  Effect.gen(function* () {
    const keys = new Map<string, string>();
    for (const initial of new Set(contacts.map(initialOf))) keys.set(initial, yield* stripNormalise(initial));
    const groups = new Map<string, Contact[]>();
    for (const contact of contacts) {
      const key = keys.get(initialOf(contact))!;
      const group = groups.get(key);
      if (group) group.push(contact);
      else groups.set(key, [contact]);
    }
    return groups;
  });
