import { byText } from '../../core/byText';
import { stripDiacritics } from '../../core/LangUtil';
import { onceForEach } from '../../core/onceForEach';
import type { ContactId } from '../shared/Ids';
import type { Contact } from './Contact';
import type { Person } from './ContactType';
import * as ContactTypeSyntax from './ContactTypeSyntax';

/** The parts in which a name is shown. Each may be empty. */
export interface ContactName {
  readonly first: string;
  /** Contacts are sorted by it. */
  readonly main: string;
  readonly suffix: string;
}

const named = (main: string): ContactName => ({ first: '', main, suffix: '' });
const personName = ({ firstName = '', lastName, salutation = '' }: Person): ContactName => ({
  first: firstName,
  main: lastName,
  suffix: salutation,
});

/** A new contact before the user has filled anything in. */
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
      return named(tpe.name);
    case 'Anonymous': {
      const [phone, email] = [firstPhoneNumber(contact), firstEmail(contact)];
      return named((tpe.phone ? (phone ?? email) : (email ?? phone)) ?? '...');
    }
    case 'AnonymousBusinessChat':
      return named('Business Chat');
  }
};

const inOneLine = ({ first, main, suffix }: ContactName) => (first && `${first} `) + main + (suffix && `, ${suffix}`);

/** "Jan Novák, Ing." */
export const displayName = (contact: Contact): string => inOneLine(contactName(contact));

export const sortName = onceForEach((contact: Contact) => contactName(contact).main.toLowerCase());

/** The order of contact lists. */
export const orderBySortName = byText(sortName);
/** The order in which the relations of a contact stand: letters with accents among those without. */
export const orderRelated = byText((contact: Contact) => stripDiacritics(contactName(contact).main));

/** As stored: an empty label is a label. */
export const label = ({ tpe }: Contact): string | undefined =>
  ContactTypeSyntax.isPersonOrGroup(tpe) ? tpe.label : undefined;

export const isGroup = (contact: Contact): boolean => ContactTypeSyntax.isGroup(contact.tpe);

/** Whether one of the e-mail addresses belongs to a user of the service. */
export const hasPlatformUser = (contact: Contact): boolean =>
  contact.emails.some(({ quelvan }) => quelvan !== undefined);

export const isCallable = (contact: Contact): boolean => contact.phoneNumbers.length > 0 || hasPlatformUser(contact);

export const firstPhoneNumber = (contact: Contact): string | undefined => contact.phoneNumbers[0]?.phone;

const firstEmail = (contact: Contact): string | undefined => contact.emails[0]?.email;

/** The pieces between the separators, without empty ones at the end. */
const split = (text: string, separator: string): readonly string[] => {
  const pieces = text.split(separator);
  while (pieces.at(-1) === '') pieces.pop();
  return pieces;
};
/** Takes spaces and control characters off both ends: all that stands before "!". */
const trim = (text: string) => text.replace(/^[^!-\uffff]+|[^!-\uffff]+$/g, '');

/**
 * The person whose name was typed into one field; label and gender have fields of their own. An edit passes the person
 * as stored: the date of birth stays, and so do the parts of an unchanged name, since parsing may divide it elsewhere.
 */
export const personFromFullName = (text: string, stored?: Person): Person => {
  if (stored && text === inOneLine(personName(stored))) {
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
