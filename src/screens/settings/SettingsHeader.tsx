import { CounterDrawerButton, MainScreenNavBar, NavBarTitle } from '../../ui/components/MainScreenNavBar';
import { Labels } from '../../ui/labels/Labels';

export const SettingsHeader = () => (
  <MainScreenNavBar leading="menu">
    <NavBarTitle>{Labels.navigation.settings}</NavBarTitle>
    <CounterDrawerButton />
  </MainScreenNavBar>
);
