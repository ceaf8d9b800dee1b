import type { ComponentProps } from 'react';
import type { MainScreenState } from '../../../session/MainScreenState';
import { useSessionState } from '../../framework/useSessionState';
import { CounterDrawerButton } from '../navBar/CounterDrawerButton';
import { MainScreenNavBar } from '../navBar/MainScreenNavBar';
import type { SearchState } from './applySearchEvent';
import { NavBarSearch } from './NavBarSearch';

interface Props extends Pick<ComponentProps<typeof NavBarSearch>, 'title' | 'submitOnly' | 'signal'> {
  readonly leading: 'back' | 'menu';
  /** Returns the part of the state that holds the search of this screen. */
  readonly getSearch: (state: MainScreenState) => SearchState;
}

/** The navigation bar of a screen that has a search. */
export const SearchNavBar = ({ leading, getSearch, ...search }: Props) => {
  const { searchText, searchOpen } = useSessionState((state) => {
    const { searchText, searchOpen } = getSearch(state);
    return { searchText, searchOpen };
  });
  return (
    <MainScreenNavBar leading={leading}>
      <NavBarSearch {...search} searchText={searchText} searchShown={searchOpen} />
      <CounterDrawerButton />
    </MainScreenNavBar>
  );
};
