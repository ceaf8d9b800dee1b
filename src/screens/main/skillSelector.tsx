import { changeIn } from '../../core/change';
import { Logger } from '../../core/Logger';
import { Effect } from '../../effect';
import type { SkillId } from '../../messages/shared/Ids';
import type { Route, SkillSelectorModify } from '../../services/navigation/Route';
import { type Editable, nothingChosen } from '../../session/Editable';
import * as EditableSyntax from '../../session/EditableSyntax';
import type { MainScreenState } from '../../session/MainScreenState';
import type { Session } from '../../session/Session';
import * as TaskStateSyntax from '../../session/task/TaskStateSyntax';
import { MainScreenNavBar, NavBarTextButton, NavBarTitle } from '../../ui/components/MainScreenNavBar';
import { SkillSelectorScreen } from '../../ui/components/SkillSelectorScreen';
import { screen } from '../../ui/framework/kinds';
import type { ScreenRow } from '../../ui/framework/ScreenRow';
import { Labels } from '../../ui/labels/Labels';

type Skills = Editable<ReadonlySet<SkillId>>;

interface Choice {
  readonly of: (state: MainScreenState) => Skills;
  readonly change: (state: MainScreenState, by: (skills: Skills) => Skills) => MainScreenState;
  readonly reset: (skills: Skills) => Skills;
  readonly confirmLabel: () => string;
  /** Log message for the event of a single selection, which this screen should never send. */
  readonly unexpected: string;
}

/** The two places that skills are selected for: the filter of the team screen, and the topmost task form. */
const choices: Readonly<Record<SkillSelectorModify, Choice>> = {
  TeamFilter: {
    of: ({ teamFilter }) => teamFilter.skillFilter,
    change: (state, by) => changeIn(state, 'teamFilter', (filter) => changeIn(filter, 'skillFilter', by)),
    reset: () => nothingChosen,
    confirmLabel: () => Labels.navigation.filter,
    unexpected: "This shouldn't display.",
  },
  TaskSelector: {
    of: ({ tasks }) => TaskStateSyntax.topForm(tasks)?.formSkills ?? nothingChosen,
    change: (state, by) =>
      changeIn(state, 'tasks', (tasks) =>
        TaskStateSyntax.changeForm(tasks, (form) => changeIn(form, 'formSkills', by)),
      ),
    reset: ({ value }) => ({ value }),
    confirmLabel: () => Labels.navigation.select,
    unexpected: "This shouldn't display. taskFormSkillSelector",
  },
};
const changeChoice = ({ mode }: Route<'SkillSelector'>, { state }: Session, by: (skills: Skills) => Skills) =>
  state.update((main) => choices[mode].change(main, by));

export const skillSelector: ScreenRow<'SkillSelector'> = {
  // Discards an earlier selection for the team's filter that was never confirmed.
  prepare: (_, { state }) => state.update((main) => choices.TeamFilter.change(main, ({ value }) => ({ value }))),
  screen: screen(
    SkillSelectorScreen,
    ({ mode }, state) => ({
      items: [...state.configuration.skills.values()],
      selected: EditableSyntax.displayValue(choices[mode].of(state)),
      confirmLabel: choices[mode].confirmLabel(),
      empty: { text: Labels.team.noSkills },
    }),
    (route, session) => (event) => {
      switch (event.__tpe) {
        case 'SelectedMultiple':
          return changeChoice(route, session, ({ value }) => ({ value, edit: event.keys }));
        case 'SelectedConfirmed':
          return Effect.andThen(
            changeChoice(route, session, EditableSyntax.toEditable),
            session.runtime.navigator.leave(route),
          );
        default:
          return Effect.sync(() => Logger.warn(choices[route.mode].unexpected));
      }
    },
  ),
  header: (route, session) => (
    <MainScreenNavBar leading="back">
      <NavBarTitle>{Labels.navigation.filtering}</NavBarTitle>
      <NavBarTextButton
        text={Labels.navigation.reset}
        signal={() => changeChoice(route, session, choices[route.mode].reset)}
      />
    </MainScreenNavBar>
  ),
};
