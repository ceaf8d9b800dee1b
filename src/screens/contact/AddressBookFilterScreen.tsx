import { ScrollView, StyleSheet, View } from 'react-native';
import { Effect } from '../../effect';
import type { Route } from '../../services/navigation/Route';
import type { Session } from '../../session/Session';
import { FixedHeightContainer } from '../../ui/components/FixedHeightContainer';
import { StateAndSignal } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import { Button } from '../../ui/native/Button';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { listOf } from './contactLists';

type FilterRoute = Route<'AddressBookFilter'>;

/** What the list is to show. With neither persons nor groups it shows all kinds of contacts. */
export interface AddressBookFilterScreen {
  readonly persons: boolean;
  readonly groups: boolean;
  readonly usesApp: boolean;
  readonly includeDeactivated: boolean;
}

export const addressBookFilterProps = (route: FilterRoute): AddressBookFilterScreen => ({
  persons: route.contactType.includes('People'),
  groups: route.contactType.includes('Groups'),
  usesApp: route.hasQuelvan,
  includeDeactivated: route.includeDeactivated,
});

/** The list shows that it is being read again, so nobody has to wait here. */
export const onFilterConfirmed = (route: FilterRoute, session: Session) => (chosen: AddressBookFilterScreen) =>
  Effect.gen(function* () {
    const list = yield* listOf(session, 'contactList');
    yield* list.setPeopleFilter(chosen.persons);
    yield* list.setGroupsFilter(chosen.groups);
    yield* list.setPlatformUsersOnly(chosen.usesApp);
    yield* list.setIncludeDeactivated(chosen.includeDeactivated);
    yield* session.run(list.loadMore, 'Failed to load contacts');
    yield* session.runtime.navigator.leave(route);
  });

const names = ['persons', 'groups', 'usesApp', 'includeDeactivated'] as const;

/** Tells what is chosen once that is confirmed. */
export const AddressBookFilterScreen = StateAndSignal<AddressBookFilterScreen, AddressBookFilterScreen>()({
  displayName: 'AddressBookFilterScreen',
  initialState: ({ persons, groups, usesApp, includeDeactivated }) => ({
    persons,
    groups,
    usesApp,
    includeDeactivated,
  }),
  render: ({ state, send, modifyState }) => (
    <ScrollView style={Container.screenGray}>
      {names.map((name) => (
        <FixedHeightContainer
          key={name}
          text={Labels.contactList[name]}
          checked={state[name]}
          {...(name !== 'persons' && name !== 'groups' && { extraStyle: styles.apart })}
          signal={() => modifyState((held) => ({ ...held, [name]: !held[name] }))}
        />
      ))}
      <View style={styles.footer}>
        <Button title={Labels.contactList.filter} onPress={() => send(state)} />
      </View>
    </ScrollView>
  ),
});

const styles = StyleSheet.create({
  apart: { marginTop: Dimensions.space16, borderTopWidth: Dimensions.space1, borderTopColor: Colors.separator },
  footer: { padding: Dimensions.standard },
});
