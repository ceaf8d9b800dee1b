import { makeTopic } from '../../core/SourceRef';
import { Effect } from '../../effect';
import type { NoticeOptions } from '../Notices';
import { type Route, sameAs } from './Route';

type Predicate = (shown: Route) => boolean;

export type NavigationCommand =
  /** At once means: while the screen is still being prepared. */
  | { readonly __tpe: 'Push'; readonly route: Route; readonly atOnce?: boolean }
  /** Puts a screen in the place of the shown one, if that passes. */
  | { readonly __tpe: 'Replace'; readonly route: Route; readonly predicate: Predicate }
  | { readonly __tpe: 'PopOrExit' }
  /** Goes back only from a shown route that passes. */
  | { readonly __tpe: 'PopScreenIf'; readonly predicate: Predicate }
  /** Takes every screen off the stack that passes, also from under others. */
  | { readonly __tpe: 'Close'; readonly predicate: Predicate };

/** Yields whether the command was carried out. Who could not see a screen has been told why. */
type Step = Effect.Effect<boolean>;

/** The menu is on the left, the notifications are on the right. */
type DrawerSide = 'left' | 'right';

/** The screens and drawers belong to the main screen. This is what it does with them for all others. */
export interface MainScreenNavigation {
  readonly execute: (command: NavigationCommand) => Step;
  /**
   * For a form whose sending has failed. If it was left meanwhile, its user finds it in the menu. Yields how a notice leads
   * to it, unless it is on the screen.
   */
  readonly bringBack: (route: Route) => Effect.Effect<NoticeOptions | undefined>;
  readonly openDrawer: (drawer: DrawerSide) => Effect.Effect<void>;
}

/** How any screen moves the user to another one. */
export const makeNavigator = () => {
  let mainScreen: MainScreenNavigation | undefined;

  const execute = (command: NavigationCommand): Step =>
    Effect.suspend(() => mainScreen?.execute(command) ?? Effect.die(new Error('No registered Navigator.')));

  return {
    /** For each new main screen; it takes the place of the one before. */
    register: (navigation: MainScreenNavigation) =>
      Effect.sync(() => {
        mainScreen = navigation;
      }),
    /** Yields whether the user sees the screen now: nothing counts as opened before. */
    push: (route: Route) => execute({ __tpe: 'Push', route }),
    /** Shows the screen while it is still being prepared. */
    pushAtOnce: (route: Route) => execute({ __tpe: 'Push', route, atOnce: true }),
    /** Does nothing when the user has gone elsewhere meanwhile. */
    replace: (predicate: Predicate, route: Route) => execute({ __tpe: 'Replace', route, predicate }),
    /** Goes back, or leaves the app on Android when nothing is left to go back to. */
    popOrExit: execute({ __tpe: 'PopOrExit' }),
    popScreenIf: (predicate: Predicate) => execute({ __tpe: 'PopScreenIf', predicate }),
    /** For a screen that has done its work. A second press finds it gone, and must not close what was below it. */
    leave: (route: Route) => execute({ __tpe: 'PopScreenIf', predicate: sameAs(route) }),
    /** Tells when somebody was about to leave a form with changes, and stays. */
    stayed: makeTopic<void>(),
    /** For screens of what has ended. */
    close: (predicate: Predicate) => execute({ __tpe: 'Close', predicate }),
    bringBack: (route: Route) => Effect.suspend(() => mainScreen?.bringBack(route) ?? Effect.undefined),
    /** Before somebody has signed in there is no drawer. */
    openDrawer: (drawer: DrawerSide) => Effect.suspend(() => mainScreen?.openDrawer(drawer) ?? Effect.void),
  };
};
export type Navigator = ReturnType<typeof makeNavigator>;
