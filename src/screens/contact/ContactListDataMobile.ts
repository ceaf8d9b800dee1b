import { Effect } from '../../effect';
import { normalize } from '../../messages/call/phoneNumbers';
import type { Contact } from '../../messages/contact/Contact';
import type { E164 } from '../../messages/shared/Ids';
import type { RegionCode } from '../../messages/shared/RegionCode';
import type { ContactListData } from '../../services/addressbook/ContactListOps';
import { groupByInitial } from './groupByInitial';

/** A contact, or the initial that is the heading of the contacts below it. */
type ContactRow = Contact | string;

/** The state of a contact list, with its contacts grouped into rows. */
export interface ContactListDataMobile extends ContactListData {
  readonly rows: readonly ContactRow[];
}

const groupIntoRows = (contacts: readonly Contact[]) =>
  Effect.map(groupByInitial(contacts), (groups) =>
    [...groups.keys()].sort().flatMap((initial): readonly ContactRow[] => [initial, ...groups.get(initial)!]),
  );

/** Caches the rows of each list of contacts, since a new state often differs only in its paging. */
const rowsByContacts = new WeakMap<readonly Contact[], readonly ContactRow[]>();

export const fromListData = (data: ContactListData): Effect.Effect<ContactListDataMobile> =>
  Effect.gen(function* () {
    if (data.content.__tpe === 'PotentialContact') return { ...data, rows: [] };
    const { contacts } = data.content;
    const rows = rowsByContacts.get(contacts) ?? (yield* groupIntoRows(contacts));
    rowsByContacts.set(contacts, rows);
    return { ...data, rows };
  });

/** The search text as a phone number, or undefined if it is none. */
export const typedNumber = ({ query: { fullText } }: ContactListData, region: RegionCode): E164 | undefined =>
  fullText === undefined ? undefined : normalize(fullText, region);

/** The contact's phone number that contains the typed digits. Undefined if something else was typed. */
export const findMatchingNumber = (typed: string | undefined, { phoneNumbers }: Contact): string | undefined => {
  const digits = typed?.replace(/\s/g, '') ?? '';
  return /^\+?\d+$/.test(digits) ? phoneNumbers.find(({ phone }) => phone.includes(digits))?.phone : undefined;
};

export const hasTypedNumber = (data: ContactListData, region: RegionCode): boolean =>
  typedNumber(data, region) !== undefined;

/** The found contact with exactly the typed number. The search also finds contacts whose numbers only contain it. */
export const contactForTypedNumber = (data: ContactListData, region: RegionCode): Contact | undefined => {
  const number = typedNumber(data, region);
  return number !== undefined && data.content.__tpe === 'ContactResults'
    ? data.content.contacts.find(({ phoneNumbers }) => phoneNumbers.some(({ phone }) => phone === number))
    : undefined;
};

/** The typed number, if no contact has it yet. A new contact can be created with it. */
export const potentialNumber = ({ content }: ContactListData): E164 | undefined =>
  content.__tpe === 'PotentialContact' ? content.phoneNumber : undefined;
