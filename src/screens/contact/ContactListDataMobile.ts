import { Effect } from '../../effect';
import { normalize } from '../../messages/call/phoneNumbers';
import type { Contact } from '../../messages/contact/Contact';
import type { E164 } from '../../messages/shared/Ids';
import type { RegionCode } from '../../messages/shared/RegionCode';
import type { ContactListData } from '../../services/addressbook/ContactListOps';
import { groupByInitial } from './groupByInitial';

/** A contact, or the heading above a group of contacts: the first letter of their sort names. */
type ContactRow = Contact | string;

/** The state of a contact list, with its contacts grouped into rows. */
export interface ContactListDataMobile extends ContactListData {
  readonly rows: readonly ContactRow[];
}

const groupIntoRows = (contacts: readonly Contact[]) =>
  Effect.map(groupByInitial(contacts), (groups) =>
    [...groups.keys()].sort().flatMap((initial): readonly ContactRow[] => [initial, ...groups.get(initial)!]),
  );

/** Caches the rows of each array of contacts, because the array often stays the same when a list's state changes. */
const rowsByContacts = new WeakMap<readonly Contact[], readonly ContactRow[]>();

export const fromListData = (data: ContactListData): Effect.Effect<ContactListDataMobile> =>
  Effect.gen(function* () {
    if (data.content.__tpe === 'PotentialContact') return { ...data, rows: [] };
    const { contacts } = data.content;
    const rows = rowsByContacts.get(contacts) ?? (yield* groupIntoRows(contacts));
    rowsByContacts.set(contacts, rows);
    return { ...data, rows };
  });

/** Returns the search text as a phone number, or undefined if the text is not a phone number. */
export const typedNumber = ({ query: { fullText } }: ContactListData, region: RegionCode): E164 | undefined =>
  fullText === undefined ? undefined : normalize(fullText, region);

/** Finds the contact's phone number that contains the typed digits. Returns undefined if other text was typed. */
export const findMatchingNumber = (typed: string | undefined, { phoneNumbers }: Contact): string | undefined => {
  const digits = typed?.replace(/\s/g, '') ?? '';
  return /^\+?\d+$/.test(digits) ? phoneNumbers.find(({ phone }) => phone.includes(digits))?.phone : undefined;
};

export const hasTypedNumber = (data: ContactListData, region: RegionCode): boolean =>
  typedNumber(data, region) !== undefined;

/** Finds the contact with exactly the typed number. The search also finds longer numbers that contain its digits. */
export const contactForTypedNumber = (data: ContactListData, region: RegionCode): Contact | undefined => {
  const number = typedNumber(data, region);
  return number !== undefined && data.content.__tpe === 'ContactResults'
    ? data.content.contacts.find(({ phoneNumbers }) => phoneNumbers.some(({ phone }) => phone === number))
    : undefined;
};

/** Returns the typed number if the search has found no contact. The user can then create a contact with this number. */
export const potentialNumber = ({ content }: ContactListData): E164 | undefined =>
  content.__tpe === 'PotentialContact' ? content.phoneNumber : undefined;
