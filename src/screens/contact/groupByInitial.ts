import { Effect } from '../../effect';
import type { Contact } from '../../messages/contact/Contact';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import { stripNormalise } from '../../platform/Utilities';

const getInitial = (contact: Contact) => String.fromCodePoint(ContactSyntax.sortName(contact).codePointAt(0) ?? 32);

/** Caches each initial without its accent, so that the asynchronous native module is called only once per initial. */
const initialsWithoutAccents = new Map<string, string>();

/** Groups contacts by the first letter of their sort names, without accents. Keeps the order within each group. */
export const groupByInitial = (contacts: readonly Contact[]): Effect.Effect<ReadonlyMap<string, readonly Contact[]>> =>
  Effect.gen(function* () {
    const initials = contacts.map(getInitial);
    for (const initial of new Set(initials)) {
      if (initialsWithoutAccents.has(initial)) continue;
      initialsWithoutAccents.set(initial, yield* Effect.orElseSucceed(stripNormalise(initial), () => initial));
    }
    const groups = new Map<string, Contact[]>();
    for (const [index, contact] of contacts.entries()) {
      const key = initialsWithoutAccents.get(initials[index]!)!;
      const group = groups.get(key);
      if (group) group.push(contact);
      else groups.set(key, [contact]);
    }
    return groups;
  });
