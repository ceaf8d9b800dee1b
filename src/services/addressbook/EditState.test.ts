import { beforeAll, expect, test } from 'vitest';
import { ccId } from '../../../standin/company/configuration';
import { Effect } from '../../effect';
import { phoneNumberRules } from '../../messages/call/phoneNumbers';
import type { Contact } from '../../messages/contact/Contact';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import type { ContactId } from '../../messages/shared/Ids';
import { defaultRegionCode } from '../../messages/shared/RegionCode';
import { contactData, fromUnsavedInput, replaceContact, toUnsavedInput, UnsavedContactInput } from './ContactData';
import * as EditState from './EditState';
import * as Sequence from './OrderedSequence';

beforeAll(() => Effect.runPromise(phoneNumberRules.load));

const mobile = (phone: string) => ({ tpe: { __tpe: 'Mobile' }, phone }) as const;
const work = (email: string) => ({ tpe: { __tpe: 'Work' }, email }) as const;
const jan: Contact = {
  ...ContactSyntax.blankContact('00000001-0000-1000-8000-000000000000' as ContactId),
  tpe: { __tpe: 'Person', firstName: 'Jan Karel', lastName: 'Novák', dateOfBirth: 3650, label: 'Sales' },
  phoneNumbers: [mobile('ext. 12'), mobile('+420777123456')],
  emails: [work('Old@Example.com')],
};
const edit = EditState.fromContact(jan, false);
const withPhone = (index: number, phone: string) =>
  EditState.withPhones(edit, Sequence.put(edit.phones, index, mobile(phone)), defaultRegionCode);
const save = (state: EditState.EditState, contact = jan) => {
  const ready = EditState.normalizeEdit(state, defaultRegionCode);
  return { canSave: EditState.canSave(ready), updates: EditState.diffUpdates(ready, contact), ready };
};

test('neither validates nor changes phone numbers and e-mails that the user has not edited', () => {
  expect(save(edit)).toMatchObject({ canSave: true, updates: [] });
  expect(save(withPhone(1, '777 123 456'))).toMatchObject({ canSave: true, updates: [] });
  const changed = save(withPhone(1, '777 123 457'));
  expect(changed.canSave).toBe(true);
  expect(changed.updates).toEqual([
    {
      __tpe: 'ContactPhoneNumberUpdate',
      current: [{ __tpe: 'Mobile' }, '+420777123456'],
      update: [{ __tpe: 'Mobile' }, '+420777123457'],
      idx: 1,
    },
  ]);
});

test('keeps an invalid phone number in the form, and prevents saving', () => {
  const wrong = withPhone(0, 'ext. 13');
  expect(wrong.invalidPhones).toEqual(new Set([0]));
  const { canSave, ready } = save(wrong);
  expect(canSave).toBe(false);
  expect(ready.contact.phoneNumbers[0]!.phone).toBe('ext. 13');
});

test('keeps the date of birth, and splits the name anew only if it was edited', () => {
  const gendered = EditState.asPerson(edit, 'Male');
  expect(gendered.contact.tpe).toEqual({ ...jan.tpe, gender: 'Male' });
  const renamed = EditState.asPerson({ ...edit, nameText: 'Jan Nový', labelText: '' });
  expect(renamed.contact.tpe).toEqual({ __tpe: 'Person', firstName: 'Jan', lastName: 'Nový', dateOfBirth: 3650 });
});

test("sends and applies only the user's changes if others have changed the contact in the meantime", () => {
  const address = { street: 'Dlouhá 1' };
  const group = EditState.asGroup({ ...edit, contact: { ...edit.contact, address } });
  const appended = EditState.withEmails(group, Sequence.put(group.emails, 9, work('New@Example.com')));
  const contact: Contact = {
    ...jan,
    address, // another user has made the same change
    phoneNumbers: [mobile('112')],
    emails: [work('theirs@example.com'), ...jan.emails],
  };
  const { updates, ready } = save(appended, contact);
  expect(updates).toEqual([
    { __tpe: 'ContactTypeUpdate', current: jan.tpe, update: ready.contact.tpe },
    { __tpe: 'ContactEmailUpdate', update: [{ __tpe: 'Work' }, 'new@example.com'], idx: 1 },
  ]);
  expect(EditState.applyEdit(ready, contact)).toEqual({
    ...contact,
    tpe: { __tpe: 'Group', name: 'Jan Karel Novák', label: 'Sales' },
    emails: [work('theirs@example.com'), work('new@example.com'), work('Old@Example.com')],
  });
});

test('merges the parts of an address that two users add at the same time', () => {
  const typed = EditState.withAddressPart(edit, 'street', 'Dlouhá 1');
  const contact = { ...jan, address: { street: '', city: 'Brno' } };
  expect(save(typed, contact).updates).toEqual([
    { __tpe: 'ContactAddressUpdate', current: contact.address, update: { street: 'Dlouhá 1', city: 'Brno' } },
  ]);
});

test('keeps only the changed part if one user clears an address and another one edits it', () => {
  const address = { street: 'Dlouhá 1', city: 'Brno' };
  const before = EditState.fromContact({ ...jan, address }, false);
  const moved = EditState.withAddressPart(before, 'city', 'Praha');
  expect(EditState.applyEdit(moved, jan).address).toEqual({ street: '', city: 'Praha' });
  const emptied = EditState.withAddressPart(EditState.withAddressPart(before, 'city', ''), 'street', '');
  const added = { ...jan, address: { ...address, zip: '602 00' } };
  expect(EditState.applyEdit(emptied, added).address).toEqual({ street: '', zip: '602 00' });
  expect(EditState.applyEdit(emptied, { ...jan, address })).not.toHaveProperty('address');
});

test('trims what was typed, and removes an address without content', () => {
  const typed = EditState.withTexts(EditState.withAddressPart(edit, 'city', ' Brno '), {
    nameText: ' Jan Nový ',
    labelText: ' ',
  });
  const { contact } = EditState.normalizeEdit(typed, defaultRegionCode);
  expect(contact.tpe).toEqual({ __tpe: 'Person', firstName: 'Jan', lastName: 'Nový', dateOfBirth: 3650 });
  expect(contact.address).toEqual({ street: '', city: 'Brno' });
  const emptied = EditState.withAddressPart(typed, 'city', '');
  expect(EditState.normalizeEdit(emptied, defaultRegionCode).contact).not.toHaveProperty('address');
});

test("carries the user's changes over to a newer version of the contact", () => {
  const typed = withPhone(1, '777 123');
  const contact: Contact = {
    ...jan,
    tpe: { __tpe: 'Group', name: 'Novák & syn' },
    phoneNumbers: [jan.phoneNumbers[1]!, mobile('112')],
    address: { street: 'Dlouhá 1' },
  };
  const rebased = EditState.rebaseEdit(typed, contact);
  expect(rebased).toMatchObject({ nameText: 'Novák & syn', labelText: '', contact: { address: contact.address } });
  expect(rebased.phones.entries).toEqual([
    { key: 2, value: mobile('112') },
    { key: 1, value: mobile('777 123') },
  ]);
  expect(rebased.invalidPhones).toEqual(new Set([1]));
  const renamed = EditState.rebaseEdit(EditState.withTexts(edit, { nameText: 'Jan Nový' }), {
    ...jan,
    tpe: { ...jan.tpe, firstName: 'Jana' } as Contact['tpe'],
  });
  expect(renamed).toMatchObject({ nameText: 'Jan Nový', contact: { tpe: { firstName: 'Jan', lastName: 'Nový' } } });
  expect(EditState.hasUnsavedChanges(EditState.rebaseEdit(edit, contact))).toBe(false);
});

test.each<[string, text: string, address: Contact['address'], form: string | undefined]>([
  ['the edit was not stored', 'Short 1', undefined, 'Short 1'],
  ['the edit was stored', 'Short 1', { street: 'Short 1' }, undefined],
  ['a colleague has changed it, so nobody knows', 'Short 1', { street: 'Long 9' }, 'Short 1'],
  ['the user had typed something else in the meantime', 'Short 12', { street: 'Short 1' }, 'Short 12'],
])('after the app was closed while saving, shows only an unsaved edit: %s', (_, typed, address, form) => {
  const sent = EditState.withAddressPart(edit, 'street', 'Short 1');
  const editState = { ...EditState.withAddressPart(sent, 'street', typed), progress: { __tpe: 'InProgress', sent } };
  const stored = toUnsavedInput(ccId, contactData(jan, editState as EditState.EditState))!;
  const restored = UnsavedContactInput.read(UnsavedContactInput.write(stored)) as UnsavedContactInput;
  const opened = replaceContact(fromUnsavedInput(restored), { ...jan, ...(address && { address }) });
  expect(opened.editState?.contact.address?.street).toBe(form);
});

const blank = EditState.fromContact(ContactSyntax.blankContact(jan.id), true);

test('identifies a nameless contact by its e-mail if there is no phone number', () => {
  const byEmail = EditState.withEmails(blank, Sequence.put(blank.emails, 9, work('nobody@example.com ')));
  expect(save(byEmail)).toMatchObject({
    canSave: true,
    ready: { contact: { tpe: { __tpe: 'Anonymous', phone: false }, emails: [{ email: 'nobody@example.com' }] } },
  });
});

test('does not count the type of an otherwise empty new contact as a change', () => {
  const group = EditState.asGroup(blank);
  expect(EditState.hasUnsavedChanges(group)).toBe(false);
  expect(EditState.hasUnsavedChanges(EditState.withTexts(group, { nameText: 'Novák & syn' }))).toBe(true);
  expect(EditState.hasUnsavedChanges(EditState.withAddressPart(group, 'city', 'Brno'))).toBe(true);
  expect(EditState.hasUnsavedChanges(EditState.asGroup(edit))).toBe(true);
});

test.each([
  { title: 'a nameless contact without a phone number or an e-mail', state: blank, canSave: false },
  { title: 'a nameless contact with a phone number', state: EditState.asAnonymous(edit, true), canSave: true },
  { title: 'a person without a name', state: EditState.asPerson({ ...edit, nameText: ' ' }), canSave: false },
  { title: 'a group with a name', state: EditState.asGroup(edit), canSave: true },
  {
    title: 'a contact with an invalid e-mail',
    state: EditState.withEmails(edit, Sequence.put(edit.emails, 9, work('nobody'))),
    canSave: false,
  },
])('canSave returns $canSave for $title', ({ state, canSave }) => expect(EditState.canSave(state)).toBe(canSave));
