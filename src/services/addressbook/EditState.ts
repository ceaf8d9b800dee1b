import { boolean, instant, int32, record, set, type Type, text, withDefault } from '../../core/Codec';
import { change, changeIn } from '../../core/change';
import { isEmail } from '../../core/isEmail';
import type { RequestFailure } from '../../core/RequestFailure';
import { same } from '../../core/same';
import { isNumber, normalize } from '../../messages/call/phoneNumbers';
import type { ClientContactUpdateType } from '../../messages/contact/ClientContactUpdate';
import { Contact } from '../../messages/contact/Contact';
import type { ContactAddress } from '../../messages/contact/ContactAddress';
import { ContactEmail } from '../../messages/contact/ContactEmail';
import { ContactPhoneNumber } from '../../messages/contact/ContactPhoneNumber';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import type { ContactGender, ContactType } from '../../messages/contact/ContactType';
import * as ContactTypeSyntax from '../../messages/contact/ContactTypeSyntax';
import type { CreateContact } from '../../messages/contact/CreateContact';
import type { RegionCode } from '../../messages/shared/RegionCode';
import type { OrderedSequence } from './OrderedSequence';
import * as Sequence from './OrderedSequence';

/** What the user has made of a contact. */
export const EditedContact = record('EditedContact', {
  /** As it was when the edit began. */
  before: Contact,
  /** The edited copy. Its numbers and addresses are always those of the two sequences. */
  contact: Contact,
  /** The server does not have it yet. */
  isNew: boolean,
  /** The name as typed. */
  nameText: text,
  labelText: text,
  phones: Sequence.sequence(ContactPhoneNumber),
  emails: Sequence.sequence(ContactEmail),
  /** The keys of the numbers and addresses that cannot be saved. */
  invalidPhones: set(int32),
  invalidEmails: set(int32),
});

/** What was sent to make a contact. */
export const Creation = record('Creation', {
  sent: EditedContact,
  /** When that was, in the server's time. */
  at: instant,
  mayArriveUntil: withDefault(instant, 0),
});
export type Creation = Type<typeof Creation>;

/** A contact while the user edits it. */
export interface EditState extends Type<typeof EditedContact> {
  /** Of the request that saves it. */
  readonly progress?: { readonly __tpe: 'InProgress' } | { readonly __tpe: 'Failed'; readonly failure: RequestFailure };
}

/** What stands in a new row of the form. */
export const newPhone: ContactPhoneNumber = { tpe: { __tpe: 'Mobile' }, phone: '' };
export const newEmail: ContactEmail = { tpe: { __tpe: 'Work' }, email: '' };

const textsOf = (contact: Contact) => ({
  nameText: ContactTypeSyntax.isPersonOrGroup(contact.tpe) ? ContactSyntax.displayName(contact) : '',
  labelText: ContactSyntax.label(contact) ?? '',
});

export const fromContact = (contact: Contact, isNew: boolean): EditState => ({
  before: contact,
  contact,
  isNew,
  ...textsOf(contact),
  phones: Sequence.fromList(contact.phoneNumbers),
  emails: Sequence.fromList(contact.emails),
  invalidPhones: new Set(),
  invalidEmails: new Set(),
});

/** What the user did not touch stays as stored, however it is written there. */
const isTouched = <A>(sequence: OrderedSequence<A>, entry: Sequence.Entry<A>, text: (value: A) => string) => {
  const before = Sequence.valueBefore(sequence, entry);
  return before === undefined || text(before) !== text(entry.value);
};
const invalid = <A>(sequence: OrderedSequence<A>, text: (value: A) => string, isValid: (text: string) => boolean) =>
  new Set(
    sequence.entries.flatMap((entry) =>
      isTouched(sequence, entry, text) && !isValid(text(entry.value)) ? [entry.key] : [],
    ),
  );

const phoneOf = ({ phone }: ContactPhoneNumber) => phone;
const emailOf = ({ email }: ContactEmail) => email;
const packed = (typed: string) => typed.replace(/\s/g, '');
const tidy = (typed: string) => typed.trim().toLowerCase();

export const withPhones = (
  edit: EditState,
  phones: OrderedSequence<ContactPhoneNumber>,
  region: RegionCode,
): EditState => ({
  ...edit,
  phones,
  contact: { ...edit.contact, phoneNumbers: Sequence.toList(phones) },
  invalidPhones: invalid(phones, phoneOf, (typed) => isNumber(packed(typed), region)),
});

export const withEmails = (edit: EditState, emails: OrderedSequence<ContactEmail>): EditState => ({
  ...edit,
  emails,
  contact: { ...edit.contact, emails: Sequence.toList(emails) },
  invalidEmails: invalid(emails, emailOf, (typed) => isEmail(tidy(typed))),
});

const withType = (edit: EditState, tpe: ContactType): EditState => ({ ...edit, contact: { ...edit.contact, tpe } });
const labelOf = ({ labelText }: EditState) => (labelText.trim() === '' ? {} : { label: labelText.trim() });
/** Without the blanks around it, unless it is as stored. */
const typedName = ({ before, nameText }: EditState) =>
  nameText === textsOf(before).nameText ? nameText : nameText.trim().replace(/\s+/g, ' ');

export const asPerson = (edit: EditState, gender?: ContactGender): EditState => {
  const { tpe } = edit.before;
  const person = ContactSyntax.personFromFullName(typedName(edit), tpe.__tpe === 'Person' ? tpe : undefined);
  return withType(edit, { ...person, ...labelOf(edit), ...(gender && { gender }) });
};
export const asGroup = (edit: EditState): EditState =>
  withType(edit, { __tpe: 'Group', ...labelOf(edit), name: typedName(edit) });
export const asAnonymous = (edit: EditState, phone = edit.contact.emails.length === 0): EditState =>
  withType(edit, { __tpe: 'Anonymous', phone });

export const withTexts = (edit: EditState, texts: Partial<Pick<EditState, 'nameText' | 'labelText'>>): EditState => {
  const typed = { ...edit, ...texts };
  const { tpe } = edit.contact;
  if (tpe.__tpe === 'Person') return asPerson(typed, tpe.gender);
  return tpe.__tpe === 'Group' ? asGroup(typed) : typed;
};

export const addressParts = ['street', 'city', 'zip', 'region', 'country'] as const;
export type AddressPart = (typeof addressParts)[number];

const noAddress: ContactAddress = { street: '' };
const withPart = (address = noAddress, part: AddressPart, text: string): ContactAddress => {
  const { [part]: _, ...others } = address;
  return { street: '', ...others, ...(text !== '' && { [part]: text }) };
};
const withAddress = (edit: EditState, address: ContactAddress | undefined): EditState =>
  changeIn(edit, 'contact', (contact) => change(contact, { address }));
export const withAddressPart = (edit: EditState, part: AddressPart, text: string): EditState =>
  withAddress(edit, withPart(edit.contact.address, part, text));

/** Without blanks around what was typed, and none at all if nothing is left. */
const tidyAddress = ({ before, contact: { address } }: EditState) => {
  if (!address || same(address, before.address)) return address;
  const tidied = addressParts.reduce((parts, part) => withPart(parts, part, parts[part]?.trim() ?? ''), address);
  return addressParts.some((part) => tidied[part]) ? tidied : undefined;
};

/** The user has changed something that would be lost. The bare kind of a new contact is not much. */
export const isChanged = ({ before, contact, isNew, nameText, labelText }: EditState): boolean => {
  const isNameless = isNew && nameText === '' && labelText === '';
  return !same(before, isNameless ? { ...contact, tpe: before.tpe } : contact);
};

export const canSave = ({ contact, nameText, invalidEmails, invalidPhones }: EditState): boolean => {
  if (invalidEmails.size > 0 || invalidPhones.size > 0) return false;
  const { tpe, phoneNumbers, emails } = contact;
  switch (tpe.__tpe) {
    case 'Anonymous':
      return phoneNumbers.length + emails.length > 0;
    case 'AnonymousBusinessChat':
      return true;
    case 'Person':
    case 'Group':
      return nameText.trim() !== '';
  }
};

/** Who has no name is known by what there is. */
const knownBy = ({ tpe, phoneNumbers, emails }: Contact): ContactType =>
  tpe.__tpe === 'Anonymous' && (tpe.phone ? phoneNumbers : emails).length === 0 ? { ...tpe, phone: !tpe.phone } : tpe;

/** As the server wants it. */
export const normalized = (edit: EditState, region: RegionCode): EditState => {
  const each = <A>(sequence: OrderedSequence<A>, text: (value: A) => string, change: (value: A) => A) => ({
    ...sequence,
    entries: sequence.entries.map((entry) =>
      isTouched(sequence, entry, text) ? { ...entry, value: change(entry.value) } : entry,
    ),
  });
  const phones = each(edit.phones, phoneOf, (value) => ({
    ...value,
    phone: normalize(packed(value.phone), region) ?? value.phone,
  }));
  const emails = each(edit.emails, emailOf, (value) => ({ ...value, email: tidy(value.email) }));
  const tidied = withAddress(withType(edit, knownBy(edit.contact)), tidyAddress(edit));
  return withEmails(withPhones(tidied, phones, region), emails);
};

/** A record with what the edit changed in it. The edit holds where others have made another kind of record of it. */
const rebased = <A extends object>(before: A, edited: A, current: A): A => {
  if (same(before, edited)) return current;
  const parts = (record: A) => record as Readonly<Record<string, unknown>>;
  const [from, to, theirs] = [parts(before), parts(edited), parts(current)];
  if (from['__tpe'] !== to['__tpe'] || from['__tpe'] !== theirs['__tpe']) return edited;
  const names = Object.keys({ ...theirs, ...to });
  const merged = names.map((name) => [name, same(from[name], to[name]) ? theirs[name] : to[name]]);
  return Object.fromEntries(merged.filter(([, value]) => value !== undefined)) as A;
};

const phonePair = ({ tpe, phone }: ContactPhoneNumber) => [tpe, phone] as const;
/** The server finds out by itself which user has an address. */
const emailPair = ({ tpe, email }: ContactEmail) => [tpe, email] as const;
const sameEmail = (a: ContactEmail, b: ContactEmail) => same(emailPair(a), emailPair(b));

/** A list with what the edit changed in it. */
const listed = <A, T, N extends string>(
  __tpe: N,
  sequence: OrderedSequence<A>,
  theirs: readonly A[],
  pair: (value: A) => readonly [T, string],
) => {
  const samePair = (a: A, b: A) => same(pair(a), pair(b));
  const updates = Sequence.changes(sequence, theirs, samePair).map(({ current, update, idx }) => ({
    __tpe,
    ...(current && { current: pair(current) }),
    ...(update && { update: pair(update) }),
    ...(idx !== undefined && { idx }),
  }));
  return [Sequence.toList(Sequence.rebase(sequence, theirs, samePair)), updates] as const;
};

type NeverEdited =
  | 'id'
  | 'relation'
  | 'deactivated'
  | 'version'
  | 'skills'
  | 'hashTags'
  | 'merged'
  | 'messenger'
  | 'businessChat'
  | 'azureBotServices'
  | 'language';
/**
 * What an edit makes of each other field of the contact as the app now holds it, and the updates that save this. Only
 * what a new contact is sent with can be edited, or it would be lost there.
 */
const fields: {
  readonly [K in Exclude<keyof Contact, NeverEdited>]: K extends keyof CreateContact
    ? (edit: EditState, contact: Contact) => readonly [Contact[K], readonly ClientContactUpdateType[]]
    : never;
} = {
  tpe: ({ before, contact }, { tpe: current }) => {
    const update = rebased(before.tpe, contact.tpe, current);
    return [update, same(update, current) ? [] : [{ __tpe: 'ContactTypeUpdate', current, update }]];
  },
  phoneNumbers: ({ phones }, contact) => listed('ContactPhoneNumberUpdate', phones, contact.phoneNumbers, phonePair),
  emails: ({ emails }, contact) => listed('ContactEmailUpdate', emails, contact.emails, emailPair),
  address: ({ before, contact }, { address: current }) => {
    // Each part by itself, also of an address that others have begun or emptied: what they took out stays out.
    const parts = rebased(before.address ?? noAddress, contact.address ?? noAddress, current ?? noAddress);
    const update = same(parts, current ?? noAddress) ? current : same(parts, noAddress) ? undefined : parts;
    const change = { ...(current && { current }), ...(update && { update }) };
    return [update, same(update, current) ? [] : [{ __tpe: 'ContactAddressUpdate', ...change }]];
  },
};
const edited = (edit: EditState, contact: Contact) =>
  Object.entries(fields).map(([name, by]) => [name, by(edit, contact)] as const);

/** The contact as the app now holds it, with what the edit changed and nothing else of it. */
export const applyTo = (edit: EditState, contact: Contact): Contact =>
  change(contact, Object.fromEntries(edited(edit, contact).map(([name, [value]]) => [name, value])) as object);

/** The request that saves the edit of a contact which the app now holds like this. */
export const diffUpdates = (edit: EditState, contact: Contact): readonly ClientContactUpdateType[] =>
  edited(edit, contact).flatMap(([, [, updates]]) => updates);

/** The edit of what others have made of the contact meanwhile: all that the user has not touched is theirs. */
export const rebase = (edit: EditState, contact: Contact): EditState => {
  const { before, invalidPhones, invalidEmails } = edit;
  if (same(before, contact)) return edit;
  const phones = Sequence.rebase(edit.phones, contact.phoneNumbers);
  const emails = Sequence.rebase(edit.emails, contact.emails, sameEmail);
  const left = <A>(keys: ReadonlySet<number>, { entries }: OrderedSequence<A>) =>
    new Set(entries.flatMap(({ key }) => (keys.has(key) ? [key] : [])));
  const rebased = {
    ...edit,
    before: contact,
    contact: applyTo(edit, contact),
    phones,
    emails,
    invalidPhones: left(invalidPhones, phones),
    invalidEmails: left(invalidEmails, emails),
  };
  const [from, to] = [textsOf(before), textsOf(contact)];
  return withTexts(rebased, {
    ...(edit.nameText === from.nameText && { nameText: to.nameText }),
    ...(edit.labelText === from.labelText && { labelText: to.labelText }),
  });
};

/** What the user went on to change while the edit was being saved, as an edit of the contact that the app now holds. */
export const remaining = (edit: EditState, sent: EditState, contact: Contact): EditState | undefined => {
  if (same(edit, sent)) return undefined;
  const left = change(edit, {
    progress: undefined,
    isNew: false,
    before: { ...sent.contact, id: contact.id },
    contact: { ...edit.contact, id: contact.id },
    phones: { ...edit.phones, before: sent.phones.entries },
    emails: { ...edit.emails, before: sent.emails.entries },
  });
  return rebase(left, contact);
};
