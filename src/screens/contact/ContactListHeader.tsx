import { map } from '../../core/SourceRef';
import { Effect } from '../../effect';
import type { Session } from '../../session/Session';
import { CounterDrawerButton } from '../../ui/components/navBar/CounterDrawerButton';
import { MainScreenNavBar, NavBarTitle } from '../../ui/components/navBar/MainScreenNavBar';
import { NavBarSearchV2 } from '../../ui/components/search/NavBarSearchV2';
import { SourcedComponent } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import {
  type ContactListEvent,
  type ContactListKey,
  type ContactListName,
  getContactListSource,
  onContactListEvent,
} from './contactLists';

/** The navigation bar above a contact list, with a search field. In dial mode, `NumberInput` replaces the field. */
const ContactListHeader = SourcedComponent<ContactListKey, ContactListEvent>()({
  displayName: 'ContactListHeader',
  source: (runtime, props) =>
    map(getContactListSource(runtime, props), ({ query: { fullText, isCallable } }) => ({
      fullText,
      inDialMode: isCallable === true && props.list === 'contactList',
    })),
  render: ({ props: { list }, value, send }) => {
    const isAddressBook = list === 'contactList';
    const title = isAddressBook ? Labels.navigation.addressBook : Labels.navigation.selectContact;
    return (
      <MainScreenNavBar leading={isAddressBook ? 'menu' : 'back'}>
        {value?.inDialMode ? (
          <NavBarTitle>{title}</NavBarTitle>
        ) : (
          <NavBarSearchV2
            title={title}
            searchText={value?.fullText}
            signal={(event) =>
              event.__tpe === 'NavBarV2Changed' ? send({ ...event, __tpe: 'Searched' }) : Effect.void
            }
          />
        )}
        <CounterDrawerButton />
      </MainScreenNavBar>
    );
  },
});

/** Makes the `header` function for the definition of a screen with a contact list. */
export const makeContactListHeader = (list: ContactListName) => (_: unknown, session: Session) => (
  <ContactListHeader
    list={list}
    addressBookId={session.state.now().addressBook.addressBookId}
    signal={(event) => onContactListEvent(session, list, event)}
  />
);
