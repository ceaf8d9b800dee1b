import { boolean, instant, int32, optional, record, set, type Type, text, withDefault } from '../../core/Codec';
import { change, changeField } from '../../core/change';
import { isDeepEqual } from '../../core/isDeepEqual';
import { isEmail } from '../../core/isEmail';
import type { RequestFailure } from '../../core/RequestFailure';
import { mayBePhoneNumber, normalize } from '../../messages/call/phoneNumbers';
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

const editedFields = {
  /** The contact that the user's changes are based on. */
  before: Contact,
  /** The contact with the user's changes. Its phone numbers and e-mails always equal `phones` and `emails`. */
  contact: Contact,
  /** The contact is not on the server yet. */
  isNew: boolean,
  /** The name as typed. In `contact`, the name is trimmed and, for a person, split into first and last name. */
  nameText: text,
  labelText: text,
  phones: Sequence.sequenceCodec(ContactPhoneNumber),
  emails: Sequence.sequenceCodec(ContactEmail),
  /** Keys of the invalid entries in `phones` and `emails`. While there are any, the form cannot be saved. */
  invalidPhones: set(int32),
  invalidEmails: set(int32),
};
/** The contents of a contact's edit form, as stored on the device. */
export const EditedContact = record('EditedContact', {
  ...editedFields,
  /** The edit as it was last sent, if the server may have stored it although its response was lost. */
  tried: optional(record('EditedContact', editedFields)),
});

/** An attempt to create a contact that may have succeeded although its response was lost. */
export const CreationAttempt = record('Creation', {
  sent: EditedContact,
  /** The server time (Unix ms) before which the contact cannot have been created. Older contacts are different ones. */
  at: instant,
  /** The device time after which the request can no longer reach the server, in Unix milliseconds. */
  mayArriveUntil: withDefault(instant, 0),
});
export type CreationAttempt = Type<typeof CreationAttempt>;

/** A contact's edit form. */
export interface EditState extends Type<typeof EditedContact> {
  /** The state of the request that saves the contact. `sent` is the edit without what the user has typed since. */
  readonly progress?:
    | { readonly __tpe: 'InProgress'; readonly sent: EditState }
    | { readonly __tpe: 'Failed'; readonly failure: RequestFailure };
}

/** The initial values of a row that the user adds to the form. */
export const newPhone: ContactPhoneNumber = { tpe: { __tpe: 'Mobile' }, phone: '' };
export const newEmail: ContactEmail = { tpe: { __tpe: 'Work' }, email: '' };

const toFormTexts = (contact: Contact) => ({
  nameText: ContactTypeSyntax.isPersonOrGroup(contact.tpe) ? ContactSyntax.displayName(contact) : '',
  labelText: ContactSyntax.label(contact) ?? '',
});

export const fromContact = (contact: Contact, isNew: boolean): EditState => ({
  before: contact,
  contact,
  isNew,
  ...toFormTexts(contact),
  phones: Sequence.fromList(contact.phoneNumbers),
  emails: Sequence.fromList(contact.emails),
  invalidPhones: new Set(),
  invalidEmails: new Set(),
});

/** Whether the user has added an entry or changed its text. Other entries are neither validated nor normalized. */
const isEntryEdited = <A>(sequence: OrderedSequence<A>, entry: Sequence.Entry<A>, text: (value: A) => string) => {
  const before = Sequence.valueBefore(sequence, entry);
  return before === undefined || text(before) !== text(entry.value);
};
const findInvalidKeys = <A>(
  sequence: OrderedSequence<A>,
  text: (value: A) => string,
  isValid: (text: string) => boolean,
) =>
  new Set(
    sequence.entries.flatMap((entry) =>
      isEntryEdited(sequence, entry, text) && !isValid(text(entry.value)) ? [entry.key] : [],
    ),
  );

const phoneOf = ({ phone }: ContactPhoneNumber) => phone;
const emailOf = ({ email }: ContactEmail) => email;
const removeSpaces = (typed: string) => typed.replace(/\s/g, '');
const normalizeEmail = (typed: string) => typed.trim().toLowerCase();

export const withPhones = (
  edit: EditState,
  phones: OrderedSequence<ContactPhoneNumber>,
  region: RegionCode,
): EditState => ({
  ...edit,
  phones,
  contact: { ...edit.contact, phoneNumbers: Sequence.toList(phones) },
  invalidPhones: findInvalidKeys(phones, phoneOf, (typed) => mayBePhoneNumber(removeSpaces(typed), region)),
});

export const withEmails = (edit: EditState, emails: OrderedSequence<ContactEmail>): EditState => ({
  ...edit,
  emails,
  contact: { ...edit.contact, emails: Sequence.toList(emails) },
  invalidEmails: findInvalidKeys(emails, emailOf, (typed) => isEmail(normalizeEmail(typed))),
});

const withType = (edit: EditState, tpe: ContactType): EditState => ({ ...edit, contact: { ...edit.contact, tpe } });
const toLabelField = ({ labelText }: EditState) => (labelText.trim() === '' ? {} : { label: labelText.trim() });
/** The typed name without extra spaces. A name that the user has not changed stays as stored. */
const normalizeName = ({ before, nameText }: EditState) =>
  nameText === toFormTexts(before).nameText ? nameText : nameText.trim().replace(/\s+/g, ' ');

export const asPerson = (edit: EditState, gender?: ContactGender): EditState => {
  const { tpe } = edit.before;
  const person = ContactSyntax.personFromFullName(normalizeName(edit), tpe.__tpe === 'Person' ? tpe : undefined);
  return withType(edit, { ...person, ...toLabelField(edit), ...(gender && { gender }) });
};
export const asGroup = (edit: EditState): EditState =>
  withType(edit, { __tpe: 'Group', ...toLabelField(edit), name: normalizeName(edit) });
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
const changeAddressPart = (address = noAddress, part: AddressPart, text: string): ContactAddress => {
  const { [part]: _, ...others } = address;
  return { street: '', ...others, ...(text !== '' && { [part]: text }) };
};
const withAddress = (edit: EditState, address: ContactAddress | undefined): EditState =>
  changeField(edit, 'contact', (contact) => change(contact, { address }));
export const withAddressPart = (edit: EditState, part: AddressPart, text: string): EditState =>
  withAddress(edit, changeAddressPart(edit.contact.address, part, text));

/** The address with its parts trimmed, or undefined if all parts are empty. An unchanged address stays as stored. */
const trimAddress = ({ before, contact: { address } }: EditState) => {
  if (!address || isDeepEqual(address, before.address)) return address;
  const tidied = addressParts.reduce(
    (parts, part) => changeAddressPart(parts, part, parts[part]?.trim() ?? ''),
    address,
  );
  return addressParts.some((part) => tidied[part]) ? tidied : undefined;
};

/**
 * Whether the form has unsaved changes. Ignores the type of a new contact that has neither name nor label. If the server
 * may have stored an earlier edit, undoing that edit in the form is a change, too.
 */
export const hasUnsavedChanges = ({ before, contact, isNew, nameText, labelText, tried }: EditState): boolean => {
  const isNameless = isNew && nameText === '' && labelText === '';
  return tried !== undefined || !isDeepEqual(before, isNameless ? { ...contact, tpe: before.tpe } : contact);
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

/** Nameless contacts are identified by phone number or e-mail. If the chosen one is missing, switches to the other. */
const correctAnonymousType = ({ tpe, phoneNumbers, emails }: Contact): ContactType =>
  tpe.__tpe === 'Anonymous' && (tpe.phone ? phoneNumbers : emails).length === 0 ? { ...tpe, phone: !tpe.phone } : tpe;

/** The form with phone numbers, e-mails and address in the format that the server expects. */
export const normalizeEdit = (edit: EditState, region: RegionCode): EditState => {
  const normalizeEntries = <A>(sequence: OrderedSequence<A>, text: (value: A) => string, change: (value: A) => A) => ({
    ...sequence,
    entries: sequence.entries.map((entry) =>
      isEntryEdited(sequence, entry, text) ? { ...entry, value: change(entry.value) } : entry,
    ),
  });
  const phones = normalizeEntries(edit.phones, phoneOf, (value) => ({
    ...value,
    phone: normalize(removeSpaces(value.phone), region) ?? value.phone,
  }));
  const emails = normalizeEntries(edit.emails, emailOf, (value) => ({ ...value, email: normalizeEmail(value.email) }));
  const tidied = withAddress(withType(edit, correctAnonymousType(edit.contact)), trimAddress(edit));
  return withEmails(withPhones(tidied, phones, region), emails);
};

/**
 * Merges the user's changes (`before` to `edited`) into `current`, which a colleague may have changed. If the user has
 * changed nothing, returns `current`. Otherwise, if the user or the colleague has changed the `__tpe`, the records have
 * different fields, so `edited` replaces `current` entirely.
 */
const mergeRecord = <A extends object>(before: A, edited: A, current: A): A => {
  if (isDeepEqual(before, edited)) return current;
  const parts = (record: A) => record as Readonly<Record<string, unknown>>;
  const [from, to, theirs] = [parts(before), parts(edited), parts(current)];
  if (from['__tpe'] !== to['__tpe'] || from['__tpe'] !== theirs['__tpe']) return edited;
  const names = Object.keys({ ...theirs, ...to });
  const merged = names.map((name) => [name, isDeepEqual(from[name], to[name]) ? theirs[name] : to[name]]);
  return Object.fromEntries(merged.filter(([, value]) => value !== undefined)) as A;
};

const phonePair = ({ tpe, phone }: ContactPhoneNumber) => [tpe, phone] as const;
/** Omits `quelvan`, the user with this e-mail address, because the server finds that user itself. */
const emailPair = ({ tpe, email }: ContactEmail) => [tpe, email] as const;
const sameEmail = (a: ContactEmail, b: ContactEmail) => isDeepEqual(emailPair(a), emailPair(b));

/** Applies the user's changes to `theirs`, the current list. Returns the merged list and the updates that save it. */
const mergeEntries = <A, T, N extends string>(
  __tpe: N,
  sequence: OrderedSequence<A>,
  theirs: readonly A[],
  pair: (value: A) => readonly [T, string],
) => {
  const samePair = (a: A, b: A) => isDeepEqual(pair(a), pair(b));
  const updates = Sequence.findChanges(sequence, theirs, samePair).map(({ current, update, idx }) => ({
    __tpe,
    ...(current && { current: pair(current) }),
    ...(update && { update: pair(update) }),
    ...(idx !== undefined && { idx }),
  }));
  return [Sequence.toList(Sequence.rebase(sequence, theirs, samePair)), updates] as const;
};

type UneditableField =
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
 * For each editable field, merges the edit into the current contact and lists the updates that save the result. Only
 * fields of `CreateContact` are allowed, because edits of other fields would be lost when a contact is created.
 */
const fieldMergers: {
  readonly [K in Exclude<keyof Contact, UneditableField>]: K extends keyof CreateContact
    ? (edit: EditState, contact: Contact) => readonly [Contact[K], readonly ClientContactUpdateType[]]
    : never;
} = {
  tpe: ({ before, contact }, { tpe: current }) => {
    const update = mergeRecord(before.tpe, contact.tpe, current);
    return [update, isDeepEqual(update, current) ? [] : [{ __tpe: 'ContactTypeUpdate', current, update }]];
  },
  phoneNumbers: ({ phones }, contact) =>
    mergeEntries('ContactPhoneNumberUpdate', phones, contact.phoneNumbers, phonePair),
  emails: ({ emails }, contact) => mergeEntries('ContactEmailUpdate', emails, contact.emails, emailPair),
  address: ({ before, contact }, { address: current }) => {
    // Merges street, city and so on separately, even if a colleague has added or removed the whole address. A part that
    // the colleague has cleared stays empty, unless the user has changed it.
    const parts = mergeRecord(before.address ?? noAddress, contact.address ?? noAddress, current ?? noAddress);
    const update = isDeepEqual(parts, current ?? noAddress)
      ? current
      : isDeepEqual(parts, noAddress)
        ? undefined
        : parts;
    const change = { ...(current && { current }), ...(update && { update }) };
    return [update, isDeepEqual(update, current) ? [] : [{ __tpe: 'ContactAddressUpdate', ...change }]];
  },
};
const mergeFields = (edit: EditState, contact: Contact) => {
  const unsaved = withoutStoredChanges(edit, contact);
  return Object.entries(fieldMergers).map(([name, by]) => [name, by(unsaved, contact)] as const);
};

/** Applies only the user's changes to `contact`, which others may have changed since the edit began. */
export const applyEdit = (edit: EditState, contact: Contact): Contact =>
  change(contact, Object.fromEntries(mergeFields(edit, contact).map(([name, [value]]) => [name, value])) as object);

/** The updates that save the edit if `contact` is the current version on the server. Empty if nothing differs. */
export const diffUpdates = (edit: EditState, contact: Contact): readonly ClientContactUpdateType[] =>
  mergeFields(edit, contact).flatMap(([, [, updates]]) => updates);

/** An edit with only the changes that the user has made since `sent` was sent to the server. */
const sinceSent = ({ tried: _, ...edit }: EditState, { contact, phones, emails }: EditState): EditState => ({
  ...edit,
  before: contact,
  phones: { ...edit.phones, before: phones.entries },
  emails: { ...edit.emails, before: emails.entries },
});
/** If `contact` shows that the server has stored the edit that was tried, returns only the changes made since then. */
const withoutStoredChanges = (edit: EditState, contact: Contact): EditState =>
  edit.tried && diffUpdates(edit.tried, contact).length === 0 ? sinceSent(edit, edit.tried) : edit;

/** Carries an edit over to a newer version of the contact. Fields that the user has not changed are updated. */
export const rebaseEdit = (latest: EditState, contact: Contact): EditState => {
  if (isDeepEqual(latest.before, contact)) return latest;
  const edit = withoutStoredChanges(latest, contact);
  const { before, nameText, labelText, invalidPhones, invalidEmails } = edit;
  const phones = Sequence.rebase(edit.phones, contact.phoneNumbers);
  const emails = Sequence.rebase(edit.emails, contact.emails, sameEmail);
  const keepExistingKeys = <A>(keys: ReadonlySet<number>, { entries }: OrderedSequence<A>) =>
    new Set(entries.flatMap(({ key }) => (keys.has(key) ? [key] : [])));
  const rebased = {
    ...edit,
    before: contact,
    contact: applyEdit(edit, contact),
    phones,
    emails,
    invalidPhones: keepExistingKeys(invalidPhones, phones),
    invalidEmails: keepExistingKeys(invalidEmails, emails),
  };
  return withTexts(rebased, mergeRecord(toFormTexts(before), { nameText, labelText }, toFormTexts(contact)));
};

/** An edit with the changes that the user has made since `sent` was sent to the server. Undefined if there are none. */
export const toRemainingEdit = (edit: EditState, sent: EditState, contact: Contact): EditState | undefined => {
  if (isDeepEqual(edit, sent)) return undefined;
  const { progress: _, ...remainingEdit } = sinceSent(edit, sent);
  return rebaseEdit({ ...remainingEdit, isNew: false }, contact);
};
