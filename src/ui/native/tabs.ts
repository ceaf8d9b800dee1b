import type { ReactNode } from 'react';

/** The keys of all tabs, and the index of the selected one. */
export interface TabState {
  readonly index: number;
  readonly routes: readonly string[];
}

/** The properties of `TabView`, which differs between phones and browsers. */
export interface TabViewProps {
  readonly navigationState: TabState;
  readonly renderScene: (route: string) => ReactNode;
  readonly swipeEnabled?: boolean;
  /** Renders a tab only when it is first shown. */
  readonly lazy?: boolean;
  /** The bar above the tabs. */
  readonly children: ReactNode;
}

/** Returns the index of the tab that a swipe selects. Undefined if there is no further tab, so that a drawer can open. */
export const findTabAfterSwipe = (
  { navigationState: { index, routes }, swipeEnabled = true }: TabViewProps,
  distance: number,
): number | undefined => {
  const to = index - Math.sign(distance);
  return swipeEnabled && to !== index && routes[to] ? to : undefined;
};
