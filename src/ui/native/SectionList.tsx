import type { ComponentProps, Ref } from 'react';
import { SectionList as HostList, type SectionListProps } from 'react-native';
import { type Acting, withActions } from './withActions';

const Host = withActions(HostList, 'onEndReached');

export interface Section<Item, Meta = undefined> {
  readonly meta: Meta;
  readonly data: readonly Item[];
}
type Props<Item, Meta> = Acting<SectionListProps<Item, { readonly meta: Meta }>, 'onEndReached'> & {
  readonly ref?: Ref<HostList<Item, { readonly meta: Meta }>>;
};

/** Draws only the rows near the visible part. A row that is a component draws again only when its properties change. */
export const SectionList = <Item, Meta = undefined>(props: Props<Item, Meta>) => (
  <Host initialNumToRender={50} {...(props as unknown as ComponentProps<typeof Host>)} />
);
