import type { ComponentType, ReactNode } from 'react';
import { change, changeIn } from '../../core/change';
import { Effect } from '../../effect';
import type { Route, RouteName } from '../../services/navigation/Route';
import type { Session } from '../../session/Session';
import { initialTeamScreenFilter } from '../../session/TeamScreenFilter';
import { SkillSelectorScreen } from '../../ui/components/SkillSelectorScreen';
import { screen } from '../../ui/framework/kinds';
import { SettingsHeader } from '../settings/SettingsHeader';
import { onSettingsChanged, SettingsScreen, settingsScreenProps } from '../settings/SettingsScreen';
import { TeamHeader } from '../team/TeamHeader';
import { onTeamScreenEvent, TeamScreen, teamScreenProps } from '../team/TeamScreen';
import { searchIn } from './searchIn';
import { onSkillSelectorEvent, openSkillSelector, skillSelectorHeader, skillSelectorProps } from './skillSelector';

type Action = Effect.Effect<unknown, unknown>;

const notShown = Symbol('The screen is not shown');
/** Ends the preparation of a screen that cannot be shown. It has told the user why. */
export const stayHere = Effect.fail(notShown);
/** Yields whether the screen can be shown now. */
export const isPrepared = (prepared: Action) =>
  Effect.catch(Effect.as(prepared, true), (failure) =>
    failure === notShown ? Effect.succeed(false) : Effect.fail(failure),
  );

/** All that the main screen has to know of a screen. */
export interface Row<N extends RouteName = RouteName> {
  /** Changes of the state and requests that come first. */
  readonly prepare?: (route: Route<N>, session: Session) => Effect.Effect<void, unknown>;
  readonly screen: ComponentType<{ readonly route: Route<N> }>;
  /** The bar above it. */
  readonly header: (route: Route<N>, session: Session) => ReactNode;
  /** Above the shown screen, unless there is only one of its kind, or it takes the place of a shown one of its kind. */
  readonly opens?: 'Once' | 'InPlace';
  /** For each that has left the stack, as soon as none there shows the same thing any more. */
  readonly release?: (route: Route<N>, session: Session) => Action;
}

export const routeTable: { readonly [N in RouteName]?: Row<N> } = {
  Settings: {
    screen: screen(SettingsScreen, settingsScreenProps, onSettingsChanged),
    header: () => <SettingsHeader />,
    opens: 'Once',
  },
  SkillSelector: {
    prepare: openSkillSelector,
    screen: screen(SkillSelectorScreen, skillSelectorProps, onSkillSelectorEvent),
    header: skillSelectorHeader,
  },
  Team: {
    prepare: (_, { state }) => state.update((held) => change(held, { teamFilter: initialTeamScreenFilter })),
    screen: screen(TeamScreen, teamScreenProps, onTeamScreenEvent),
    header: (_, { state }) => (
      <TeamHeader signal={(event) => state.update((held) => changeIn(held, 'teamFilter', searchIn(event)))} />
    ),
    opens: 'Once',
  },
};
export const rowOf = (name: RouteName) => routeTable[name] as Row | undefined;
