import { useLayoutEffect, useRef } from 'react';
import { FlatList } from 'react-native';
import { HashMap } from '../../effect';
import { ListHeader } from '../../ui/components/ListHeader';
import { SourcedComponent } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import { type Team, type TeamEntry, teamEntries, type UserStates } from './teamEntries';
import { UserListItem } from './UserListItem';

const keyOf = (entry: TeamEntry) => ('userId' in entry ? entry.userId : entry.group);
const drawEntry = ({ item }: { readonly item: TeamEntry }) =>
  'userId' in item ? (
    <UserListItem {...item} />
  ) : (
    <ListHeader title={Labels.team.stateGroupName(item.group)} count={item.count} />
  );

const Entries = ({ team, states }: { readonly team: Team; readonly states: UserStates }) => {
  const { searchText, skillFilter } = team.filter;
  const list = useRef<FlatList>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: whatever is searched for, what is found begins at the top
  useLayoutEffect(() => list.current?.scrollToOffset({ offset: 0, animated: false }), [searchText, skillFilter.value]);
  return (
    <FlatList
      ref={list}
      data={teamEntries(team, states)}
      keyExtractor={keyOf}
      renderItem={drawEntry}
      initialNumToRender={20}
      windowSize={7}
      keyboardDismissMode="interactive"
      keyboardShouldPersistTaps="handled"
    />
  );
};

/** The colleagues, grouped by what they are doing now. */
export const UserList = SourcedComponent<Team>()({
  displayName: 'UserList',
  source: ({ userStates }) => userStates.userStates,
  render: ({ props, value = HashMap.empty() }) => <Entries team={props} states={value} />,
});
