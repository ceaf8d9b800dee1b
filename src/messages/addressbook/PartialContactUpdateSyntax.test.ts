import { expect, test } from 'vitest';
import { read } from '../../../test/read';
import { Contact } from '../contact/Contact';
import { FieldUpdate } from './FieldUpdate';
import * as PartialContactUpdateSyntax from './PartialContactUpdateSyntax';

const [anna, firm, user] = [1, 2, 3].map((n) => `0000000${n}-0000-1000-8000-000000000000`);
const number = { tpe: { __tpe: 'Mobile' }, phone: '+4201' };
const email = { tpe: { __tpe: 'Work' }, email: 'a@b.cz' };
const stored = {
  id: anna,
  tpe: { __tpe: 'Person', lastName: 'Nová' },
  phoneNumbers: [number],
  emails: [email],
  address: { street: 'Dlouhá 1' },
  relation: [firm],
  deactivated: { __tpe: 'Deactivated', by: user, at: 0, reason: 'moved' },
  version: 7,
  skills: ['sales'],
  hashTags: { [firm!]: { __tpe: 'SimpleHashTag', hashTagId: firm } },
  merged: [firm],
  language: 'cs_CZ',
};
const { address, deactivated, language, ...without } = stored;
const another = { ...without, id: firm, version: 8 };

test.each([
  [
    { __tpe: 'TypeUpdated', tpe: { __tpe: 'Group', name: 'Firm' } },
    { ...stored, tpe: { __tpe: 'Group', name: 'Firm' } },
  ],
  [{ __tpe: 'PhoneNumbersUpdated' }, { ...stored, phoneNumbers: [] }],
  [
    { __tpe: 'PhoneNumbersUpdated', numbers: [number, number] },
    { ...stored, phoneNumbers: [number, number] },
  ],
  [{ __tpe: 'EmailsUpdated' }, { ...stored, emails: [] }],
  [
    { __tpe: 'AddressUpdated', address: { street: '' } },
    { ...stored, address: { street: '' } },
  ],
  [{ __tpe: 'AddressUpdated' }, { ...without, deactivated, language }],
  [{ __tpe: 'DeactivatedUpdated' }, { ...without, address, language }],
  [{ __tpe: 'LanguageUpdated' }, { ...without, address, deactivated }],
  [
    { __tpe: 'LanguageUpdated', language: '' },
    { ...stored, language: '' },
  ],
  [
    { __tpe: 'RelationUpdated', relations: [anna] },
    { ...stored, relation: [anna] },
  ],
  [
    { __tpe: 'SkillsUpdated', skills: [] },
    { ...stored, skills: [] },
  ],
  [
    { __tpe: 'HashtagsUpdated', hashtags: {} },
    { ...stored, hashTags: {} },
  ],
  [{ __tpe: 'Merged', contact: another, mergedIn: [] }, another],
  [{ __tpe: 'Split', contact: another }, another],
])('replaces one field, or the whole contact, for the update %o', (update, expected) => {
  const changed = PartialContactUpdateSyntax.applyTo(read(FieldUpdate, update), read(Contact, stored));
  expect(changed).toStrictEqual(read(Contact, expected));
});
