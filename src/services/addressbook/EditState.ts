import type { HttpProgress } from '../../core/HttpProgress';
import { isEmail } from '../../core/isEmail';
import { Equal } from '../../effect';
import { normalize } from '../../messages/call/phoneNumbers';
import type { ClientContactUpdateType } from '../../messages/contact/ClientContactUpdate';
import type { Contact } from '../../messages/contact/Contact';
import type { ContactEmail } from '../../messages/contact/ContactEmail';
import type { ContactPhoneNumber } from '../../messages/contact/ContactPhoneNumber';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import type { ContactGender, ContactType } from '../../messages/contact/ContactType';
import * as ContactTypeSyntax from '../../messages/contact/ContactTypeSyntax';
import type { ContactId } from '../../messages/shared/Ids';
import type { RegionCode } from '../../messages/shared/RegionCode';
import type { OrderedSequence } from './OrderedSequence';
import * as Sequence from './OrderedSequence';

/** A contact while the user edits it. */
export interface EditState {
  /** As it was when the edit began. */
  readonly before: Contact;
  /** The edited copy. Its numbers and addresses are always those of the two sequences. */
  readonly contact: Contact;
  /** The server does not have it yet. */
  readonly isNew: boolean;
  /** The name as typed. */
  readonly nameText: string;
  readonly labelText: string;
  /** Of the request that saves it. */
  readonly progress?: Exclude<HttpProgress<never>, { readonly __tpe: 'Done' }>;
  readonly phones: OrderedSequence<ContactPhoneNumber>;
  readonly emails: OrderedSequence<ContactEmail>;
  /** The places of the numbers and addresses that cannot be saved. */
  readonly invalidPhones: ReadonlySet<number>;
  readonly invalidEmails: ReadonlySet<number>;
}

export const fromContact = (contact: Contact, isNew: boolean): EditState => ({
  before: contact,
  contact,
  isNew,
  nameText: ContactTypeSyntax.isPersonOrGroup(contact.tpe) ? ContactSyntax.displayName(contact) : '',
  labelText: ContactSyntax.label(contact) ?? '',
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
    sequence.entries.flatMap((entry, at) =>
      isTouched(sequence, entry, text) && !isValid(text(entry.value)) ? [at] : [],
    ),
  );

const phoneOf = ({ phone }: ContactPhoneNumber) => phone;
const emailOf = ({ email }: ContactEmail) => email;
const e164 = (typed: string, region: RegionCode) => normalize(typed.replace(/\s/g, ''), region);

export const withPhones = (
  edit: EditState,
  phones: OrderedSequence<ContactPhoneNumber>,
  region: RegionCode,
): EditState => ({
  ...edit,
  phones,
  contact: { ...edit.contact, phoneNumbers: Sequence.toList(phones) },
  invalidPhones: invalid(phones, phoneOf, (typed) => e164(typed, region) !== undefined),
});

export const withEmails = (edit: EditState, emails: OrderedSequence<ContactEmail>): EditState => ({
  ...edit,
  emails,
  contact: { ...edit.contact, emails: Sequence.toList(emails) },
  invalidEmails: invalid(emails, emailOf, isEmail),
});

const withType = (edit: EditState, tpe: ContactType): EditState => ({ ...edit, contact: { ...edit.contact, tpe } });
const labelOf = ({ labelText }: EditState) => (labelText === '' ? {} : { label: labelText });

export const asPerson = (edit: EditState, gender?: ContactGender): EditState => {
  const { tpe } = edit.before;
  const person = ContactSyntax.personFromFullName(edit.nameText, tpe.__tpe === 'Person' ? tpe : undefined);
  return withType(edit, { ...person, ...labelOf(edit), ...(gender && { gender }) });
};
export const asGroup = (edit: EditState): EditState =>
  withType(edit, { __tpe: 'Group', ...labelOf(edit), name: edit.nameText });
export const asAnonymous = (edit: EditState, phone = edit.contact.emails.length === 0): EditState =>
  withType(edit, { __tpe: 'Anonymous', phone });

export const canSave = ({ contact, nameText, invalidEmails, invalidPhones }: EditState): boolean => {
  if (invalidEmails.size > 0 || invalidPhones.size > 0) return false;
  const { tpe, phoneNumbers, emails } = contact;
  switch (tpe.__tpe) {
    case 'Anonymous':
      return (tpe.phone ? phoneNumbers : emails).length > 0;
    case 'AnonymousBusinessChat':
      return true;
    case 'Person':
    case 'Group':
      return nameText.trim() !== '';
  }
};

/** The numbers and addresses in the form in which the server wants them. */
export const normalized = (edit: EditState, region: RegionCode): EditState => {
  const each = <A>(sequence: OrderedSequence<A>, text: (value: A) => string, change: (value: A) => A) => ({
    ...sequence,
    entries: sequence.entries.map((entry) =>
      isTouched(sequence, entry, text) ? { ...entry, value: change(entry.value) } : entry,
    ),
  });
  const phones = each(edit.phones, phoneOf, (value) => ({ ...value, phone: e164(value.phone, region) ?? value.phone }));
  const emails = each(edit.emails, emailOf, (value) => ({ ...value, email: value.email.trim().toLowerCase() }));
  return withEmails(withPhones(edit, phones, region), emails);
};

/** Whether the edit changed a field that does not already have the edited value, thanks to somebody else. */
const changed = ({ before, contact }: EditState, held: Contact, field: 'tpe' | 'address' | 'phoneNumbers' | 'emails') =>
  !Equal.equals(before[field], contact[field]) && !Equal.equals(held[field], contact[field]);

/** The request that saves the edit of a contact which the app now holds like this. */
export const diffUpdates = (edit: EditState, held: Contact): readonly ClientContactUpdateType[] => {
  const { before, contact, phones, emails } = edit;
  const entries = <A, T>(sequence: OrderedSequence<A>, pair: (value: A) => readonly [T, string]) =>
    Sequence.changes(sequence).map(({ current, update, idx }) => ({
      ...(current && { current: pair(current) }),
      ...(update && { update: pair(update) }),
      ...(idx !== undefined && { idx }),
    }));
  const updates: ClientContactUpdateType[] = [];
  if (changed(edit, held, 'tpe')) {
    updates.push({ __tpe: 'ContactTypeUpdate', current: before.tpe, update: contact.tpe });
  }
  if (changed(edit, held, 'phoneNumbers')) {
    const made = entries(phones, ({ tpe, phone }) => [tpe, phone] as const);
    updates.push(...made.map((change) => ({ __tpe: 'ContactPhoneNumberUpdate', ...change }) as const));
  }
  if (changed(edit, held, 'emails')) {
    const made = entries(emails, ({ tpe, email }) => [tpe, email] as const);
    updates.push(...made.map((change) => ({ __tpe: 'ContactEmailUpdate', ...change }) as const));
  }
  if (changed(edit, held, 'address')) {
    updates.push({
      __tpe: 'ContactAddressUpdate',
      ...(before.address && { current: before.address }),
      ...(contact.address && { update: contact.address }),
    });
  }
  return updates;
};

/** The contact as the app now holds it, with what the edit changed and nothing else of it. */
export const applyTo = (edit: EditState, held: Contact): Contact => {
  const { contact, phones, emails } = edit;
  const { address: _, ...others } = held;
  const address = changed(edit, held, 'address') ? contact.address : held.address;
  return {
    ...others,
    tpe: changed(edit, held, 'tpe') ? contact.tpe : held.tpe,
    phoneNumbers: Sequence.merge(phones, held.phoneNumbers),
    emails: Sequence.merge(emails, held.emails),
    ...(address && { address }),
  };
};

/** What the user went on to change while the edit was being saved, as an edit of the contact that was saved. */
export const remaining = (edit: EditState, sent: EditState, id: ContactId): EditState | undefined => {
  if (Equal.equals(edit, sent)) return undefined;
  const { progress: _, ...others } = edit;
  return {
    ...others,
    isNew: false,
    before: { ...sent.contact, id },
    contact: { ...edit.contact, id },
    phones: { ...edit.phones, before: sent.phones.entries },
    emails: { ...edit.emails, before: sent.emails.entries },
  };
};
