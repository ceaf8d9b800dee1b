import { change } from '../../core/change';
import type { NavBarSearchEvent } from './NavBarSearch';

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

/** What the search in a screen's bar makes of the part of the state that keeps it. */
export const searchIn =
  (event: NavBarSearchEvent) =>
  <S extends Search>(state: S): S =>
    change<Search>(state, changes(event)) as S;

/** Nothing is searched for any more, and the field for it is closed. */
export const withoutSearch = searchIn({ __tpe: 'NavBarHideSearch' });
