import { CounterDrawerButton, MainScreenNavBar } from '../../ui/components/MainScreenNavBar';
import { NavBarSearch, type NavBarSearchEvent } from '../../ui/components/NavBarSearch';
import type { Signal } from '../../ui/framework/component';
import { useSessionState } from '../../ui/framework/useSessionState';
import { Labels } from '../../ui/labels/Labels';

interface Props {
  readonly signal: Signal<NavBarSearchEvent>;
}

export const TeamHeader = ({ signal }: Props) => {
  const { searchText, searchOpen } = useSessionState(({ teamFilter }) => teamFilter);
  return (
    <MainScreenNavBar leading="menu">
      <NavBarSearch title={Labels.navigation.team} searchText={searchText} searchShown={searchOpen} signal={signal} />
      <CounterDrawerButton />
    </MainScreenNavBar>
  );
};
