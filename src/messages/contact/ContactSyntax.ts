import { compareByText } from '../../core/compareByText';
import { stripDiacritics } from '../../core/LangUtil';
import { memoizePerObject } from '../../core/memoizePerObject';
import type { ContactId } from '../shared/Ids';
import type { Contact } from './Contact';
import type { Person } from './ContactType';
import * as ContactTypeSyntax from './ContactTypeSyntax';

/** The parts of a displayed name. Each may be empty. */
export interface ContactName {
  readonly first: string;
  /** The part to sort by: a person's last name, a group's name, or the number or address of a nameless contact. */
  readonly main: string;
  readonly suffix: string;
}

const toContactName = (main: string): ContactName => ({ first: '', main, suffix: '' });
const personName = ({ firstName = '', lastName, salutation = '' }: Person): ContactName => ({
  first: firstName,
  main: lastName,
  suffix: salutation,
});

/** Creates a contact without any data. */
export const blankContact = (id: ContactId): Contact => ({
  id,
  tpe: { __tpe: 'Anonymous', phone: true },
  phoneNumbers: [],
  emails: [],
  relation: new Set(),
  version: 0n,
  skills: new Set(),
  hashTags: new Map(),
  merged: new Set(),
  messenger: new Map(),
  businessChat: new Map(),
  azureBotServices: new Map(),
});

export const contactName = (contact: Contact): ContactName => {
  const { tpe } = contact;
  switch (tpe.__tpe) {
    case 'Person':
      return personName(tpe);
    case 'Group':
      return toContactName(tpe.name);
    case 'Anonymous': {
      const [phone, email] = [firstPhoneNumber(contact), firstEmail(contact)];
      return toContactName((tpe.phone ? (phone ?? email) : (email ?? phone)) ?? '...');
    }
    case 'AnonymousBusinessChat':
      return toContactName('Business Chat');
  }
};

const formatName = ({ first, main, suffix }: ContactName) => (first && `${first} `) + main + (suffix && `, ${suffix}`);

/** Returns the name in one line, such as "Jan Novák, Ing." */
export const displayName = (contact: Contact): string => formatName(contactName(contact));

export const sortName = memoizePerObject((contact: Contact) => contactName(contact).main.toLowerCase());

/** Sort order for lists of contacts. */
export const orderBySortName = compareByText(sortName);
/** Sort order for a contact's related contacts. Ignores accents. */
export const orderIgnoringAccents = compareByText((contact: Contact) => stripDiacritics(contactName(contact).main));

/** Returns the label that users have given the contact, which may be empty. */
export const label = ({ tpe }: Contact): string | undefined =>
  ContactTypeSyntax.isPersonOrGroup(tpe) ? tpe.label : undefined;

export const isGroup = (contact: Contact): boolean => ContactTypeSyntax.isGroup(contact.tpe);

/** Whether one of the e-mail addresses belongs to a user of the service. */
export const hasPlatformUser = (contact: Contact): boolean =>
  contact.emails.some(({ quelvan }) => quelvan !== undefined);

export const isCallable = (contact: Contact): boolean => contact.phoneNumbers.length > 0 || hasPlatformUser(contact);

export const firstPhoneNumber = (contact: Contact): string | undefined => contact.phoneNumbers[0]?.phone;

const firstEmail = (contact: Contact): string | undefined => contact.emails[0]?.email;

/** Splits a string, and drops empty pieces at the end. */
const split = (text: string, separator: string): readonly string[] => {
  const pieces = text.split(separator);
  while (pieces.at(-1) === '') pieces.pop();
  return pieces;
};
/** Removes spaces and control characters from both ends. These are all characters before "!" in Unicode. */
const trim = (text: string) => text.replace(/^[^!-\uffff]+|[^!-\uffff]+$/g, '');

/**
 * Parses a full name such as "Jan Novák, Ing." into its parts. When editing, pass the `stored` person to keep the date
 * of birth and, if the name is unchanged, its original parts. The caller adds the label and gender.
 */
export const personFromFullName = (text: string, stored?: Person): Person => {
  if (stored && text === formatName(personName(stored))) {
    const { label: _label, gender: _gender, ...unchanged } = stored;
    return unchanged;
  }
  const [name = '', ...titles] = split(text, ',');
  const [first = '', ...others] = split(name, ' ');
  return {
    __tpe: 'Person',
    ...(titles.length > 0 && { salutation: titles.map(trim).join(', ') }),
    ...(others.length > 0 && { firstName: trim(first) }),
    lastName: others.length > 0 ? others.map(trim).join(' ') : trim(first),
    ...(stored?.dateOfBirth !== undefined && { dateOfBirth: stored.dateOfBirth }),
  };
};
