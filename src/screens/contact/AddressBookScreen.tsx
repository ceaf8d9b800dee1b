import { View } from 'react-native';
import { Effect } from '../../effect';
import type { Contact } from '../../messages/contact/Contact';
import type { ContactQuery } from '../../messages/contact/ContactQuery';
import type { E164 } from '../../messages/shared/Ids';
import { defaultRegionCode, type RegionCode } from '../../messages/shared/RegionCode';
import type { MainScreenState } from '../../session/MainScreenState';
import type { Session } from '../../session/Session';
import { ActionBarButtonType } from '../../ui/components/ActionBar';
import { ActionButtons, makeFilterButton } from '../../ui/components/ActionButtons';
import { runOrNotify } from '../../ui/components/runOrNotify';
import { ActiveFilters } from '../../ui/components/search/ActiveFilters';
import { connectScreen, SourcedComponent } from '../../ui/framework/kinds';
import type { ScreenDefinition } from '../../ui/framework/ScreenDefinition';
import { Labels } from '../../ui/labels/Labels';
import type { ListPlaceholder } from '../../ui/native/list/ListPlaceholder';
import { Container } from '../../ui/style/Container';
import { Icons } from '../../ui/style/Icons';
import { ContactList } from './ContactList';
import { contactForTypedNumber, potentialNumber, typedNumber } from './ContactListDataMobile';
import { makeContactListHeader } from './ContactListHeader';
import { ContactModal, type ContactModalEvent } from './ContactModal';
import { callContact } from './callContact';
import {
  type ContactListEvent,
  type ContactListKey,
  getContactList,
  getContactListData,
  getContactRowsSource,
  onContactListEvent,
  prepareContactList,
} from './contactLists';
import { NumberInput } from './NumberInput';

interface AddressBookScreen extends ContactListKey {
  /** The country that is assumed for numbers typed without a country code. */
  readonly regionCode: RegionCode;
}
type AddressBookEvent =
  | ContactListEvent
  | { readonly __tpe: 'ContactDialled'; readonly contact: Contact; readonly number?: string }
  /** The user wants to call the number that they typed in dial mode. */
  | { readonly __tpe: 'NumberDialled' }
  | { readonly __tpe: 'DialModeChanged'; readonly on: boolean }
  | { readonly __tpe: 'FilterCleared' }
  | { readonly __tpe: 'AddPressed'; readonly number?: E164 };

/**
 * Describes the active filter, such as "Persons". `contactType` counts as a filter only if it contains a single kind.
 * By default, it contains persons and groups. A new search empties it, to find all kinds of contacts.
 */
const describeFilter = ({ contactType, hasQuelvan, includeDeactivated }: ContactQuery) => {
  const texts = Labels.contactList;
  return [
    contactType.size === 1 && (contactType.has('People') ? texts.persons : texts.groups),
    hasQuelvan && texts.usesApp,
    includeDeactivated && texts.includeDeactivated,
  ]
    .filter(Boolean)
    .join(', ');
};

/** The company's contacts. Dial mode lists only contacts that can be called, and pressing a contact starts a call. */
const AddressBookScreen = SourcedComponent<AddressBookScreen, AddressBookEvent>()({
  displayName: 'AddressBookScreen',
  initialState: (): { readonly numberChoice?: Contact } => ({}),
  source: getContactRowsSource,
  render: ({ props: { regionCode }, state: { numberChoice }, value, navigator, send, modifyState }) => {
    if (!value) return <View style={Container.screen} />;
    const { query } = value;
    const { contactType, fullText, includeDeactivated } = query;
    const isDialling = query.isCallable === true;
    const texts = Labels.contactList;

    const pressContact = (contact: Contact) => {
      if (!isDialling) return navigator.push({ __tpe: 'ContactSingle', contactId: contact.id });
      const [first, ...others] = contact.phoneNumbers;
      return others.length > 0
        ? modifyState(() => ({ numberChoice: contact }))
        : send({ __tpe: 'ContactDialled', contact, ...(first && { number: first.phone }) });
    };
    const onNumberChoice = (contact: Contact) => (event: ContactModalEvent) =>
      Effect.andThen(
        modifyState(() => ({})),
        event.__tpe === 'ContactNumberSelected'
          ? send({ __tpe: 'ContactDialled', contact, number: event.number.phone })
          : Effect.void,
      );

    const filterDescription = describeFilter(query);
    const clearFilter = () => send({ __tpe: 'FilterCleared' });
    const number = potentialNumber(value);
    const addButton = {
      icon: Icons.add,
      label: Labels.navigation.addNewContact,
      type: ActionBarButtonType.pressOrDisabled(!isDialling || number !== undefined),
      onPress: () => send({ __tpe: 'AddPressed', ...(number && { number }) }),
    };
    const openFilter = () =>
      navigator.push({
        __tpe: 'AddressBookFilter',
        contactType: [...contactType],
        hasQuelvan: query.hasQuelvan === true,
        includeDeactivated,
      });
    const buttons = [
      { ...makeFilterButton(filterDescription, openFilter), type: ActionBarButtonType.pressOrDisabled(!isDialling) },
      {
        icon: Icons.dialMode,
        label: Labels.iconButtons.dialNumber,
        type: ActionBarButtonType.toggle(isDialling),
        onPress: () => send({ __tpe: 'DialModeChanged', on: !isDialling }),
      },
      addButton,
    ];

    const getEmptyListAction = (): ListPlaceholder['action'] => {
      if (isDialling) return undefined;
      if (fullText !== undefined && number === undefined)
        return { title: Labels.list.clearSearch, onPress: () => send({ __tpe: 'Searched' }) };
      if (fullText === undefined && filterDescription) return { title: Labels.list.clearFilter, onPress: clearFilter };
      return { title: addButton.label, onPress: addButton.onPress };
    };
    const isNarrowed = fullText !== undefined || filterDescription !== '';
    const emptyText = isDialling ? texts.nobodyToCall : texts.empty;
    return (
      <View style={Container.screen}>
        {numberChoice && <ContactModal contact={numberChoice} type="Number" signal={onNumberChoice(numberChoice)} />}
        {isDialling && <NumberInput data={value} regionCode={regionCode} signal={send} />}
        <ActiveFilters
          filters={[{ text: filterDescription, clearLabel: Labels.list.clearFilter, clear: clearFilter }]}
        />
        <ContactList
          data={value}
          empty={{ text: isNarrowed ? texts.noContactsFound : emptyText, action: getEmptyListAction() }}
          callsOnPress={isDialling}
          onPress={pressContact}
          signal={send}
        />
        <ActionButtons buttons={buttons} />
      </View>
    );
  },
});

const getRegionCode = ({ configuration }: MainScreenState) => configuration.region ?? defaultRegionCode;

const openAndCallContact = (session: Session, contact: Contact, number?: string) =>
  Effect.gen(function* () {
    const { callService, navigator } = session.runtime;
    // Opens the contact's details before the call starts, unless the phone's own dialler would cover them.
    if (!(yield* callService.usesDialler)) {
      yield* navigator.pushImmediately({ __tpe: 'ContactSingle', contactId: contact.id });
    }
    yield* callContact(session, contact, number);
  });

const callTypedNumber = (session: Session) =>
  Effect.gen(function* () {
    const { calls, runtime } = session;
    const data = yield* Effect.flatMap(getContactList(session, 'contactList'), getContactListData);
    const regionCode = getRegionCode(session.state.now());
    const number = typedNumber(data, regionCode);
    if (number === undefined) return;
    const contact = contactForTypedNumber(data, regionCode);
    yield* contact
      ? openAndCallContact(session, contact, number)
      : runOrNotify(
          session,
          calls.dialReliably(number, runtime.callService.callNumber(number)),
          Labels.notDone.call,
          'Failed to dial a number',
        );
  });

const openNewContactForm = ({ runtime, state }: Session, number: E164 | undefined) =>
  Effect.gen(function* () {
    const { addressBook, navigator } = runtime;
    const contactId = yield* addressBook.newContact(state.now().addressBook.addressBookId, number);
    yield* navigator.push({ __tpe: 'ContactAdd', contactId });
  });

export const addressBookScreen: ScreenDefinition<'AddressBook'> = {
  prepare: (_, session) => prepareContactList(session, 'contactList'),
  screen: connectScreen(
    AddressBookScreen,
    (_, state) => ({
      list: 'contactList' as const,
      addressBookId: state.addressBook.addressBookId,
      regionCode: getRegionCode(state),
    }),
    (_, session) => (event) => {
      const list = getContactList(session, 'contactList');
      switch (event.__tpe) {
        case 'ContactDialled':
          return openAndCallContact(session, event.contact, event.number);
        case 'NumberDialled':
          return callTypedNumber(session);
        case 'DialModeChanged':
          return Effect.flatMap(list, (ops) => Effect.andThen(ops.setCallableOnly(event.on), ops.loadMore));
        case 'FilterCleared':
          return Effect.flatMap(list, (ops) => Effect.andThen(ops.clearFilter, ops.loadMore));
        case 'AddPressed':
          return openNewContactForm(session, event.number);
        default:
          return onContactListEvent(session, 'contactList', event);
      }
    },
  ),
  header: makeContactListHeader('contactList'),
  openMode: 'Once',
};
