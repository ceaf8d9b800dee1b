import type { ReactNode } from 'react';

/** Which of the tabs is shown, and the key of each. */
export interface TabState {
  readonly index: number;
  readonly routes: readonly string[];
}

/** What phones and browsers show as tabs. */
export interface Tabs {
  readonly navigationState: TabState;
  readonly renderScene: (route: string) => ReactNode;
  readonly swipeEnabled?: boolean;
  /** Draws a tab only once it is shown. */
  readonly lazy?: boolean;
  /** The bar above the tabs. */
  readonly children: ReactNode;
}
