import { change } from '../../../core/change';
import type { NavBarSearchEvent } from './NavBarSearch';

/** The state of a `NavBarSearch`. */
export interface SearchState {
  readonly searchText?: string;
  readonly searchOpen: boolean;
}

const getSearchChanges = (event: NavBarSearchEvent) => {
  switch (event.__tpe) {
    case 'NavBarChanged':
      return { searchText: event.text };
    case 'NavBarShowSearch':
      return { searchOpen: true };
    case 'NavBarHideSearch':
      return { searchText: undefined, searchOpen: false };
  }
};

/** Returns a function that applies an event of a `NavBarSearch` to the state of the search. */
export const applySearchEvent =
  (event: NavBarSearchEvent) =>
  <S extends SearchState>(state: S): S =>
    change<SearchState>(state, getSearchChanges(event)) as S;

/** Clears the search text and closes the search field. */
export const clearSearch = applySearchEvent({ __tpe: 'NavBarHideSearch' });
