import { View } from 'react-native';
import { Effect } from '../../effect';
import type { Contact } from '../../messages/contact/Contact';
import { SourcedComponent } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import { nothingFound } from '../../ui/native/faces';
import { Loading } from '../../ui/native/Loading';
import { Container } from '../../ui/style/Container';
import { ContactList } from './ContactList';
import { ContactModal, type ContactModalEvent, selectionsOf } from './ContactModal';
import { type ContactListEvent, listRows, type ShownList } from './contactLists';
import type { ContactSelectionType, SelectedContact } from './SelectedContact';

export interface ContactSelectionScreen extends ShownList {
  /** What is asked for after the contact. */
  readonly selectionType?: ContactSelectionType;
}
export type ContactSelectionEvent = ContactListEvent | ({ readonly __tpe: 'Selected' } & SelectedContact);

/** Where a contact is chosen for something else. It stays open until whoever has opened it closes it. */
export const ContactSelectionScreen = SourcedComponent<ContactSelectionScreen, ContactSelectionEvent>()({
  displayName: 'ContactSelectionScreen',
  initialState: (): { readonly choiceContact?: Contact } => ({}),
  source: listRows,
  render: ({ props: { selectionType }, state: { choiceContact }, value, send, modifyState }) => {
    if (!value) return <Loading />;
    const select = (contact: Contact) => {
      const [selection, ...others] = selectionsOf(contact, selectionType);
      return others.length > 0
        ? modifyState(() => ({ choiceContact: contact }))
        : send({ __tpe: 'Selected', contact, ...(selection && { selection }) });
    };
    const choose = (event: ContactModalEvent) =>
      Effect.andThen(
        modifyState(() => ({})),
        event.__tpe === 'ModalHide' || !choiceContact
          ? Effect.void
          : send({ __tpe: 'Selected', contact: choiceContact, selection: event }),
      );
    const isSearch = value.query.fullText !== undefined;
    return (
      <View style={Container.screen}>
        {choiceContact && selectionType && (
          <ContactModal contact={choiceContact} type={selectionType} signal={choose} />
        )}
        <ContactList
          data={value}
          empty={
            isSearch
              ? nothingFound(() => send({ __tpe: 'Searched' }), Labels.contactList.noContactsFound)
              : { text: Labels.contactList.empty }
          }
          onPress={select}
          signal={send}
        />
      </View>
    );
  },
});
