import { expect, test } from 'vitest';
import { makeSourceRef } from '../../core/SourceRef';
import { Effect } from '../../effect';
import type { Contact } from '../../messages/contact/Contact';
import type { ContactPhoneType } from '../../messages/contact/ContactPhoneNumber';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import type { AddressBookId, ContactId } from '../../messages/shared/Ids';
import { makeLoggedUser } from '../LoggedUser';
import { type ContactData, contactData, replaceContact } from './ContactData';
import { makeContactEditOps } from './ContactEditOps';

const contactId = 'jan' as ContactId;

const begin = (edited: Contact) => {
  const contact = makeSourceRef<ContactData | undefined>(contactData(edited));
  const ops = makeContactEditOps({
    ...{ contact, getCurrentId: () => contactId, abId: 'book' as AddressBookId, loggedUser: makeLoggedUser() },
    routing: {
      createContact: () => Effect.never,
      queryContacts: () => Effect.never,
      updateContact: () => Effect.never,
    },
    reloadContact: Effect.void,
    showSaved: () => Effect.void,
  });
  Effect.runSync(ops.beginEdit);
  /** Changes the contact as if another user had done so. */
  const change = (by: Partial<Contact>) =>
    Effect.runSync(contact.update((data) => data && replaceContact(data, { ...data.contact, ...by })));
  return { ops, change, edit: () => contact.now()?.editState };
};

test("restores a person's details when the contact is made nameless and then a person again", () => {
  const eva = { __tpe: 'Person', firstName: 'Eva', lastName: 'Malá', gender: 'Female', label: 'VIP' } as const;
  const { ops, edit } = begin({ ...ContactSyntax.blankContact(contactId), tpe: eva });
  Effect.runSync(ops.togglePerson);
  expect(edit()?.contact.tpe.__tpe).toBe('Anonymous');
  Effect.runSync(ops.togglePerson);
  expect(edit()?.contact.tpe).toEqual(eva);
});

test('shows a typed phone number at once, and validates it when the rules for numbers are loaded', async () => {
  const { ops, edit } = begin(ContactSyntax.blankContact(contactId));
  const typed = Effect.runPromise(ops.phones.put(0, { tpe: { __tpe: 'Mobile' }, phone: '77712' }));
  expect(edit()).toMatchObject({ contact: { phoneNumbers: [{ phone: '77712' }] }, invalidPhones: new Set() });
  await typed;
  expect(edit()?.invalidPhones).toEqual(new Set([0]));
});

test('sets the type of the chosen phone number even if others have changed the list in the meantime', () => {
  const [mobile, fax] = [{ __tpe: 'Mobile' }, { __tpe: 'Fax' }] as const;
  const number = (phone: string, tpe: ContactPhoneType = mobile) => ({ tpe, phone });
  const { ops, change, edit } = begin({
    ...ContactSyntax.blankContact(contactId),
    phoneNumbers: [number('1'), number('2')],
  });
  change({ phoneNumbers: [number('1')] });
  Effect.runSync(ops.phones.setType(fax, 1));
  expect(edit()?.contact.phoneNumbers).toEqual([number('1')]);
  Effect.runSync(ops.phones.setType(fax, 0));
  change({ phoneNumbers: [number('1'), number('3')] });
  Effect.runSync(ops.phones.setType(fax)); // adds a number, as there is no key
  expect(edit()?.contact.phoneNumbers).toEqual([number('1', fax), number('3'), number('', fax)]);
});
