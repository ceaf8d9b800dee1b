import { PropsAndSignal } from '../../framework/kinds';
import { SearchBar } from './SearchBar';

export interface NavBarSearch {
  readonly title: string;
  readonly searchText?: string | undefined;
  readonly searchShown: boolean;
  /** Sends the text only when the user presses the keyboard's search key, instead of on each change. */
  readonly submitOnly?: boolean;
}
export type NavBarSearchEvent =
  | { readonly __tpe: 'NavBarChanged'; readonly text?: string }
  | { readonly __tpe: 'NavBarShowSearch' }
  | { readonly __tpe: 'NavBarHideSearch' };

/** A screen title that turns into a search field. The parent holds the text, and opens and closes the field. */
export const NavBarSearch = PropsAndSignal<NavBarSearch, NavBarSearchEvent>()({
  displayName: 'NavBarSearch',
  render: ({ props: { title, searchText, searchShown, submitOnly = false }, send }) => {
    const sendChange = (typed: { readonly text?: string }) => send({ __tpe: 'NavBarChanged', ...typed });
    return (
      <SearchBar
        title={title}
        shown={searchShown}
        text={searchText}
        onShow={() => send({ __tpe: 'NavBarShowSearch' })}
        onHide={() => send({ __tpe: 'NavBarHideSearch' })}
        onChange={submitOnly ? undefined : sendChange}
        onSubmit={submitOnly ? sendChange : undefined}
      />
    );
  },
});
