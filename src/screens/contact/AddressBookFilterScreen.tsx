import { ScrollView, StyleSheet, View } from 'react-native';
import { Effect } from '../../effect';
import { FixedHeightContainer } from '../../ui/components/FixedHeightContainer';
import { MainScreenNavBar, NavBarTitle } from '../../ui/components/navBar/MainScreenNavBar';
import { connectScreen, StateAndSignal } from '../../ui/framework/kinds';
import type { ScreenDefinition } from '../../ui/framework/ScreenDefinition';
import { Labels } from '../../ui/labels/Labels';
import { Button } from '../../ui/native/Button';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { getContactList } from './contactLists';

/** The filter of the address book. With neither `persons` nor `groups`, all kinds of contacts are listed. */
interface AddressBookFilterScreen {
  readonly persons: boolean;
  readonly groups: boolean;
  readonly usesApp: boolean;
  readonly includeDeactivated: boolean;
}

const filterNames = ['persons', 'groups', 'usesApp', 'includeDeactivated'] as const;

/** Lets the user edit the filter. The changes apply only when the user presses "Filter". */
const AddressBookFilterScreen = StateAndSignal<AddressBookFilterScreen, AddressBookFilterScreen>()({
  displayName: 'AddressBookFilterScreen',
  initialState: ({ persons, groups, usesApp, includeDeactivated }) => ({
    persons,
    groups,
    usesApp,
    includeDeactivated,
  }),
  render: ({ state, send, modifyState }) => (
    <ScrollView style={Container.screenGray}>
      {filterNames.map((name) => (
        <FixedHeightContainer
          key={name}
          text={Labels.contactList[name]}
          checked={state[name]}
          {...(name !== 'persons' && name !== 'groups' && { extraStyle: styles.apart })}
          signal={() => modifyState((query) => ({ ...query, [name]: !query[name] }))}
        />
      ))}
      <View style={styles.footer}>
        <Button title={Labels.contactList.filter} onPress={() => send(state)} />
      </View>
    </ScrollView>
  ),
});

export const addressBookFilterScreen: ScreenDefinition<'AddressBookFilter'> = {
  screen: connectScreen(
    AddressBookFilterScreen,
    ({ contactType, hasQuelvan, includeDeactivated }) => ({
      persons: contactType.includes('People'),
      groups: contactType.includes('Groups'),
      usesApp: hasQuelvan,
      includeDeactivated,
    }),
    // Closes the screen without waiting for the contacts, since the list itself shows that it is loading.
    (route, session) => (chosen) =>
      Effect.gen(function* () {
        const list = yield* getContactList(session, 'contactList');
        yield* list.setPeopleFilter(chosen.persons);
        yield* list.setGroupsFilter(chosen.groups);
        yield* list.setPlatformUsersOnly(chosen.usesApp);
        yield* list.setIncludeDeactivated(chosen.includeDeactivated);
        yield* session.run(list.loadMore, 'Failed to load contacts');
        yield* session.runtime.navigator.closeIfVisible(route);
      }),
  ),
  header: () => (
    <MainScreenNavBar leading="back">
      <NavBarTitle>{Labels.navigation.filtering}</NavBarTitle>
    </MainScreenNavBar>
  ),
};

const styles = StyleSheet.create({
  apart: { marginTop: Dimensions.space16, borderTopWidth: Dimensions.space1, borderTopColor: Colors.separator },
  footer: { padding: Dimensions.standard },
});
