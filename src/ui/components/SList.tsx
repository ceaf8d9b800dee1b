import type { ComponentClass } from 'react';
import type { PagesState } from '../../core/Pages';
import type { Props, Signal } from '../framework/component';
import { PropsAndSignal } from '../framework/kinds';
import { List } from '../native/list/List';
import type { ListPlaceholder } from '../native/list/ListPlaceholder';

export interface ListData<Item> extends Pick<List<Item>, 'label' | 'dark' | 'searchText' | 'isOutdated'> {
  readonly items: readonly Item[];
  readonly pages?: PagesState;
  readonly empty?: ListPlaceholder;
  /** When this value changes, the list scrolls back to the top, or to the end with `newestLast`. */
  readonly scrollResetKey?: unknown;
}

export type SListEvent<E = never> =
  | { readonly __tpe: 'SLEndReached' }
  /** An event that was sent by a row. */
  | { readonly __tpe: 'SLEventSeen'; readonly event: E };

/** How a list identifies and shows the items of one kind. */
interface Kind<Item, E> extends Pick<List<Item>, 'recycleRows' | 'rowHeight' | 'newestLast' | 'getAnnouncement'> {
  readonly row: ComponentClass<Props<Item, E>>;
  readonly key: (item: Item) => string;
}

/**
 * Makes a list component for one kind of row. Each row gets the fields of its item as properties, and renders again
 * only when its own item changes. Call this once per kind, outside of components.
 */
export const SList = <Item extends object, E = never>({ row, key, ...kind }: Kind<Item, E>) => {
  const Row = row as unknown as ComponentClass<Item & { readonly signal: Signal<E> }>;
  return PropsAndSignal<ListData<Item>, SListEvent<E>>()({
    displayName: 'SList',
    render: ({ props: { items, ...list }, send }) => (
      <List
        {...kind}
        {...list}
        rows={items}
        keyOf={key}
        renderRow={(item) => <Row {...item} signal={(event) => send({ __tpe: 'SLEventSeen', event })} />}
        onLoadMore={() => send({ __tpe: 'SLEndReached' })}
      />
    ),
  });
};
