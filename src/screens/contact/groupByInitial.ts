import { Effect } from '../../effect';
import type { Contact } from '../../messages/contact/Contact';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import { stripNormalise } from '../../platform/Utilities';

const initialOf = (contact: Contact) => String.fromCodePoint(ContactSyntax.sortName(contact).codePointAt(0) ?? 32);

/** Letters without their accents, as the phone has told. */
const plainLetters = new Map<string, string>();

/** Contacts under the first letters of their names, without accents. The order within a letter stays. */
export const groupByInitial = (contacts: readonly Contact[]): Effect.Effect<ReadonlyMap<string, readonly Contact[]>> =>
  Effect.gen(function* () {
    const initials = contacts.map(initialOf);
    for (const initial of new Set(initials)) {
      if (plainLetters.has(initial)) continue;
      plainLetters.set(initial, yield* Effect.orElseSucceed(stripNormalise(initial), () => initial));
    }
    const groups = new Map<string, Contact[]>();
    for (const [index, contact] of contacts.entries()) {
      const key = plainLetters.get(initials[index]!)!;
      const group = groups.get(key);
      if (group) group.push(contact);
      else groups.set(key, [contact]);
    }
    return groups;
  });
