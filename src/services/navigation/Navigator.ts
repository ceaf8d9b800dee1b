import { makeTopic } from '../../core/SourceRef';
import { Effect } from '../../effect';
import type { NoticeOptions } from '../NoticeService';
import { matchesRoute, type Route } from './Route';

type Predicate = (shown: Route) => boolean;

export type NavigationCommand =
  /** Opens a screen when the screen's `prepare` function has finished, or at once if `showImmediately` is set. */
  | { readonly __tpe: 'Push'; readonly route: Route; readonly showImmediately?: boolean }
  /** Replaces the visible screen if it matches the predicate. */
  | { readonly __tpe: 'Replace'; readonly route: Route; readonly predicate: Predicate }
  | { readonly __tpe: 'PopOrExit' }
  /** Goes back if the visible screen matches the predicate. */
  | { readonly __tpe: 'PopScreenIf'; readonly predicate: Predicate }
  /** Removes all matching screens from the stack, including those below others. */
  | { readonly __tpe: 'Close'; readonly predicate: Predicate };

/** Whether the command was carried out. If a screen fails to load, the main screen notifies the user. */
type CommandResult = Effect.Effect<boolean>;

/** The left drawer contains the menu, the right one the notifications. */
type DrawerSide = 'left' | 'right';

/** The main screen's functions that the navigator calls. The main screen owns the navigation stack and the drawers. */
export interface MainScreenNavigation {
  readonly execute: (command: NavigationCommand) => CommandResult;
  /**
   * Lets the user return to a form whose submission failed. If the user has closed the form, adds it to the menu.
   * Returns options for a notice that leads to the form, or undefined if the form is visible.
   */
  readonly keepFormReachable: (route: Route) => Effect.Effect<NoticeOptions | undefined>;
  readonly openDrawer: (drawer: DrawerSide) => Effect.Effect<void>;
}

/** Navigates between screens. Any screen or service can use it. */
export const makeNavigator = () => {
  let mainScreen: MainScreenNavigation | undefined;

  const execute = (command: NavigationCommand): CommandResult =>
    Effect.suspend(() => mainScreen?.execute(command) ?? Effect.die(new Error('No registered Navigator.')));

  return {
    /** Called by each new main screen, which replaces the previous one. */
    register: (navigation: MainScreenNavigation) =>
      Effect.sync(() => {
        mainScreen = navigation;
      }),
    /** Opens a screen. Resolves with true once the user sees it, or with false if it could not be opened. */
    push: (route: Route) => execute({ __tpe: 'Push', route }),
    /** Opens a screen without waiting for the screen's `prepare` function. */
    pushImmediately: (route: Route) => execute({ __tpe: 'Push', route, showImmediately: true }),
    /** Replaces the visible screen. Does nothing if the user has already left the expected screen. */
    replace: (predicate: Predicate, route: Route) => execute({ __tpe: 'Replace', route, predicate }),
    /** Goes back. If there is no screen to go back to, exits the app on Android. */
    popOrExit: execute({ __tpe: 'PopOrExit' }),
    popScreenIf: (predicate: Predicate) => execute({ __tpe: 'PopScreenIf', predicate }),
    /**
     * Closes a screen that has finished its task. Does nothing if it is not visible, so that a double press does not
     * close the screen below as well.
     */
    closeIfVisible: (route: Route) => execute({ __tpe: 'PopScreenIf', predicate: matchesRoute(route) }),
    /** Notifies subscribers when the user decides to stay on a form with unsaved changes. */
    leavingCancelled: makeTopic<void>(),
    /** Closes all matching screens, even covered ones, such as a saved form or the screens of an ended call. */
    close: (predicate: Predicate) => execute({ __tpe: 'Close', predicate }),
    keepFormReachable: (route: Route) => Effect.suspend(() => mainScreen?.keepFormReachable(route) ?? Effect.undefined),
    /** Does nothing before the user has signed in, since there are no drawers yet. */
    openDrawer: (drawer: DrawerSide) => Effect.suspend(() => mainScreen?.openDrawer(drawer) ?? Effect.void),
  };
};
export type Navigator = ReturnType<typeof makeNavigator>;
