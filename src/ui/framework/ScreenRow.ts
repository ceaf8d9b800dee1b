import type { ReactNode } from 'react';
import { Effect } from '../../effect';
import type { Route, RouteName } from '../../services/navigation/Route';
import type { Session } from '../../session/Session';
import type { Action } from './component';

/** All that the main screen has to know of a screen. */
export interface ScreenRow<N extends RouteName = RouteName> {
  /** What opens in its place, if the app has that. */
  readonly instead?: (route: Route<N>, session: Session) => Route | undefined;
  /** Changes of the state and requests that come first. */
  readonly prepare?: (route: Route<N>, session: Session) => Effect.Effect<void, typeof notShown>;
  readonly screen: (props: { readonly route: Route<N> }) => ReactNode;
  /** The bar above it. */
  readonly header: (route: Route<N>, session: Session) => ReactNode;
  /** How far below its bar a notice stands, where the newest or what is pressed is at the bottom. */
  readonly noticeTop?: number;
  /**
   * Above the shown screen, unless there is only one of its kind, or it takes the place of a shown one of its kind. A form
   * opens anew: it does not stay below as well.
   */
  readonly opens?: 'Once' | 'InPlace' | 'Anew';
  /** For each that has left the stack, as soon as none there shows the same thing any more. */
  readonly release?: (route: Route<N>, session: Session) => Action;
}
/** The rows of some screens, each under the name of its route. */
export type ScreenRows = { readonly [N in RouteName]?: ScreenRow<N> };

const notShown = Symbol('The screen is not shown');
/** Ends the preparation of a screen that cannot be shown. It has told the user why. */
export const stayHere = Effect.fail(notShown);
