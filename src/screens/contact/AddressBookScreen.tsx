import { View } from 'react-native';
import { Effect } from '../../effect';
import type { Contact } from '../../messages/contact/Contact';
import type { ContactQuery } from '../../messages/contact/ContactQuery';
import type { E164 } from '../../messages/shared/Ids';
import { defaultRegionCode, type RegionCode } from '../../messages/shared/RegionCode';
import type { Route } from '../../services/navigation/Route';
import type { MainScreenState } from '../../session/MainScreenState';
import { ActionBarButtonType } from '../../ui/components/ActionBar';
import { ActionButtons, filterButton } from '../../ui/components/ActionButtons';
import { ActiveFilters } from '../../ui/components/ActiveFilters';
import { SourcedComponent } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import type { ListFace } from '../../ui/native/ListFace';
import { Container } from '../../ui/style/Container';
import { Icons } from '../../ui/style/Icons';
import { ContactList } from './ContactList';
import { potentialNumber } from './ContactListDataMobile';
import { ContactModal, type ContactModalEvent } from './ContactModal';
import { type ContactListEvent, listRows, type ShownList } from './contactLists';
import { NumberInput } from './NumberInput';

export interface AddressBookScreen extends ShownList {
  /** The country of numbers that are typed without one. */
  readonly regionCode: RegionCode;
}
export type AddressBookEvent =
  | ContactListEvent
  | { readonly __tpe: 'ContactDialled'; readonly contact: Contact; readonly number?: string }
  /** The typed number is to be called. */
  | { readonly __tpe: 'NumberDialled' }
  | { readonly __tpe: 'DialModeChanged'; readonly on: boolean }
  | { readonly __tpe: 'FilterCleared' }
  | { readonly __tpe: 'AddPressed'; readonly number?: E164 };

export const addressBookProps = (
  _: Route<'AddressBook'>,
  { addressBook, configuration }: MainScreenState,
): AddressBookScreen => ({
  list: 'contactList',
  addressBookId: addressBook.addressBookId,
  regionCode: configuration.region ?? defaultRegionCode,
});

/** What the filter does to the list. A search finds all kinds of contacts, so it has none of them. */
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

/** The contacts of the company. In dial mode, whom to call. */
export const AddressBookScreen = SourcedComponent<AddressBookScreen, AddressBookEvent>()({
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
    const isNarrowed = isDialling || fullText !== undefined || filtered !== '';
    return (
      <View style={Container.screen}>
        {numberChoice && <ContactModal contact={numberChoice} type="Number" signal={choose(numberChoice)} />}
        {isDialling && <NumberInput data={value} regionCode={regionCode} signal={send} />}
        <ActiveFilters filters={[{ text: filtered, clearLabel: Labels.list.clearFilter, clear: clearFilter }]} />
        <ContactList
          data={value}
          empty={{ text: isNarrowed ? texts.noContactsFound : texts.empty, next: nextWithout() }}
          dials={isDialling}
          onPress={press}
          signal={send}
        />
        <ActionButtons buttons={buttons} />
      </View>
    );
  },
});
