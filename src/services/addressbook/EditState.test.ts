import { beforeAll, expect, test } from 'vitest';
import { Effect } from '../../effect';
import { phoneRules } from '../../messages/call/phoneNumbers';
import type { Contact } from '../../messages/contact/Contact';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import type { ContactId } from '../../messages/shared/Ids';
import { defaultRegionCode } from '../../messages/shared/RegionCode';
import * as EditState from './EditState';
import * as Sequence from './OrderedSequence';

beforeAll(() => Effect.runPromise(phoneRules.load));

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
  const ready = EditState.normalized(state, defaultRegionCode);
  return { canSave: EditState.canSave(ready), updates: EditState.diffUpdates(ready, contact), ready };
};

test('numbers and addresses that nobody touched stay as they are and do not stand in the way', () => {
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

test('what cannot be a number is neither saved nor dropped', () => {
  const wrong = withPhone(0, 'ext. 13');
  expect(wrong.invalidPhones).toEqual(new Set([0]));
  const { canSave, ready } = save(wrong);
  expect(canSave).toBe(false);
  expect(ready.contact.phoneNumbers[0]!.phone).toBe('ext. 13');
});

test('a person keeps the date of birth, and the parts of a name that was not edited', () => {
  const gendered = EditState.asPerson(edit, 'Male');
  expect(gendered.contact.tpe).toEqual({ ...jan.tpe, gender: 'Male' });
  const renamed = EditState.asPerson({ ...edit, nameText: 'Jan Nový', labelText: '' });
  expect(renamed.contact.tpe).toEqual({ __tpe: 'Person', firstName: 'Jan', lastName: 'Nový', dateOfBirth: 3650 });
});

test('others may change the contact during an edit: only what the edit changed is sent and applied', () => {
  const address = { street: 'Dlouhá 1' };
  const group = EditState.asGroup({ ...edit, contact: { ...edit.contact, address } });
  const appended = EditState.withEmails(group, Sequence.put(group.emails, 9, work('New@Example.com')));
  const contact: Contact = {
    ...jan,
    address, // the same change by somebody else
    phoneNumbers: [mobile('112')],
    emails: [work('theirs@example.com'), ...jan.emails],
  };
  const { updates, ready } = save(appended, contact);
  expect(updates).toEqual([
    { __tpe: 'ContactTypeUpdate', current: jan.tpe, update: ready.contact.tpe },
    { __tpe: 'ContactEmailUpdate', update: [{ __tpe: 'Work' }, 'new@example.com'], idx: 1 },
  ]);
  expect(EditState.applyTo(ready, contact)).toEqual({
    ...contact,
    tpe: { __tpe: 'Group', name: 'Jan Karel Novák', label: 'Sales' },
    emails: [work('theirs@example.com'), work('new@example.com'), work('Old@Example.com')],
  });
});

test('an address that two begin has what both have written', () => {
  const typed = EditState.withAddressPart(edit, 'street', 'Dlouhá 1');
  const contact = { ...jan, address: { street: '', city: 'Brno' } };
  expect(save(typed, contact).updates).toEqual([
    { __tpe: 'ContactAddressUpdate', current: contact.address, update: { street: 'Dlouhá 1', city: 'Brno' } },
  ]);
});

test('of an address that one empties and another changes, only what was changed is left', () => {
  const address = { street: 'Dlouhá 1', city: 'Brno' };
  const before = EditState.fromContact({ ...jan, address }, false);
  const moved = EditState.withAddressPart(before, 'city', 'Praha');
  expect(EditState.applyTo(moved, jan).address).toEqual({ street: '', city: 'Praha' });
  const emptied = EditState.withAddressPart(EditState.withAddressPart(before, 'city', ''), 'street', '');
  const added = { ...jan, address: { ...address, zip: '602 00' } };
  expect(EditState.applyTo(emptied, added).address).toEqual({ street: '', zip: '602 00' });
  expect(EditState.applyTo(emptied, { ...jan, address })).not.toHaveProperty('address');
});

test('what is typed is saved without the blanks around it, and an address that was emptied goes', () => {
  const typed = EditState.withTexts(EditState.withAddressPart(edit, 'city', ' Brno '), {
    nameText: ' Jan Nový ',
    labelText: ' ',
  });
  const { contact } = EditState.normalized(typed, defaultRegionCode);
  expect(contact.tpe).toEqual({ __tpe: 'Person', firstName: 'Jan', lastName: 'Nový', dateOfBirth: 3650 });
  expect(contact.address).toEqual({ street: '', city: 'Brno' });
  const emptied = EditState.withAddressPart(typed, 'city', '');
  expect(EditState.normalized(emptied, defaultRegionCode).contact).not.toHaveProperty('address');
});

test('an edit goes on from what others have made of the contact, and keeps what the user has typed', () => {
  const typed = withPhone(1, '777 123');
  const contact: Contact = {
    ...jan,
    tpe: { __tpe: 'Group', name: 'Novák & syn' },
    phoneNumbers: [jan.phoneNumbers[1]!, mobile('112')],
    address: { street: 'Dlouhá 1' },
  };
  const rebased = EditState.rebase(typed, contact);
  expect(rebased).toMatchObject({ nameText: 'Novák & syn', labelText: '', contact: { address: contact.address } });
  expect(rebased.phones.entries).toEqual([
    { key: 2, value: mobile('112') },
    { key: 1, value: mobile('777 123') },
  ]);
  expect(rebased.invalidPhones).toEqual(new Set([1]));
  const renamed = EditState.rebase(EditState.withTexts(edit, { nameText: 'Jan Nový' }), {
    ...jan,
    tpe: { ...jan.tpe, firstName: 'Jana' } as Contact['tpe'],
  });
  expect(renamed).toMatchObject({ nameText: 'Jan Nový', contact: { tpe: { firstName: 'Jan', lastName: 'Nový' } } });
  expect(EditState.isChanged(EditState.rebase(edit, contact))).toBe(false);
});

const blank = EditState.fromContact(ContactSyntax.blankContact(jan.id), true);

test('a contact without a name is known by what there is', () => {
  const byEmail = EditState.withEmails(blank, Sequence.put(blank.emails, 9, work('nobody@example.com ')));
  expect(save(byEmail)).toMatchObject({
    canSave: true,
    ready: { contact: { tpe: { __tpe: 'Anonymous', phone: false }, emails: [{ email: 'nobody@example.com' }] } },
  });
});

test('whoever has only chosen the kind of a new contact loses nothing', () => {
  const group = EditState.asGroup(blank);
  expect(EditState.isChanged(group)).toBe(false);
  expect(EditState.isChanged(EditState.withTexts(group, { nameText: 'Novák & syn' }))).toBe(true);
  expect(EditState.isChanged(EditState.withAddressPart(group, 'city', 'Brno'))).toBe(true);
  expect(EditState.isChanged(EditState.asGroup(edit))).toBe(true);
});

test.each([
  { title: 'a contact known by phone without a number', state: blank, canSave: false },
  { title: 'a contact known by phone with a number', state: EditState.asAnonymous(edit, true), canSave: true },
  { title: 'a person without a name', state: EditState.asPerson({ ...edit, nameText: ' ' }), canSave: false },
  { title: 'a group with a name', state: EditState.asGroup(edit), canSave: true },
  {
    title: 'a contact with a bad address',
    state: EditState.withEmails(edit, Sequence.put(edit.emails, 9, work('nobody'))),
    canSave: false,
  },
])('$title can be saved: $canSave', ({ state, canSave }) => expect(EditState.canSave(state)).toBe(canSave));
