import type { ReactNode } from 'react';
import { Effect } from '../../effect';
import type { Route, RouteName } from '../../services/navigation/Route';
import type { Session } from '../../session/Session';
import type { Action } from './component';

/** Tells the main screen how to open, show and clean up a screen. */
export interface ScreenDefinition<N extends RouteName = RouteName> {
  /** Returns the route to open instead of `route`, if any. */
  readonly redirect?: (route: Route<N>, session: Session) => Route | undefined;
  /** Prepares the state and sends requests before the screen opens. Can refuse to open it with `cancelOpening`. */
  readonly prepare?: (route: Route<N>, session: Session) => Effect.Effect<void, typeof notShown>;
  readonly screen: (props: { readonly route: Route<N> }) => ReactNode;
  /** The bar above the screen. */
  readonly header: (route: Route<N>, session: Session) => ReactNode;
  /** Shows notices this far below the bar. At the bottom, they would cover the newest content or the buttons. */
  readonly noticeTop?: number;
  /**
   * How the screen joins the navigation stack, if it is not just pushed on top. `Once` returns to an existing screen of
   * this kind. `InPlace` replaces the topmost screen if that is of this kind. `Anew` pushes the screen, but removes an
   * older one with the same content, because a form must not be on the stack twice.
   */
  readonly openMode?: 'Once' | 'InPlace' | 'Anew';
  /** Cleans up after the screen has left the stack, unless another screen there still shows the same content. */
  readonly cleanUp?: (route: Route<N>, session: Session) => Action;
}
/** The `ScreenDefinition` of several screens, by the names of their routes. */
export type ScreenDefinitions = { readonly [N in RouteName]?: ScreenDefinition<N> };

const notShown = Symbol('The screen is not shown');
/** Lets `prepare` fail if the screen cannot be shown. The current screen then stays. */
export const cancelOpening = Effect.fail(notShown);
