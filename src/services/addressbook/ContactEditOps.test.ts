import * as TestClock from 'effect/testing/TestClock';
import { expect, test } from 'vitest';
import { makeSourceRef } from '../../core/SourceRef';
import { Effect, Fiber } from '../../effect';
import type { Contact } from '../../messages/contact/Contact';
import type { ContactPhoneType } from '../../messages/contact/ContactPhoneNumber';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import type { AddressBookId, ContactId } from '../../messages/shared/Ids';
import { makeLoggedUser } from '../LoggedUser';
import { type ContactData, contactData, replaceContact } from './ContactData';
import { makeContactEditOps } from './ContactEditOps';
import * as EditState from './EditState';

const contactId = 'jan' as ContactId;

const begin = (edited: Contact, server: Partial<Parameters<typeof makeContactEditOps>[0]> = {}) => {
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
    ...server,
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

test('saves a later edit in full, although an earlier one was stored without the app noticing', async () => {
  const mobile = { __tpe: 'Mobile' } as const;
  const number = (phone: string) => ({ tpe: mobile, phone });
  const address = { street: 'Krátká 1', city: 'Brno' };
  const before = { ...ContactSyntax.blankContact(contactId), phoneNumbers: [number('+420777123456')], address };
  const stored = { phoneNumbers: [number('+420777123457')], address: { street: 'Dlouhá 1', city: 'Brno' } };
  const unanswered = { reason: 'Unanswered', message: 'The response was lost' } as const;
  const requests: unknown[] = [];
  let isOffline = true;
  const { ops, change, edit } = begin(before, {
    routing: {
      createContact: () => Effect.never,
      queryContacts: () => Effect.never,
      updateContact: (_, { updates }) =>
        Effect.suspend(() => {
          requests.push(updates);
          return isOffline ? Effect.fail(unanswered) : Effect.succeed(undefined);
        }),
    },
    reloadContact: Effect.suspend(() => (isOffline ? Effect.fail(unanswered) : Effect.sync(() => change(stored)))),
  });
  const save = (street: string, city: string, phone: string) =>
    Effect.gen(function* () {
      yield* ops.modifyEditState((now) => EditState.withAddressPart(now, 'street', street));
      yield* ops.modifyEditState((now) => EditState.withAddressPart(now, 'city', city));
      yield* ops.phones.put(0, { phone });
      const saving = yield* Effect.forkChild(Effect.exit(ops.saveEdit));
      yield* TestClock.adjust('2 minutes');
      return yield* Fiber.join(saving);
    });
  await Effect.runPromise(
    Effect.gen(function* () {
      yield* save('Dlouhá 1', 'Brno', '777 123 457');
      expect(edit()?.progress).toMatchObject({ failure: unanswered });
      yield* ops.modifyEditState((now) => EditState.withAddressPart(now, 'street', address.street));
      yield* ops.phones.put(0, { phone: '+420777123456' });
      expect(EditState.hasUnsavedChanges(edit()!)).toBe(true); // the server may have stored the first edit
      isOffline = false;
      yield* save('Krátká 1', 'Praha', '777 123 458');
    }).pipe(Effect.provide(TestClock.layer())),
  );
  expect(requests[1]).toEqual([
    {
      __tpe: 'ContactPhoneNumberUpdate',
      current: [mobile, '+420777123457'],
      update: [mobile, '+420777123458'],
      idx: 0,
    },
    { __tpe: 'ContactAddressUpdate', current: stored.address, update: { street: 'Krátká 1', city: 'Praha' } },
  ]);
  expect(edit()).toBeUndefined();
});
