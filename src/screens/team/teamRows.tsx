import { change } from '../../core/change';
import { initialTeamScreenFilter } from '../../session/TeamScreenFilter';
import { SearchNavBar } from '../../ui/components/SearchNavBar';
import { searchIn } from '../../ui/components/searchIn';
import { screen } from '../../ui/framework/kinds';
import type { ScreenRows } from '../../ui/framework/ScreenRow';
import { Labels } from '../../ui/labels/Labels';
import { onTeamScreenEvent, TeamScreen, teamScreenProps } from './TeamScreen';

export const teamRows = {
  Team: {
    prepare: (_, { state }) => state.update((held) => change(held, { teamFilter: initialTeamScreenFilter })),
    screen: screen(TeamScreen, teamScreenProps, onTeamScreenEvent),
    header: (_, { state }) => (
      <SearchNavBar
        leading="menu"
        title={Labels.navigation.team}
        of={({ teamFilter }) => teamFilter}
        signal={(event) => state.part('teamFilter').update(searchIn(event))}
      />
    ),
    opens: 'Once',
  },
} satisfies ScreenRows;
