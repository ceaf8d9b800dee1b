import { loading } from '../../core/Pages';
import { ListHeader } from '../../ui/components/ListHeader';
import { SourcedComponent } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import { List } from '../../ui/native/List';
import { type Team, type TeamEntry, teamEntries } from './teamEntries';
import { UserListItem } from './UserListItem';

const isColleague = (entry: TeamEntry) => 'userId' in entry;
const keyOf = (entry: TeamEntry) => ('userId' in entry ? entry.userId : entry.group);
const draw = (entry: TeamEntry) =>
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
      {...(value ? { rows: teamEntries(props, value) } : { rows: [], pages: loading })}
      keyOf={keyOf}
      draw={draw}
      recycle
      searchText={props.filter.searchText}
      isFound={isColleague}
      // Scrolls to the top whenever the search or the filter changes.
      topFor={[props.filter.searchText, ...props.filter.skillFilter.value].join()}
      empty={{
        text: Labels.list.nothingFound,
        next: {
          title: props.filter.skillFilter.value.size > 0 ? Labels.list.clearFilter : Labels.list.clearSearch,
          press: () => send('ShowEverybody'),
        },
      }}
    />
  ),
});
