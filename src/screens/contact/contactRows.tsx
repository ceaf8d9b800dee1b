import { Effect } from '../../effect';
import { leaveContact } from '../../session/leaveContact';
import { MainScreenNavBar, NavBarTitle } from '../../ui/components/MainScreenNavBar';
import { TitleNavBar } from '../../ui/components/TitleNavBar';
import { screen } from '../../ui/framework/kinds';
import type { ScreenRows } from '../../ui/framework/ScreenRow';
import { Labels } from '../../ui/labels/Labels';
import { Dimensions } from '../../ui/style/Dimensions';
import { AddressBookFilterScreen, addressBookFilterProps, onFilterConfirmed } from './AddressBookFilterScreen';
import { AddressBookScreen, addressBookProps } from './AddressBookScreen';
import { onAddressBookEvent } from './addressBookActions';
import { ContactAddScreen, contactAddProps } from './ContactAddScreen';
import { ContactDetailScreen, contactDetailProps } from './ContactDetailScreen';
import { ContactHeader } from './ContactHeader';
import { contactListHeader } from './ContactListHeader';
import { onContactDetailEvent, onContactHeaderEvent, prepareContactDetail } from './contactDetailActions';
import { openList } from './contactLists';
import { chooseCustomer, chooseRecipient, contactPicker } from './contactSelection';
import { onContactFormEvent } from './editContact';
import { LabelTypeSelector, labelTypeProps, onLabelTypeChosen } from './LabelTypeSelector';

export const contactRows = {
  AddressBook: {
    prepare: (_, session) => openList(session, 'contactList'),
    screen: screen(AddressBookScreen, addressBookProps, onAddressBookEvent),
    header: contactListHeader('contactList'),
    opens: 'Once',
  },
  AddressBookFilter: {
    screen: screen(AddressBookFilterScreen, addressBookFilterProps, onFilterConfirmed),
    header: () => (
      <MainScreenNavBar leading="back">
        <NavBarTitle>{Labels.navigation.filtering}</NavBarTitle>
      </MainScreenNavBar>
    ),
  },
  ContactAdd: {
    screen: screen(ContactAddScreen, contactAddProps, ({ contactId }, session) =>
      onContactFormEvent(session, contactId),
    ),
    header: () => <TitleNavBar title={Labels.navigation.addNewContact} />,
    release: ({ contactId }, { runtime: { addressBook }, state }) => {
      const { addressBookId } = state.now().addressBook;
      return addressBook.isSaving(addressBookId, contactId)
        ? Effect.void
        : addressBook.discardNewContact(addressBookId, contactId);
    },
  },
  LabelTypeSelector: {
    screen: screen(LabelTypeSelector, labelTypeProps, onLabelTypeChosen),
    header: () => <TitleNavBar />,
  },
  ContactSingle: {
    prepare: prepareContactDetail,
    screen: screen(ContactDetailScreen, contactDetailProps, onContactDetailEvent),
    header: (route, session) => (
      <ContactHeader
        contactId={route.contactId}
        addressBookId={session.state.now().addressBook.addressBookId}
        signal={onContactHeaderEvent(route, session)}
      />
    ),
    noticeTop: Dimensions.space48, // below the tabs,
    release: ({ contactId }, session) => leaveContact(session, contactId),
  },
  ContactSelector: contactPicker(undefined, chooseCustomer),
  ContactEmailSelector: contactPicker('Email', chooseRecipient),
} satisfies ScreenRows;
