import { Effect } from '../../effect';
import type { Contact } from '../../messages/contact/Contact';
import type { E164 } from '../../messages/shared/Ids';
import type { Route } from '../../services/navigation/Route';
import type { Session } from '../../session/Session';
import { orTell } from '../../ui/components/orTell';
import type { Action } from '../../ui/framework/component';
import { Labels } from '../../ui/labels/Labels';
import { type AddressBookEvent, addressBookProps } from './AddressBookScreen';
import { contactForTypedNumber, typedNumber } from './ContactListDataMobile';
import { callContact } from './callContact';
import { dataOf, listOf, onContactListEvent } from './contactLists';

const dial = (session: Session, contact: Contact, number?: string) =>
  Effect.gen(function* () {
    const { callService, navigator } = session.runtime;
    // What is known of the contact is there before the call is; the phone's own dialler covers the app.
    if (!(yield* callService.usesDialler)) {
      yield* navigator.pushAtOnce({ __tpe: 'ContactSingle', contactId: contact.id });
    }
    yield* callContact(session, contact, number);
  });

const dialTyped = (route: Route<'AddressBook'>, session: Session) =>
  Effect.gen(function* () {
    const { calls, runtime } = session;
    const data = yield* Effect.flatMap(listOf(session, 'contactList'), dataOf);
    const { regionCode } = addressBookProps(route, session.state.now());
    const number = typedNumber(data, regionCode);
    if (number === undefined) return;
    const contact = contactForTypedNumber(data, regionCode);
    yield* contact
      ? dial(session, contact, number)
      : orTell(
          session,
          calls.orBegun(runtime.callService.callNumber(number)),
          Labels.notDone.call,
          'Failed to dial a number',
        );
  });

const addContact = ({ runtime, state }: Session, number: E164 | undefined) =>
  Effect.gen(function* () {
    const { addressBook, navigator } = runtime;
    const contactId = yield* addressBook.newContact(state.now().addressBook.addressBookId, number);
    yield* navigator.push({ __tpe: 'ContactAdd', contactId });
  });

export const onAddressBookEvent =
  (route: Route<'AddressBook'>, session: Session) =>
  (event: AddressBookEvent): Action => {
    const list = listOf(session, 'contactList');
    switch (event.__tpe) {
      case 'ContactDialled':
        return dial(session, event.contact, event.number);
      case 'NumberDialled':
        return dialTyped(route, session);
      case 'DialModeChanged':
        return Effect.flatMap(list, (ops) => Effect.andThen(ops.setCallableOnly(event.on), ops.loadMore));
      case 'FilterCleared':
        return Effect.flatMap(list, (ops) => Effect.andThen(ops.clearFilter, ops.loadMore));
      case 'AddPressed':
        return addContact(session, event.number);
      default:
        return onContactListEvent(session, 'contactList', event);
    }
  };
