import { Effect } from '../../effect';
import type { ContactId, TaskId, WorkspaceId } from '../../messages/shared/Ids';
import type { Route } from './Route';

export type NavigationCommand =
  | { readonly __tpe: 'Push'; readonly route: Route }
  /** Puts a screen in the place of the shown one. */
  | { readonly __tpe: 'Replace'; readonly route: Route<'ContactSingle' | 'TaskDetail'> }
  | { readonly __tpe: 'PopOrExit' }
  /** Goes back only from a shown route that passes. */
  | { readonly __tpe: 'PopScreenIf'; readonly predicate: (shown: Route) => boolean };

type Step = Effect.Effect<void, unknown>;

/** The screens and drawers belong to the main screen. This is what it does with them for all others. */
export interface MainScreenNavigation {
  /** Completes when the command has been carried out. */
  readonly execute: (command: NavigationCommand) => Step;
  readonly openDrawer: Step;
  /** Shows the detail at once, while the task is still loading. */
  readonly openTaskDetail: (taskId: TaskId, workspaceId?: WorkspaceId) => Step;
  /** When the last detail of a task, or of a contact, has been left, the service need not follow it any longer. */
  readonly leaveTaskDetail: (taskId: TaskId) => Step;
  readonly leaveContactDetail: (contactId: ContactId) => Step;
}

/** How any screen moves the user to another one. */
export const makeNavigator = () => {
  let mainScreen: MainScreenNavigation | undefined;

  const execute = (command: NavigationCommand): Step =>
    Effect.suspend(() => mainScreen?.execute(command) ?? Effect.fail(new Error('No registered Navigator.')));
  /** Nothing is open before somebody has signed in. */
  const ask = (step: (registered: MainScreenNavigation) => Step): Step =>
    Effect.suspend(() => (mainScreen ? step(mainScreen) : Effect.void));

  return {
    /** For each new main screen; it takes the place of the one before. */
    register: (navigation: MainScreenNavigation) =>
      Effect.sync(() => {
        mainScreen = navigation;
      }),
    push: (route: Route) => execute({ __tpe: 'Push', route }),
    replace: (route: Route<'ContactSingle' | 'TaskDetail'>) => execute({ __tpe: 'Replace', route }),
    /** Goes back, or leaves the app on Android when nothing is left to go back to. */
    popOrExit: execute({ __tpe: 'PopOrExit' }),
    popScreenIf: (predicate: (shown: Route) => boolean) => execute({ __tpe: 'PopScreenIf', predicate }),
    openDrawer: ask((registered) => registered.openDrawer),
    openTaskDetail: (taskId: TaskId, workspaceId?: WorkspaceId) =>
      ask((registered) => registered.openTaskDetail(taskId, workspaceId)),
    leaveTaskDetail: (taskId: TaskId) => ask((registered) => registered.leaveTaskDetail(taskId)),
    leaveContactDetail: (contactId: ContactId) => ask((registered) => registered.leaveContactDetail(contactId)),
  };
};
export type Navigator = ReturnType<typeof makeNavigator>;
