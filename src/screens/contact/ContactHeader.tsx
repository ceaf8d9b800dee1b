import { useContext } from 'react';
import { map } from '../../core/SourceRef';
import type { Contact } from '../../messages/contact/Contact';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import type { AddressBookId, ContactId } from '../../messages/shared/Ids';
import { type ContactData, findOpenContact } from '../../services/addressbook/ContactData';
import * as CallingStateSyntax from '../../session/call/CallingStateSyntax';
import {
  MainScreenNavBar,
  NavBarStyle,
  NavBarTitle,
  useBarTextStyle,
} from '../../ui/components/navBar/MainScreenNavBar';
import { NavBarSearchV2 } from '../../ui/components/search/NavBarSearchV2';
import { TouchableIcon } from '../../ui/components/TouchableIcon';
import { SourcedComponent } from '../../ui/framework/kinds';
import { CurrentSession, useSessionState } from '../../ui/framework/useSessionState';
import { Labels } from '../../ui/labels/Labels';
import { Icons } from '../../ui/style/Icons';
import { callContact } from './callContact';

interface ContactHeader {
  readonly contactId: ContactId;
  readonly addressBookId: AddressBookId;
}
type ContactHeaderEvent =
  | { readonly __tpe: 'Searched'; readonly text?: string }
  /** The user pressed the keyboard's search key. Typing already searches, so the key only loads the next page. */
  | { readonly __tpe: 'SearchSubmitted' };

/** Calls the contact. Hidden if the contact cannot be called, or if there is already a call with the contact. */
const CallContactButton = ({ contact }: { readonly contact: Contact }) => {
  const session = useContext(CurrentSession);
  const isInCall = useSessionState(
    ({ calling }) =>
      CallingStateSyntax.findCallWith(calling, { __tpe: 'ContactEndPoint', contactId: contact.id }) !== undefined,
  );
  return (
    <TouchableIcon
      aria-label={`${Labels.navigation.call}: ${ContactSyntax.displayName(contact)}`}
      glyph={Icons.call}
      iconStyle={useBarTextStyle()}
      boxStyle={NavBarStyle.iconBox}
      enabled={ContactSyntax.isCallable(contact) && !isInCall}
      ignoreWhileBusy
      signal={() => callContact(session, contact)}
    />
  );
};

/** The title and search text of the selected tab. Undefined if the tab cannot be searched. */
const getTabSearch = ({ selectedTab, notesData, taskHistoryData }: ContactData) => {
  switch (selectedTab) {
    case 'Note':
      return { title: Labels.navigation.notes, searchText: notesData.query.search?.text };
    case 'TaskHistory':
      return { title: Labels.navigation.tasks, searchText: taskHistoryData.query.fullText };
    default:
      return undefined;
  }
};

/** The navigation bar above a contact, with the contact's name or the search of the selected tab. */
export const ContactHeader = SourcedComponent<ContactHeader, ContactHeaderEvent>()({
  displayName: 'ContactHeader',
  source: ({ addressBook }, { addressBookId, contactId }) =>
    map(addressBook.source, (list) => {
      const data = findOpenContact(list, addressBookId, contactId);
      return data && { contact: data.contact, search: getTabSearch(data) };
    }),
  render: ({ value, send }) => (
    <MainScreenNavBar leading="back">
      {value?.search ? (
        <NavBarSearchV2
          key={value.search.title}
          {...value.search}
          signal={(event) =>
            event.__tpe === 'NavBarV2Changed'
              ? send({ ...event, __tpe: 'Searched' })
              : send({ __tpe: 'SearchSubmitted' })
          }
        />
      ) : (
        <NavBarTitle>{value ? ContactSyntax.displayName(value.contact) : Labels.navigation.contactDetail}</NavBarTitle>
      )}
      {value && <CallContactButton contact={value.contact} />}
    </MainScreenNavBar>
  ),
});
