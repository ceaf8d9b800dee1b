import { CounterDrawerButton } from './CounterDrawerButton';
import { MainScreenNavBar, NavBarTitle } from './MainScreenNavBar';

interface Props {
  readonly leading?: 'back' | 'menu';
  readonly title?: string | undefined;
}

/** The bar of a screen that needs no more than its title. */
export const TitleNavBar = ({ leading = 'back', title = '' }: Props) => (
  <MainScreenNavBar leading={leading}>
    <NavBarTitle>{title}</NavBarTitle>
    <CounterDrawerButton />
  </MainScreenNavBar>
);
