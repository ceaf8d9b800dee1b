import { expect, test } from 'vitest';
import { makeSourceRef } from '../../core/SourceRef';
import { Effect } from '../../effect';
import { blankContact } from '../../messages/contact/ContactSyntax';
import type { AddressBookId, ContactId } from '../../messages/shared/Ids';
import { makeLoggedUser } from '../LoggedUser';
import { type ContactData, contactData } from './ContactData';
import { makeContactEditOps } from './ContactEditOps';

const contactId = 'jan' as ContactId;

test('a number typed before the rules for numbers are there stands at once, and is checked when they are', async () => {
  const contact = makeSourceRef<ContactData | undefined>(contactData(blankContact(contactId)));
  const edit = () => Effect.runSync(contact.get)?.editState;
  const ops = makeContactEditOps({
    ...{ contact, idNow: () => contactId, abId: 'book' as AddressBookId, loggedUser: makeLoggedUser() },
    routing: {
      createContact: () => Effect.never,
      queryContacts: () => Effect.never,
      updateContact: () => Effect.never,
    },
    reread: Effect.void,
  });
  Effect.runSync(ops.beginEdit);
  const typed = Effect.runPromise(ops.phones.put(0, { tpe: { __tpe: 'Mobile' }, phone: '77712' }));
  expect(edit()).toMatchObject({ contact: { phoneNumbers: [{ phone: '77712' }] }, invalidPhones: new Set() });
  await typed;
  expect(edit()?.invalidPhones).toEqual(new Set([0]));
});
