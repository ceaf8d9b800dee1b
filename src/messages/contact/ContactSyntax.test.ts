import { expect, test } from 'vitest';
import type { ContactId, UserId } from '../shared/Ids';
import type { Contact } from './Contact';
import * as ContactSyntax from './ContactSyntax';
import type { ContactType, Person } from './ContactType';
import * as ContactTypeSyntax from './ContactTypeSyntax';

const contact = (tpe: ContactType, phones: readonly string[] = [], emails: readonly string[] = []): Contact => ({
  id: '00000001-0000-1000-8000-000000000000' as ContactId,
  tpe,
  phoneNumbers: phones.map((phone) => ({ tpe: { __tpe: 'Mobile' }, phone })),
  emails: emails.map((email) => ({ tpe: { __tpe: 'Work' }, email })),
  relation: new Set(),
  version: 0n,
  skills: new Set(),
  hashTags: new Map(),
  merged: new Set(),
  messenger: new Map(),
  businessChat: new Map(),
  azureBotServices: new Map(),
});
const person = (parts: Omit<Person, '__tpe'>): Person => ({ __tpe: 'Person', ...parts });
const byPhone: ContactType = { __tpe: 'Anonymous', phone: true };
const byEmail: ContactType = { __tpe: 'Anonymous', phone: false };

test.each<[string, string, Contact]>([
  ['Jan Novák, Ing.', 'novák', contact(person({ firstName: 'Jan', lastName: 'Novák', salutation: 'Ing.' }))],
  ['Novák, Ing.', 'novák', contact(person({ firstName: '', lastName: 'Novák', salutation: 'Ing.' }))],
  ['Novák', 'novák', contact(person({ lastName: 'Novák', salutation: '' }))],
  ['Jan ', '', contact(person({ firstName: 'Jan', lastName: '' }))],
  ['ČEZ', 'čez', contact({ __tpe: 'Group', name: 'ČEZ', label: 'Energy' })],
  ['+4201', '+4201', contact(byPhone, ['+4201', '+4202'], ['a@b.cz'])],
  ['A@b.cz', 'a@b.cz', contact(byPhone, [], ['A@b.cz'])],
  ['a@b.cz', 'a@b.cz', contact(byEmail, ['+4201'], ['a@b.cz'])],
  ['+4201', '+4201', contact(byEmail, ['+4201'])],
  ['', '', contact(byPhone, [''], ['a@b.cz'])],
  ['...', '...', contact(byEmail)],
  ['Business Chat', 'business chat', contact({ __tpe: 'AnonymousBusinessChat' }, ['+4201'])],
])('shows a contact as "%s" and sorts it as "%s"', (shown, sorted, of) => {
  expect([ContactSyntax.displayName(of), ContactSyntax.sortName(of)]).toEqual([shown, sorted]);
});

test('sorts contacts by the main part of their name only, either by code unit or ignoring accents', () => {
  const named = (lastName: string, firstName: string) => contact(person({ lastName, firstName }));
  const names = [
    named('Ábel', 'A'),
    named('Nováková', 'B'),
    named('zeman', 'C'),
    named('Novák', 'E'),
    named('novák', 'D'),
  ];
  expect(names.sort(ContactSyntax.orderBySortName).map(ContactSyntax.displayName)).toEqual([
    'E Novák',
    'D novák',
    'B Nováková',
    'C zeman',
    'A Ábel',
  ]);
  expect(names.sort(ContactSyntax.orderIgnoringAccents).map(ContactSyntax.displayName)).toEqual([
    'A Ábel',
    'E Novák',
    'B Nováková',
    'D novák',
    'C zeman',
  ]);
});

test.each<[string, Omit<Person, '__tpe'>]>([
  ['Jan Novák', { firstName: 'Jan', lastName: 'Novák' }],
  ['Novák', { lastName: 'Novák' }],
  ['Jan van der Berg ', { firstName: 'Jan', lastName: 'van der Berg' }],
  ['Jan Novák, Ing., Ph.D.', { firstName: 'Jan', lastName: 'Novák', salutation: 'Ing., Ph.D.' }],
  ['Novák,', { lastName: 'Novák' }],
  ['Novák, ', { lastName: 'Novák', salutation: '' }],
  ['Novák,,Ing.', { lastName: 'Novák', salutation: ', Ing.' }],
  ['', { lastName: '' }],
  [',,', { lastName: '' }],
  [' Novák', { firstName: '', lastName: 'Novák' }],
  ['Jan  Novák', { firstName: 'Jan', lastName: ' Novák' }],
  ['\tJan\t \u00a0Novák\n', { firstName: 'Jan', lastName: '\u00a0Novák' }],
])('parses the full name "%s"', (text, parts) => {
  expect(ContactSyntax.personFromFullName(text)).toEqual(person(parts));
});

test('when a person is edited, keeps the date of birth and, if the name is unchanged, its parts', () => {
  const born = { dateOfBirth: 3653 };
  const name = { firstName: 'Anna Marie', lastName: 'Nová' };
  const stored = person({ label: 'Sales', gender: 'Female', ...name, ...born });
  expect(ContactSyntax.personFromFullName('Anna Marie Nová', stored)).toEqual(person({ ...name, ...born }));
  expect(ContactSyntax.personFromFullName('Anna Nová', stored)).toEqual(
    person({ firstName: 'Anna', lastName: 'Nová', ...born }),
  );
});

test('can call a contact that has a phone number or belongs to a user of the service', () => {
  const email = { tpe: { __tpe: 'Work' }, email: 'a@b.cz' } as const;
  const linked = { ...email, quelvan: '00000004-0000-1000-8000-000000000000' as UserId };
  const answers = (of: Contact) => [ContactSyntax.isCallable(of), ContactSyntax.hasPlatformUser(of)];
  expect(answers({ ...contact(byEmail), emails: [email, linked] })).toEqual([true, true]);
  expect(answers({ ...contact(byEmail), emails: [email] })).toEqual([false, false]);
  expect(answers(contact(byPhone, ['+4201']))).toEqual([true, false]);
});

test('returns an empty label as it is, but treats an empty name or label as missing in searches', () => {
  const unnamed = contact(person({ lastName: '', label: '' }));
  expect(ContactSyntax.label(unnamed)).toBe('');
  expect([ContactTypeSyntax.label(unnamed.tpe), ContactTypeSyntax.name(unnamed.tpe)]).toEqual([undefined, undefined]);
});
