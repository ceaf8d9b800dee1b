import { type ComponentClass, createRef } from 'react';
import type { SectionList as HostList, StyleProp, ViewStyle } from 'react-native';
import { Effect } from '../../effect';
import type { Props, Signal } from '../framework/component';
import { StateAndSignal } from '../framework/kinds';
import { QvLoader } from '../native/QvLoader';
import { SectionList } from '../native/SectionList';

export interface ListData<Item> {
  readonly items: readonly Item[];
  readonly contentStyle?: StyleProp<ViewStyle>;
  /** More items are on their way. */
  readonly loading?: boolean;
  /** Every change that comes with it leads back to the first item. */
  readonly scrollToTop?: boolean;
}

export type SListEvent<E = never> =
  | { readonly __tpe: 'SLEndReached' }
  /** What a row has sent. */
  | { readonly __tpe: 'SLEventSeen'; readonly event: E };

interface Kind<Item, E> {
  readonly row: ComponentClass<Props<Item, E>>;
  readonly key: (item: Item) => string;
  /** How far from the end more are asked for, in heights of the list. */
  readonly endThreshold?: number;
  /** The first item stands at the bottom. */
  readonly inverted?: boolean;
}

/**
 * Makes a list of one kind of rows, whose properties are the items. Each use makes its own, once.
 * A row draws again only when its own item changes.
 */
export const SList = <Item extends object, E = never>({
  row,
  key,
  endThreshold = 0.9,
  inverted = false,
}: Kind<Item, E>) => {
  const Row = row as unknown as ComponentClass<Item & { readonly signal: Signal<E> }>;
  return StateAndSignal<ListData<Item>, SListEvent<E>>()({
    displayName: 'ListData',
    initialState: () => ({ list: createRef<HostList<Item, { readonly meta: undefined }>>() }),
    render: ({ props: { items, contentStyle, loading }, state, send }) => (
      <SectionList
        ref={state.list}
        sections={[{ meta: undefined, data: items }]}
        renderItem={({ item }) => <Row {...item} signal={(event) => send({ __tpe: 'SLEventSeen', event })} />}
        keyExtractor={key}
        renderSectionFooter={() => (loading ? <QvLoader {...QvLoader.blue} /> : null)}
        inverted={inverted}
        onEndReached={() => send({ __tpe: 'SLEndReached' })}
        onEndReachedThreshold={endThreshold}
        // A list that is not laid out yet is at its top.
        onScrollToIndexFailed={() => {}}
        contentContainerStyle={contentStyle}
      />
    ),
    onReceiveProps: ({ props, state }) =>
      props.scrollToTop
        ? Effect.sync(() =>
            state.list.current?.scrollToLocation({ sectionIndex: 0, itemIndex: 0, viewPosition: 0, animated: false }),
          )
        : Effect.void,
  });
};
