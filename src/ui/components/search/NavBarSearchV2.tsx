import { Effect } from '../../../effect';
import { StateAndSignal } from '../../framework/kinds';
import { SearchBar } from './SearchBar';

export interface NavBarSearchV2 {
  readonly title: string;
  readonly searchText?: string | undefined;
}
type NavBarSearchV2Event =
  { readonly __tpe: 'NavBarV2Changed'; readonly text?: string } | { readonly __tpe: 'NavBarV2Submit' };

/** A screen title that turns into a search field when pressed. The parent holds only the text. */
export const NavBarSearchV2 = StateAndSignal<NavBarSearchV2, NavBarSearchV2Event>()({
  displayName: 'NavBarSearchV2',
  initialState: ({ searchText }) => ({ shown: searchText !== undefined }),
  render: ({ props: { title, searchText }, state, send, modifyState }) => (
    <SearchBar
      title={title}
      shown={state.shown}
      text={searchText}
      onShow={() => modifyState(() => ({ shown: true }))}
      onHide={() =>
        Effect.andThen(
          send({ __tpe: 'NavBarV2Changed' }),
          modifyState(() => ({ shown: false })),
        )
      }
      onChange={(text) => send({ __tpe: 'NavBarV2Changed', ...text })}
      onSubmit={() => send({ __tpe: 'NavBarV2Submit' })}
    />
  ),
});
