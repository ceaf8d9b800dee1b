import { expect, test } from 'vitest';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import type { ContactId } from '../../messages/shared/Ids';
import * as EditState from '../../services/addressbook/EditState';
import * as Sequence from '../../services/addressbook/OrderedSequence';
import { contactFormGroups, describeSaveProblem } from './contactFormRows';

const blank = EditState.fromContact(ContactSyntax.blankContact('new' as ContactId), true);
const person = EditState.asPerson(blank);
const rows = (edit: EditState.EditState) => contactFormGroups(edit).flatMap((group) => group.rows);
const ids = (edit: EditState.EditState) => rows(edit).map(({ id }) => id);
const address = ['street', 'city', 'zip', 'region', 'country'];

test('lists the name, phones, e-mails and address, with an empty row for another phone and another e-mail', () => {
  expect(ids(blank)).toEqual(['Telephone-0', 'Email-0', ...address]);
  const filled = {
    ...person,
    phones: Sequence.fromList([EditState.newPhone, EditState.newPhone]),
    emails: Sequence.fromList([EditState.newEmail]),
  };
  expect(ids(filled)).toEqual([
    ...['Name', 'Label', 'Telephone-0', 'Telephone-1', 'Telephone-2', 'Email-0', 'Email-1'],
    ...address,
  ]);
});

const failed: EditState.EditState['progress'] = { __tpe: 'Failed', failure: { reason: 'Forbidden', message: '' } };
const named = EditState.withTexts(person, { nameText: 'Jan' });
test.each([
  ['Choose Person or Group, or add a phone number or e-mail address', blank],
  ['The name is missing', person],
  ['The name is missing', { ...person, progress: failed }],
  ['The phone number is missing', { ...named, invalidPhones: new Set([0]) }],
  [
    'This is not a phone number',
    { ...named, phones: Sequence.fromList([{ ...EditState.newPhone, phone: '77' }]), invalidPhones: new Set([0]) },
  ],
  ['The contact was not saved. You do not have permission.', { ...named, progress: failed }],
  [undefined, named],
])('explains why the contact cannot be saved, or why saving failed: %s', (text, edit) => {
  expect(describeSaveProblem(edit, rows(edit))).toBe(text);
});
