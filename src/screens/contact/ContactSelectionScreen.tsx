import { View } from 'react-native';
import { change } from '../../core/change';
import { Effect } from '../../effect';
import type { Contact } from '../../messages/contact/Contact';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import type { Route } from '../../services/navigation/Route';
import * as EmailStateSyntax from '../../session/email/EmailStateSyntax';
import type { Session } from '../../session/Session';
import * as TaskStateSyntax from '../../session/task/TaskStateSyntax';
import type { Action } from '../../ui/framework/component';
import { connectScreen, SourcedComponent } from '../../ui/framework/kinds';
import type { ScreenDefinition } from '../../ui/framework/ScreenDefinition';
import { Labels } from '../../ui/labels/Labels';
import { Loading } from '../../ui/native/Loading';
import { makeNoResultsPlaceholder } from '../../ui/native/list/placeholders';
import { Container } from '../../ui/style/Container';
import { ContactList } from './ContactList';
import { makeContactListHeader } from './ContactListHeader';
import { ContactModal, type ContactModalEvent, getSelectionOptions } from './ContactModal';
import {
  type ContactListEvent,
  type ContactListKey,
  getContactRowsSource,
  onContactListEvent,
  prepareContactList,
} from './contactLists';
import type { ContactSelectionType, SelectedContact } from './SelectedContact';

interface ContactSelectionScreen extends ContactListKey {
  /** Set if the user must also choose one of the contact's e-mail addresses or phone numbers. */
  readonly selectionType?: ContactSelectionType;
}
type ContactSelectionEvent = ContactListEvent | ({ readonly __tpe: 'Selected' } & SelectedContact);

/** The contact picker. Stays open if an e-mail recipient is needed, but the chosen contact has no e-mail address. */
const ContactSelectionScreen = SourcedComponent<ContactSelectionScreen, ContactSelectionEvent>()({
  displayName: 'ContactSelectionScreen',
  initialState: (): { readonly choiceContact?: Contact } => ({}),
  source: getContactRowsSource,
  render: ({ props: { selectionType }, state: { choiceContact }, value, send, modifyState }) => {
    if (!value) return <Loading />;
    const select = (contact: Contact) => {
      const [selection, ...others] = getSelectionOptions(contact, selectionType);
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
              ? makeNoResultsPlaceholder(() => send({ __tpe: 'Searched' }), Labels.contactList.noContactsFound)
              : { text: Labels.contactList.empty }
          }
          onPress={select}
          signal={send}
        />
      </View>
    );
  },
});

type SelectorRoute = Route<'ContactSelector' | 'ContactEmailSelector'>;
const isSelector = ({ __tpe }: Route) => __tpe === 'ContactSelector' || __tpe === 'ContactEmailSelector';

/** Makes the chosen contact the customer of a task or a recipient of an e-mail, and closes the picker. */
const applySelection = (
  route: SelectorRoute,
  { runtime, state, notices }: Session,
  { contact, selection }: SelectedContact,
): Action => {
  const closePickerThen = (work: Action) =>
    Effect.flatMap(runtime.navigator.closeIfVisible(route), (isClosed) => (isClosed ? work : Effect.void));
  if (route.__tpe === 'ContactSelector') {
    return closePickerThen(
      state
        .part('tasks')
        .update((tasks) => TaskStateSyntax.changeForm(tasks, (form) => change(form, { formCustomer: contact }))),
    );
  }
  if (selection?.__tpe !== 'ContactEmailSelected') {
    return notices.showNotice(Labels.contactList.noEmail(ContactSyntax.displayName(contact)));
  }
  const { email } = selection.email;
  return closePickerThen(
    state
      .part('email')
      .update((emails) =>
        EmailStateSyntax.changeComposer(emails, (composer) =>
          EmailStateSyntax.addRecipient(composer, route.destination, [contact.id, email]),
        ),
      ),
  );
};

export const contactSelectionScreen: ScreenDefinition<SelectorRoute['__tpe']> = {
  prepare: (_, session) => prepareContactList(session, 'searchList'),
  screen: connectScreen(
    ContactSelectionScreen,
    ({ __tpe }, { addressBook }) => ({
      list: 'searchList' as const,
      addressBookId: addressBook.addressBookId,
      ...(__tpe === 'ContactEmailSelector' && { selectionType: 'Email' as const }),
    }),
    (route, session) => (event) =>
      event.__tpe === 'Selected'
        ? applySelection(route, session, event)
        : onContactListEvent(session, 'searchList', event),
  ),
  header: makeContactListHeader('searchList'),
  // All contact pickers share one search. Resets the search when the last open picker closes.
  cleanUp: (_, { runtime, state }) =>
    state.now().navigationState.some(isSelector) ? Effect.void : runtime.addressBook.resetSearchList,
};
