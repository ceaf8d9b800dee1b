import { loadingPages } from '../../core/Pages';
import { ListHeader } from '../../ui/components/ListHeader';
import { SourcedComponent } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import { List } from '../../ui/native/list/List';
import { type Team, type TeamEntry, teamEntries } from './teamEntries';
import { UserListItem } from './UserListItem';

const isColleague = (entry: TeamEntry) => 'userId' in entry;
const keyOf = (entry: TeamEntry) => ('userId' in entry ? entry.userId : entry.group);
const renderEntry = (entry: TeamEntry) =>
  'userId' in entry ? (
    <UserListItem {...entry} />
  ) : (
    <ListHeader title={Labels.team.stateGroupName(entry.group)} count={entry.count} />
  );

/** The list of colleagues, grouped by availability. */
export const UserList = SourcedComponent<Team, 'ShowEverybody'>()({
  displayName: 'UserList',
  source: ({ userStates }) => userStates.userStates,
  render: ({ props, value, send }) => (
    <List
      {...(value ? { rows: teamEntries(props, value) } : { rows: [], pages: loadingPages })}
      keyOf={keyOf}
      renderRow={renderEntry}
      recycleRows
      searchText={props.filter.searchText}
      isSearchResult={isColleague}
      // Scrolls to the top whenever the search or the filter changes.
      scrollResetKey={[props.filter.searchText, ...props.filter.skillFilter.value].join()}
      empty={{
        text: Labels.list.nothingFound,
        action: {
          title: props.filter.skillFilter.value.size > 0 ? Labels.list.clearFilter : Labels.list.clearSearch,
          onPress: () => send('ShowEverybody'),
        },
      }}
    />
  ),
});
