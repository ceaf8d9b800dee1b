import { change, changeIn } from '../../core/change';
import { initialTeamScreenFilter } from '../../session/TeamScreenFilter';
import { searchIn } from '../../ui/components/searchIn';
import { screen } from '../../ui/framework/kinds';
import type { ScreenRows } from '../../ui/framework/ScreenRow';
import { TeamHeader } from './TeamHeader';
import { onTeamScreenEvent, TeamScreen, teamScreenProps } from './TeamScreen';

export const teamRows: ScreenRows = {
  Team: {
    prepare: (_, { state }) => state.update((held) => change(held, { teamFilter: initialTeamScreenFilter })),
    screen: screen(TeamScreen, teamScreenProps, onTeamScreenEvent),
    header: (_, { state }) => (
      <TeamHeader signal={(event) => state.update((held) => changeIn(held, 'teamFilter', searchIn(event)))} />
    ),
    opens: 'Once',
  },
};
