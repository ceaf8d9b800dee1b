import { View } from 'react-native';
import type { AddressBookId, ContactId } from '../../messages/shared/Ids';
import { contactKey } from '../../services/addressbook/ContactData';
import type { Route } from '../../services/navigation/Route';
import type { MainScreenState } from '../../session/MainScreenState';
import { SourcedComponent } from '../../ui/framework/kinds';
import { Container } from '../../ui/style/Container';
import { type ContactFormEvent, ContactFormV2 } from './ContactFormV2';

export interface ContactAddScreen {
  readonly addressBookId: AddressBookId;
  readonly newContactId: ContactId;
}

export const contactAddProps = (
  { contactId }: Route<'ContactAdd'>,
  { addressBook }: MainScreenState,
): ContactAddScreen => ({ addressBookId: addressBook.addressBookId, newContactId: contactId });

/** A contact that the server does not have yet. */
export const ContactAddScreen = SourcedComponent<ContactAddScreen, ContactFormEvent>()({
  displayName: 'ContactAddScreen',
  source: ({ addressBook }) => addressBook.source,
  render: ({ props: { addressBookId, newContactId }, value, send }) => {
    const editState = value?.contacts.get(contactKey(addressBookId, newContactId))?.editState;
    return editState ? <ContactFormV2 editState={editState} signal={send} /> : <View style={Container.screen} />;
  },
});
