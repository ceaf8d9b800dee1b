import { isDeepEqual } from '../../src/core/isDeepEqual';
import { isEmail } from '../../src/core/isEmail';
import type { ContactContentUpdateType } from '../../src/messages/addressbook/ContactContentUpdate';
import type { FieldUpdate } from '../../src/messages/addressbook/FieldUpdate';
import type { Contact } from '../../src/messages/contact/Contact';
import * as ContactSyntax from '../../src/messages/contact/ContactSyntax';
import type { ContactId, UserId } from '../../src/messages/shared/Ids';
import type { Company } from '../company/company';
import { ccId } from '../company/configuration';
import { newId } from '../company/newId';
import { refuse } from '../reply';

/** Pushes an update to the clients that have the contact open. */
export const pushContactUpdate = ({ channel }: Company, contactId: ContactId, update: ContactContentUpdateType) =>
  channel.push(({ openContacts }) => openContacts.has(contactId), 'ContactContentUpdate', {
    abId: ccId,
    contactId,
    update,
  });

const fields: readonly ((contact: Contact) => FieldUpdate)[] = [
  ({ tpe }) => ({ __tpe: 'TypeUpdated', tpe }),
  ({ phoneNumbers }) => ({ __tpe: 'PhoneNumbersUpdated', numbers: phoneNumbers }),
  ({ emails }) => ({ __tpe: 'EmailsUpdated', emails }),
  ({ address }) => ({ __tpe: 'AddressUpdated', ...(address && { address }) }),
  ({ relation }) => ({ __tpe: 'RelationUpdated', relations: relation }),
  ({ skills }) => ({ __tpe: 'SkillsUpdated', skills }),
  ({ hashTags }) => ({ __tpe: 'HashtagsUpdated', hashtags: hashTags }),
];

/** Returns whether each phone number and e-mail address of a contact is valid. */
const checkAddresses = ({ phoneNumbers, emails }: Contact) =>
  new Map([
    ...phoneNumbers.map(({ phone }) => [phone, /^\+?\d{2,15}$/.test(phone)] as const),
    ...emails.map(({ email }) => [email, isEmail(email)] as const),
  ]);

/**
 * Refuses a contact with a blank name, or an anonymous one without a phone number or e-mail address. Also refuses
 * invalid phone numbers and e-mail addresses that were not stored before.
 */
const requireValidContact = (contact: Contact, before: Contact | undefined) => {
  const [addresses, stored] = [checkAddresses(contact), before && checkAddresses(before)];
  for (const [way, isGood] of addresses)
    if (!isGood && !stored?.has(way)) refuse(400, `Invalid phone number or e-mail address: ${way}`);
  const isNameless =
    contact.tpe.__tpe === 'Anonymous' ? addresses.size === 0 : ContactSyntax.displayName(contact).trim() === '';
  if (isNameless) refuse(400, 'The contact has no name');
};

/** Stores a valid contact and pushes it to all clients, and its changed fields to the clients that have it open. */
export const putContact = (company: Company, contact: Contact) => {
  const before = company.contacts.get(contact.id);
  requireValidContact(contact, before);
  company.contacts.set(contact.id, contact);
  company.channel.push(() => true, 'AddressBookUpdate', { __tpe: 'ContactUpdated', abId: ccId, contact });
  if (!before) return;
  for (const fieldOf of fields) {
    const field = fieldOf(contact);
    if (!isDeepEqual(field, fieldOf(before))) pushContactUpdate(company, contact.id, { __tpe: 'Field', field });
  }
};

/** Adds a contact and starts its history. `by` is missing if the service itself creates the contact. */
export const addContact = (company: Company, contact: Contact, by?: UserId) => {
  putContact(company, contact);
  company.contactHistory.set(contact.id, [[contact.id, { L: contact }, by]]);
  return contact;
};

/** Returns the contact with this phone number or e-mail address, or creates an anonymous one. */
export const findOrAddContact = (company: Company, way: { readonly phone: string } | { readonly email: string }) => {
  const isTheirs = ({ phoneNumbers, emails }: Contact) =>
    'phone' in way
      ? phoneNumbers.some(({ phone }) => phone === way.phone)
      : emails.some(({ email }) => email.toLowerCase() === way.email.toLowerCase());
  return (
    [...company.contacts.values()].find(isTheirs) ??
    addContact(company, {
      ...ContactSyntax.blankContact(newId()),
      version: 1n,
      tpe: { __tpe: 'Anonymous', phone: 'phone' in way },
      ...('phone' in way
        ? { phoneNumbers: [{ tpe: { __tpe: 'Mobile' }, phone: way.phone }] }
        : { emails: [{ tpe: { __tpe: 'Work' }, email: way.email }] }),
    })
  );
};
