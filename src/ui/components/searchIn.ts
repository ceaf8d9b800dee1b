import { change } from '../../core/change';
import type { NavBarSearchEvent } from './NavBarSearch';

/** The state of a `NavBarSearch`. */
export interface Search {
  readonly searchText?: string;
  readonly searchOpen: boolean;
}

const changes = (event: NavBarSearchEvent) => {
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
export const searchIn =
  (event: NavBarSearchEvent) =>
  <S extends Search>(state: S): S =>
    change<Search>(state, changes(event)) as S;

/** Clears the search text and closes the search field. */
export const withoutSearch = searchIn({ __tpe: 'NavBarHideSearch' });
