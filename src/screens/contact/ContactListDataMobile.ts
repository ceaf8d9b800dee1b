import { Effect } from '../../effect';
import { normalize } from '../../messages/call/phoneNumbers';
import type { Contact } from '../../messages/contact/Contact';
import type { E164 } from '../../messages/shared/Ids';
import type { RegionCode } from '../../messages/shared/RegionCode';
import type { ContactListData } from '../../services/addressbook/ContactListOps';
import { groupByInitial } from './groupByInitial';

/** A contact, or the letter with which the names below it begin. */
type ContactRow = Contact | string;

/** What a list of contacts shows. */
export interface ContactListDataMobile extends ContactListData {
  readonly rows: readonly ContactRow[];
}

const rowsOf = (contacts: readonly Contact[]) =>
  Effect.map(groupByInitial(contacts), (groups) =>
    [...groups.keys()].sort().flatMap((initial): readonly ContactRow[] => [initial, ...groups.get(initial)!]),
  );

/** A list also tells of its pages, while its contacts stay the same. */
const known = new WeakMap<readonly Contact[], readonly ContactRow[]>();

export const fromListData = (data: ContactListData): Effect.Effect<ContactListDataMobile> =>
  Effect.gen(function* () {
    if (data.content.__tpe === 'PotentialContact') return { ...data, rows: [] };
    const { contacts } = data.content;
    const rows = known.get(contacts) ?? (yield* rowsOf(contacts));
    known.set(contacts, rows);
    return { ...data, rows };
  });

/** The number that was typed where contacts are searched for. */
export const typedNumber = ({ query: { fullText } }: ContactListData, region: RegionCode): E164 | undefined =>
  fullText === undefined ? undefined : normalize(fullText, region);

/** Which number of a contact was found, when a part of one was typed. */
export const foundNumber = (typed: string | undefined, { phoneNumbers }: Contact): string | undefined => {
  const digits = typed?.replace(/\s/g, '') ?? '';
  return /^\+?\d+$/.test(digits) ? phoneNumbers.find(({ phone }) => phone.includes(digits))?.phone : undefined;
};

export const hasTypedNumber = (data: ContactListData, region: RegionCode): boolean =>
  typedNumber(data, region) !== undefined;

/** Who has just the typed number: a shorter one may be part of many others. */
export const contactForTypedNumber = (data: ContactListData, region: RegionCode): Contact | undefined => {
  const number = typedNumber(data, region);
  return number !== undefined && data.content.__tpe === 'ContactResults'
    ? data.content.contacts.find(({ phoneNumbers }) => phoneNumbers.some(({ phone }) => phone === number))
    : undefined;
};

/** A typed number that nobody has yet: a new contact can begin with it. */
export const potentialNumber = ({ content }: ContactListData): E164 | undefined =>
  content.__tpe === 'PotentialContact' ? content.phoneNumber : undefined;
