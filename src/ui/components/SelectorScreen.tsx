import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { byText } from '../../core/byText';
import { withMember } from '../../core/change';
import { same } from '../../core/same';
import { PropsAndSignal } from '../framework/kinds';
import { Labels } from '../labels/Labels';
import { Button } from '../native/Button';
import { List } from '../native/List';
import type { ListFace } from '../native/ListFace';
import { Colors } from '../style/Colors';
import { Container } from '../style/Container';
import { FixedHeightContainer } from './FixedHeightContainer';
import { Footer } from './Footer';

export interface SelectorScreenData<K, Item> {
  /** In any order. */
  readonly items: readonly Item[];
  /** All that are chosen, if there can be several: they are confirmed with a button. */
  readonly selected?: ReadonlySet<K>;
  readonly confirmLabel?: string;
  /** Nothing cannot be confirmed. */
  readonly requireSelection?: boolean;
  /** Which one is chosen, if there can be only one. */
  readonly chosen?: K | undefined;
  /** Names the choice of none, which then stands first. */
  readonly emptyLabel?: string;
  /** For when there are no items. */
  readonly empty?: ListFace;
  /** By what the items were found. */
  readonly searchText?: string | undefined;
}

export type SelectorScreenEvent<K> =
  | { readonly __tpe: 'SelectedSingle'; readonly key: K }
  /** All that are chosen now. */
  | { readonly __tpe: 'SelectedMultiple'; readonly keys: ReadonlySet<K> }
  | { readonly __tpe: 'SelectedEmpty' }
  | { readonly __tpe: 'SelectedConfirmed' };

interface Kind<K, Item> {
  readonly key: (item: Item) => K;
  readonly text: (item: Item) => string;
  /** By what the rows are ordered, if not by their texts. */
  readonly sortBy?: (item: Item) => string;
  /** Stands in front of the text. */
  readonly mark?: (item: Item) => ReactNode;
}

/**
 * Makes a screen on which one or several things of a kind are chosen. Each use makes its own, once. It only tells what
 * is pressed; whoever opened it keeps the choice.
 */
export const SelectorScreen = <K extends string | readonly string[], Item>({
  key,
  text,
  sortBy = text,
  mark,
}: Kind<K, Item>) => {
  interface Row {
    readonly id: string;
    readonly text: string;
    readonly checked: boolean;
    readonly item?: Item;
  }
  const inOrder = byText(sortBy);
  const pressed = ({ selected }: SelectorScreenData<K, Item>, item?: Item): SelectorScreenEvent<K> => {
    if (item === undefined) return { __tpe: 'SelectedEmpty' };
    const own = key(item);
    return selected
      ? { __tpe: 'SelectedMultiple', keys: withMember(selected, own, !selected.has(own)) }
      : { __tpe: 'SelectedSingle', key: own };
  };

  return PropsAndSignal<SelectorScreenData<K, Item>, SelectorScreenEvent<K>>()({
    displayName: 'SelectorScreen',
    render: (screen) => {
      const { send } = screen;
      const { items, selected, confirmLabel = '', requireSelection = false, chosen, emptyLabel } = screen.props;
      const { empty, searchText } = screen.props;
      const rows = [...items].sort(inOrder).map((item): Row => {
        const own = key(item);
        return { id: String(own), text: text(item), checked: selected ? selected.has(own) : same(chosen, own), item };
      });
      if (emptyLabel !== undefined && !selected) {
        rows.unshift({ id: '', text: emptyLabel, checked: chosen === undefined });
      }
      const missing = requireSelection && selected?.size === 0;
      return (
        <View style={Container.screenGray}>
          <List
            rows={rows}
            keyOf={({ id }) => id}
            startAt={rows.findIndex(({ checked }) => checked)}
            draw={(row) => (
              <FixedHeightContainer
                text={row.text}
                checked={row.checked}
                {...(!selected && { role: 'radio' })}
                signal={() => send(pressed(screen.props, row.item))}
              >
                {row.item !== undefined && mark?.(row.item)}
              </FixedHeightContainer>
            )}
            searchText={searchText}
            {...(empty && { empty })}
          />
          {selected && (
            <Footer>
              {/* Keeps its room, so that the button stays where it is. */}
              {requireSelection && <Text style={styles.hint}>{missing ? Labels.list.chooseOne : ' '}</Text>}
              <Button title={confirmLabel} disabled={missing} onPress={() => send({ __tpe: 'SelectedConfirmed' })} />
            </Footer>
          )}
        </View>
      );
    },
  });
};

const styles = StyleSheet.create({ hint: { color: Colors.grayDark, textAlign: 'center' } });
