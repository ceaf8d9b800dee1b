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
