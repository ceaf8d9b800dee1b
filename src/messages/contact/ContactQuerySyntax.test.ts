import { expect, test } from 'vitest';
import { read } from '../../../test/read';
import type { HashTag } from '../shared/HashTag';
import type { ContactId, HashTagId, SkillId } from '../shared/Ids';
import { Contact } from './Contact';
import type { ContactQuery } from './ContactQuery';
import * as ContactQuerySyntax from './ContactQuerySyntax';

const [firm, other, tag, user] = [2, 3, 4, 5].map((n) => `0000000${n}-0000-1000-8000-000000000000`) as [
  ContactId,
  ContactId,
  HashTagId,
  string,
];
const id = '00000001-0000-1000-8000-000000000000';
const contactWith = (fields: object) =>
  read(Contact, { id, relation: [], skills: [], hashTags: {}, merged: [], ...fields });
const gone = { by: user, at: 0, reason: 'moved', to: firm };

const contacts = {
  jan: contactWith({
    tpe: { __tpe: 'Person', firstName: 'Jan', lastName: 'Novák', salutation: 'Ing.', label: 'Sales', gender: 'Male' },
    phoneNumbers: [{ tpe: { __tpe: 'Mobile' }, phone: '+420777123456' }],
    emails: [{ tpe: { __tpe: 'Work' }, email: 'Novak@Example.com', quelvan: user }],
    address: { street: 'Dlouhá 1', country: 'Česko' },
    relation: [firm],
    skills: ['sales'],
    hashTags: { [tag]: { __tpe: 'SkillHashTag', hashTagId: tag, option: 1 } },
  }),
  firm: contactWith({ tpe: { __tpe: 'Group', name: 'Novela' }, address: { street: '' } }),
  nobody: contactWith({ tpe: { __tpe: 'Anonymous', phone: true } }),
  chat: contactWith({ tpe: { __tpe: 'AnonymousBusinessChat' } }),
  deactivated: contactWith({
    tpe: { __tpe: 'Person', lastName: 'Old' },
    deactivated: { __tpe: 'Deactivated', ...gone },
  }),
  merged: contactWith({ tpe: { __tpe: 'Person', lastName: 'Older' }, deactivated: { __tpe: 'Merged', ...gone } }),
};

test.each<[Partial<ContactQuery>, readonly (keyof typeof contacts)[]]>([
  [{}, ['jan', 'firm', 'nobody', 'chat']],
  [{ includeDeactivated: true }, ['jan', 'firm', 'nobody', 'chat', 'deactivated']],
  [{ fullText: 'NOV' }, ['jan', 'firm']],
  [{ fullText: 'jan' }, []],
  [{ fullText: 'ing.' }, []],
  [{ fullText: 'sales' }, ['jan']],
  [{ fullText: '@example' }, ['jan']],
  [{ fullText: '777123' }, ['jan']],
  [{ fullText: '777 123' }, []],
  [{ fullText: 'ČES' }, ['jan']],
  [{ fullText: 'business' }, []],
  [{ fullText: '' }, ['jan', 'firm']],
  [{ gender: 'Male' }, ['jan']],
  [{ gender: 'Female' }, []],
  [{ contactType: new Set(['People']) }, ['jan']],
  [{ contactType: new Set(['Groups', 'Anonymous']) }, ['firm', 'nobody', 'chat']],
  [{ hasQuelvan: true }, ['jan']],
  [{ hasQuelvan: false }, ['firm', 'nobody', 'chat']],
  [{ isCallable: true }, ['jan']],
  [{ isCallable: false }, ['firm', 'nobody', 'chat']],
  [{ relation: new Set([other, firm]) }, ['jan']],
  [{ relation: new Set([other]) }, []],
  [{ skills: new Set(['support', 'sales'] as SkillId[]) }, ['jan']],
  [{ hashTags: [{ __tpe: 'SkillHashTag', hashTagId: tag, option: 1 } as HashTag] }, ['jan']],
  [{ hashTags: [{ __tpe: 'SkillHashTag', hashTagId: tag, option: 2 } as HashTag] }, []],
  [{ fullText: 'nov', contactType: new Set(['Groups']), externalId: 'any' }, ['firm']],
])('the query %o matches %o', (conditions, found) => {
  const query = { ...ContactQuerySyntax.empty, ...conditions };
  const matching = Object.entries(contacts).filter(([, contact]) => ContactQuerySyntax.matches(contact, query));
  expect(matching.map(([name]) => name)).toEqual(found);
});

test('does not add a contact type to a query twice, and can remove it', () => {
  const { empty, withContactType } = ContactQuerySyntax;
  const both = withContactType(withContactType(withContactType(empty, true, 'People'), true, 'Groups'), true, 'People');
  expect(both.contactType).toEqual(new Set(['People', 'Groups']));
  expect(withContactType(both, false, 'People').contactType).toEqual(new Set(['Groups']));
  expect(empty.contactType.size).toBe(0);
});
