import { CounterDrawerButton } from './CounterDrawerButton';
import { MainScreenNavBar, NavBarTitle } from './MainScreenNavBar';

interface Props {
  readonly leading?: 'back' | 'menu';
  readonly title?: string | undefined;
  readonly onlyHeard?: boolean;
}

/** The navigation bar of a screen that needs only a title. */
export const TitleNavBar = ({ leading = 'back', title = '', onlyHeard = false }: Props) => (
  <MainScreenNavBar leading={leading}>
    <NavBarTitle onlyHeard={onlyHeard}>{title}</NavBarTitle>
    <CounterDrawerButton />
  </MainScreenNavBar>
);
