import type { ReactNode } from 'react';
import { Effect } from '../../effect';
import type { Route, RouteName } from '../../services/navigation/Route';
import type { Session } from '../../session/Session';
import type { Action } from './component';

/** Tells the main screen how to open, show and clean up a screen. */
export interface ScreenDefinition<N extends RouteName = RouteName> {
  /** Returns the route to open instead of `route`, if any. */
  readonly redirect?: (route: Route<N>, session: Session) => Route | undefined;
  /** Prepares the state and sends requests before the screen opens. Can prevent the opening with `cancelOpening`. */
  readonly prepare?: (route: Route<N>, session: Session) => Effect.Effect<void, typeof notShown>;
  readonly screen: (props: { readonly route: Route<N> }) => ReactNode;
  /** The bar above the screen. */
  readonly header: (route: Route<N>, session: Session) => ReactNode;
  /**
   * Shows notices at the top, this far below the `header`, unless a `BelowNotice` is visible. By default, notices
   * appear at the bottom, where some screens have their newest content or their buttons.
   */
  readonly noticeTop?: number;
  /**
   * How the screen opens. By default, it is pushed on the navigation stack. `Once` goes back to an open screen of the
   * same kind, if any. `InPlace` replaces the topmost screen if it is of the same kind. `Anew` pushes the screen and
   * closes an older copy, because the same form must not be open twice.
   */
  readonly openMode?: 'Once' | 'InPlace' | 'Anew';
  /**
   * Runs after the screen was closed, for example to discard its data or to store a draft. Not called while another
   * open screen shows the same content.
   */
  readonly cleanUp?: (route: Route<N>, session: Session) => Action;
}
/** The definitions of several screens, keyed by route name. */
export type ScreenDefinitions = { readonly [N in RouteName]?: ScreenDefinition<N> };

const notShown = Symbol('The screen was not opened');
/** Makes `prepare` fail, so that the new screen does not open. If the user needs a notice, `prepare` has to show it. */
export const cancelOpening = Effect.fail(notShown);
