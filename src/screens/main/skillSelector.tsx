import { changeField } from '../../core/change';
import { Logger } from '../../core/Logger';
import { Effect } from '../../effect';
import type { SkillId } from '../../messages/shared/Ids';
import type { Route, SkillSelectorModify } from '../../services/navigation/Route';
import { type Editable, emptySelection } from '../../session/Editable';
import * as EditableSyntax from '../../session/EditableSyntax';
import type { MainScreenState } from '../../session/MainScreenState';
import type { Session } from '../../session/Session';
import * as TaskStateSyntax from '../../session/task/TaskStateSyntax';
import { MainScreenNavBar, NavBarTextButton, NavBarTitle } from '../../ui/components/navBar/MainScreenNavBar';
import { SkillSelectorScreen } from '../../ui/components/select/SkillSelectorScreen';
import { connectScreen } from '../../ui/framework/kinds';
import type { ScreenDefinition } from '../../ui/framework/ScreenDefinition';
import { Labels } from '../../ui/labels/Labels';

type Skills = Editable<ReadonlySet<SkillId>>;

interface SkillSelection {
  readonly get: (state: MainScreenState) => Skills;
  readonly change: (state: MainScreenState, by: (skills: Skills) => Skills) => MainScreenState;
  readonly reset: (skills: Skills) => Skills;
  readonly confirmLabel: () => string;
  /** Logged if the screen signals an unexpected event. It should only signal sets of skills and their confirmation. */
  readonly unexpectedEventText: string;
}

/** How to read and change the selected skills, either in the filter of the team screen or in the topmost task form. */
const selectionsByMode: Readonly<Record<SkillSelectorModify, SkillSelection>> = {
  TeamFilter: {
    get: ({ teamFilter }) => teamFilter.skillFilter,
    change: (state, by) => changeField(state, 'teamFilter', (filter) => changeField(filter, 'skillFilter', by)),
    reset: () => emptySelection,
    confirmLabel: () => Labels.navigation.filter,
    unexpectedEventText: "This shouldn't display.",
  },
  TaskSelector: {
    get: ({ tasks }) => TaskStateSyntax.topForm(tasks)?.formSkills ?? emptySelection,
    change: (state, by) =>
      changeField(state, 'tasks', (tasks) =>
        TaskStateSyntax.changeForm(tasks, (form) => changeField(form, 'formSkills', by)),
      ),
    reset: ({ value }) => ({ value }),
    confirmLabel: () => Labels.navigation.select,
    unexpectedEventText: "This shouldn't display. taskFormSkillSelector",
  },
};
const updateSelection = ({ mode }: Route<'SkillSelector'>, { state }: Session, by: (skills: Skills) => Skills) =>
  state.update((main) => selectionsByMode[mode].change(main, by));

export const skillSelector: ScreenDefinition<'SkillSelector'> = {
  // Discards skills that the user selected for the team filter earlier, but did not confirm.
  prepare: (_, { state }) =>
    state.update((main) => selectionsByMode.TeamFilter.change(main, ({ value }) => ({ value }))),
  screen: connectScreen(
    SkillSelectorScreen,
    ({ mode }, state) => ({
      items: [...state.configuration.skills.values()],
      selected: EditableSyntax.displayValue(selectionsByMode[mode].get(state)),
      confirmLabel: selectionsByMode[mode].confirmLabel(),
      empty: { text: Labels.team.noSkills },
    }),
    (route, session) => (event) => {
      switch (event.__tpe) {
        case 'SelectedMultiple':
          return updateSelection(route, session, ({ value }) => ({ value, edit: event.keys }));
        case 'SelectedConfirmed':
          return Effect.andThen(
            updateSelection(route, session, EditableSyntax.toEditable),
            session.runtime.navigator.closeIfVisible(route),
          );
        default:
          return Effect.sync(() => Logger.warn(selectionsByMode[route.mode].unexpectedEventText));
      }
    },
  ),
  header: (route, session) => (
    <MainScreenNavBar leading="back">
      <NavBarTitle>{Labels.navigation.filtering}</NavBarTitle>
      <NavBarTextButton
        text={Labels.navigation.reset}
        signal={() => updateSelection(route, session, selectionsByMode[route.mode].reset)}
      />
    </MainScreenNavBar>
  ),
};
