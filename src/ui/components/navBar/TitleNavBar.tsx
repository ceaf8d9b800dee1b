import { CounterDrawerButton } from './CounterDrawerButton';
import { MainScreenNavBar, NavBarTitle } from './MainScreenNavBar';

interface Props {
  readonly leading?: 'back' | 'menu';
  readonly title?: string | undefined;
  readonly isVisuallyHidden?: boolean;
}

/** The navigation bar of a screen that needs only a title. */
export const TitleNavBar = ({ leading = 'back', title = '', isVisuallyHidden = false }: Props) => (
  <MainScreenNavBar leading={leading}>
    <NavBarTitle isVisuallyHidden={isVisuallyHidden}>{title}</NavBarTitle>
    <CounterDrawerButton />
  </MainScreenNavBar>
);
