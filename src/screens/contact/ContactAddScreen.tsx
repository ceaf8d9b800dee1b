import { View } from 'react-native';
import { Effect } from '../../effect';
import type { AddressBookId, ContactId } from '../../messages/shared/Ids';
import { contactKey } from '../../services/addressbook/ContactData';
import { TitleNavBar } from '../../ui/components/navBar/TitleNavBar';
import { connectScreen, SourcedComponent } from '../../ui/framework/kinds';
import type { ScreenDefinition } from '../../ui/framework/ScreenDefinition';
import { Labels } from '../../ui/labels/Labels';
import { Container } from '../../ui/style/Container';
import { type ContactFormEvent, ContactFormGuard, ContactFormV2 } from './ContactFormV2';
import { onContactFormEvent } from './editContact';

interface ContactAddScreen {
  readonly addressBookId: AddressBookId;
  readonly newContactId: ContactId;
}

/** The form for creating a contact. The server stores the contact only when the user submits the form. */
const ContactAddScreen = SourcedComponent<ContactAddScreen, ContactFormEvent>()({
  displayName: 'ContactAddScreen',
  source: ({ addressBook }) => addressBook.source,
  render: ({ props: { addressBookId, newContactId }, value, send }) => {
    const editState = value?.contacts.get(contactKey(addressBookId, newContactId))?.editState;
    return (
      <View style={Container.screen}>
        <ContactFormGuard editState={editState} signal={send} />
        {editState && <ContactFormV2 editState={editState} signal={send} />}
      </View>
    );
  },
});

export const contactAddScreen: ScreenDefinition<'ContactAdd'> = {
  screen: connectScreen(
    ContactAddScreen,
    ({ contactId }, { addressBook }) => ({ addressBookId: addressBook.addressBookId, newContactId: contactId }),
    ({ contactId }, session) => onContactFormEvent(session, contactId),
  ),
  header: () => <TitleNavBar title={Labels.navigation.addNewContact} />,
  openMode: 'Anew',
  cleanUp: ({ contactId }, { runtime: { addressBook }, state }) => {
    const { addressBookId } = state.now().addressBook;
    return addressBook.isSaving(addressBookId, contactId)
      ? Effect.void
      : addressBook.discardNewContact(addressBookId, contactId);
  },
};
