import { FlatList } from 'react-native';
import { HashMap } from '../../effect';
import { ListHeader } from '../../ui/components/ListHeader';
import { SourcedComponent } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import { type Team, type TeamEntry, teamEntries } from './teamEntries';
import { UserListItem } from './UserListItem';

const keyOf = (entry: TeamEntry) => ('userId' in entry ? entry.userId : entry.group);
const drawEntry = ({ item }: { readonly item: TeamEntry }) =>
  'userId' in item ? (
    <UserListItem {...item} />
  ) : (
    <ListHeader title={Labels.team.stateGroupName(item.group)} count={item.count} />
  );

/** The colleagues, grouped by what they are doing now. */
export const UserList = SourcedComponent<Team>()({
  displayName: 'UserList',
  source: ({ userStates }) => userStates.userStates,
  render: ({ props, value = HashMap.empty() }) => (
    <FlatList
      data={teamEntries(props, value)}
      keyExtractor={keyOf}
      renderItem={drawEntry}
      initialNumToRender={20}
      windowSize={7}
      keyboardDismissMode="interactive"
      keyboardShouldPersistTaps="handled"
    />
  ),
});
