import { View } from 'react-native';
import { Effect } from '../../effect';
import type { Contact } from '../../messages/contact/Contact';
import type { ContactQuery } from '../../messages/contact/ContactQuery';
import type { E164 } from '../../messages/shared/Ids';
import { defaultRegionCode, type RegionCode } from '../../messages/shared/RegionCode';
import type { MainScreenState } from '../../session/MainScreenState';
import type { Session } from '../../session/Session';
import { ActionBarButtonType } from '../../ui/components/ActionBar';
import { ActionButtons, filterButton } from '../../ui/components/ActionButtons';
import { ActiveFilters } from '../../ui/components/ActiveFilters';
import { orTell } from '../../ui/components/orTell';
import { SourcedComponent, screen } from '../../ui/framework/kinds';
import type { ScreenRow } from '../../ui/framework/ScreenRow';
import { Labels } from '../../ui/labels/Labels';
import type { ListFace } from '../../ui/native/ListFace';
import { Container } from '../../ui/style/Container';
import { Icons } from '../../ui/style/Icons';
import { ContactList } from './ContactList';
import { contactForTypedNumber, potentialNumber, typedNumber } from './ContactListDataMobile';
import { contactListHeader } from './ContactListHeader';
import { ContactModal, type ContactModalEvent } from './ContactModal';
import { callContact } from './callContact';
import {
  type ContactListEvent,
  dataOf,
  listOf,
  listRows,
  onContactListEvent,
  openList,
  type ShownList,
} from './contactLists';
import { NumberInput } from './NumberInput';

interface AddressBookScreen extends ShownList {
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

/** Describes the active filter, such as "Persons". A search covers all kinds of contacts, so no kind is named then. */
const filterText = ({ contactType, hasQuelvan, includeDeactivated }: ContactQuery) => {
  const texts = Labels.contactList;
  return [
    contactType.size === 1 && (contactType.has('People') ? texts.persons : texts.groups),
    hasQuelvan && texts.usesApp,
    includeDeactivated && texts.includeDeactivated,
  ]
    .filter(Boolean)
    .join(', ');
};

/** The company's contacts. Dial mode lists only those that can be called, and pressing one calls them. */
const AddressBookScreen = SourcedComponent<AddressBookScreen, AddressBookEvent>()({
  displayName: 'AddressBookScreen',
  initialState: (): { readonly numberChoice?: Contact } => ({}),
  source: listRows,
  render: ({ props: { regionCode }, state: { numberChoice }, value, navigator, send, modifyState }) => {
    if (!value) return <View style={Container.screen} />;
    const { query } = value;
    const { contactType, fullText, includeDeactivated } = query;
    const isDialling = query.isCallable === true;
    const texts = Labels.contactList;

    const press = (contact: Contact) => {
      if (!isDialling) return navigator.push({ __tpe: 'ContactSingle', contactId: contact.id });
      const [first, ...others] = contact.phoneNumbers;
      return others.length > 0
        ? modifyState(() => ({ numberChoice: contact }))
        : send({ __tpe: 'ContactDialled', contact, ...(first && { number: first.phone }) });
    };
    const choose = (contact: Contact) => (event: ContactModalEvent) =>
      Effect.andThen(
        modifyState(() => ({})),
        event.__tpe === 'ContactNumberSelected'
          ? send({ __tpe: 'ContactDialled', contact, number: event.number.phone })
          : Effect.void,
      );

    const filtered = filterText(query);
    const clearFilter = () => send({ __tpe: 'FilterCleared' });
    const number = potentialNumber(value);
    const add = {
      icon: Icons.add,
      label: Labels.navigation.addNewContact,
      type: ActionBarButtonType.pressOrDisabled(!isDialling || number !== undefined),
      press: () => send({ __tpe: 'AddPressed', ...(number && { number }) }),
    };
    const openFilter = () =>
      navigator.push({
        __tpe: 'AddressBookFilter',
        contactType: [...contactType],
        hasQuelvan: query.hasQuelvan === true,
        includeDeactivated,
      });
    const buttons = [
      { ...filterButton(filtered, openFilter), type: ActionBarButtonType.pressOrDisabled(!isDialling) },
      {
        icon: Icons.dialMode,
        label: Labels.iconButtons.dialNumber,
        type: ActionBarButtonType.toggle(isDialling),
        press: () => send({ __tpe: 'DialModeChanged', on: !isDialling }),
      },
      add,
    ];

    const nextWithout = (): ListFace['next'] => {
      if (isDialling) return undefined;
      if (fullText !== undefined && number === undefined)
        return { title: Labels.list.clearSearch, press: () => send({ __tpe: 'Searched' }) };
      if (fullText === undefined && filtered) return { title: Labels.list.clearFilter, press: clearFilter };
      return { title: add.label, press: add.press };
    };
    const isNarrowed = fullText !== undefined || filtered !== '';
    const none = isDialling ? texts.nobodyToCall : texts.empty;
    return (
      <View style={Container.screen}>
        {numberChoice && <ContactModal contact={numberChoice} type="Number" signal={choose(numberChoice)} />}
        {isDialling && <NumberInput data={value} regionCode={regionCode} signal={send} />}
        <ActiveFilters filters={[{ text: filtered, clearLabel: Labels.list.clearFilter, clear: clearFilter }]} />
        <ContactList
          data={value}
          empty={{ text: isNarrowed ? texts.noContactsFound : none, next: nextWithout() }}
          dials={isDialling}
          onPress={press}
          signal={send}
        />
        <ActionButtons buttons={buttons} />
      </View>
    );
  },
});

const regionOf = ({ configuration }: MainScreenState) => configuration.region ?? defaultRegionCode;

const dial = (session: Session, contact: Contact, number?: string) =>
  Effect.gen(function* () {
    const { callService, navigator } = session.runtime;
    // Shows the contact's details before the call starts. The phone's own dialler would cover them.
    if (!(yield* callService.usesDialler)) {
      yield* navigator.pushAtOnce({ __tpe: 'ContactSingle', contactId: contact.id });
    }
    yield* callContact(session, contact, number);
  });

const dialTyped = (session: Session) =>
  Effect.gen(function* () {
    const { calls, runtime } = session;
    const data = yield* Effect.flatMap(listOf(session, 'contactList'), dataOf);
    const regionCode = regionOf(session.state.now());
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

export const addressBookScreen: ScreenRow<'AddressBook'> = {
  prepare: (_, session) => openList(session, 'contactList'),
  screen: screen(
    AddressBookScreen,
    (_, state) => ({
      list: 'contactList' as const,
      addressBookId: state.addressBook.addressBookId,
      regionCode: regionOf(state),
    }),
    (_, session) => (event) => {
      const list = listOf(session, 'contactList');
      switch (event.__tpe) {
        case 'ContactDialled':
          return dial(session, event.contact, event.number);
        case 'NumberDialled':
          return dialTyped(session);
        case 'DialModeChanged':
          return Effect.flatMap(list, (ops) => Effect.andThen(ops.setCallableOnly(event.on), ops.loadMore));
        case 'FilterCleared':
          return Effect.flatMap(list, (ops) => Effect.andThen(ops.clearFilter, ops.loadMore));
        case 'AddPressed':
          return addContact(session, event.number);
        default:
          return onContactListEvent(session, 'contactList', event);
      }
    },
  ),
  header: contactListHeader('contactList'),
  opens: 'Once',
};
