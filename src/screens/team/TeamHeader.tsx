import { useContext } from 'react';
import { CounterDrawerButton, MainScreenNavBar } from '../../ui/components/MainScreenNavBar';
import { NavBarSearch, type NavBarSearchEvent } from '../../ui/components/NavBarSearch';
import type { Signal } from '../../ui/framework/component';
import { MainScreenContext } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';

interface Props {
  readonly signal: Signal<NavBarSearchEvent>;
}

export const TeamHeader = ({ signal }: Props) => {
  const { searchText, searchOpen } = useContext(MainScreenContext).teamFilter;
  return (
    <MainScreenNavBar leading="menu">
      <NavBarSearch title={Labels.navigation.team} searchText={searchText} searchShown={searchOpen} signal={signal} />
      <CounterDrawerButton />
    </MainScreenNavBar>
  );
};
