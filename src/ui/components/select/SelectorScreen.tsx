import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { withMember } from '../../../core/change';
import { compareByText } from '../../../core/compareByText';
import { isDeepEqual } from '../../../core/isDeepEqual';
import { PropsAndSignal } from '../../framework/kinds';
import { Labels } from '../../labels/Labels';
import { Button } from '../../native/Button';
import { List } from '../../native/list/List';
import type { ListPlaceholder } from '../../native/list/ListPlaceholder';
import { Colors } from '../../style/Colors';
import { Container } from '../../style/Container';
import { FixedHeightContainer } from '../FixedHeightContainer';
import { Footer } from '../Footer';

export interface SelectorScreenData<K, Item> {
  /** The items to choose from. The screen sorts them. */
  readonly items: readonly Item[];
  /** The selected items, if several can be selected. The screen then has a button to confirm the selection. */
  readonly selected?: ReadonlySet<K>;
  readonly confirmLabel?: string;
  /** Disables the confirm button while no item is selected. */
  readonly requireSelection?: boolean;
  /** The selected item, if only one can be selected. */
  readonly selectedKey?: K | undefined;
  /** The text of an additional first row that selects no item, such as "Task assigned to me". */
  readonly emptyLabel?: string;
  /** Shown if there are no items. */
  readonly empty?: ListPlaceholder;
  /** The search text that `items` were found with. */
  readonly searchText?: string | undefined;
}

export type SelectorScreenEvent<K> =
  | { readonly __tpe: 'SelectedSingle'; readonly key: K }
  /** `keys` is the complete new selection. */
  | { readonly __tpe: 'SelectedMultiple'; readonly keys: ReadonlySet<K> }
  | { readonly __tpe: 'SelectedEmpty' }
  | { readonly __tpe: 'SelectedConfirmed' };

/** How to identify, sort and show the items of one kind. */
interface Kind<K, Item> {
  readonly key: (item: Item) => K;
  readonly text: (item: Item) => string;
  /** Returns the text to sort an item by. The default is `text`. */
  readonly sortBy?: (item: Item) => string;
  /** Renders a symbol before the text. */
  readonly renderSymbol?: (item: Item) => ReactNode;
}

/**
 * Makes a screen component for selecting one or several items of a kind. Call it once per kind, outside of components.
 * The screen only sends what was pressed, and the parent holds the selection.
 */
export const SelectorScreen = <K extends string | readonly string[], Item>({
  key,
  text,
  sortBy = text,
  renderSymbol,
}: Kind<K, Item>) => {
  interface Row {
    readonly id: string;
    readonly text: string;
    readonly checked: boolean;
    readonly item?: Item;
  }
  const compareItems = compareByText(sortBy);
  const makePressEvent = ({ selected }: SelectorScreenData<K, Item>, item?: Item): SelectorScreenEvent<K> => {
    if (item === undefined) return { __tpe: 'SelectedEmpty' };
    const itemKey = key(item);
    return selected
      ? { __tpe: 'SelectedMultiple', keys: withMember(selected, itemKey, !selected.has(itemKey)) }
      : { __tpe: 'SelectedSingle', key: itemKey };
  };

  return PropsAndSignal<SelectorScreenData<K, Item>, SelectorScreenEvent<K>>()({
    displayName: 'SelectorScreen',
    render: (screen) => {
      const { send } = screen;
      const { items, selected, confirmLabel = '', requireSelection = false, selectedKey, emptyLabel } = screen.props;
      const { empty, searchText } = screen.props;
      const rows = [...items].sort(compareItems).map((item): Row => {
        const itemKey = key(item);
        return {
          id: String(itemKey),
          text: text(item),
          checked: selected ? selected.has(itemKey) : isDeepEqual(selectedKey, itemKey),
          item,
        };
      });
      if (emptyLabel !== undefined && !selected) {
        rows.unshift({ id: '', text: emptyLabel, checked: selectedKey === undefined });
      }
      const isSelectionMissing = requireSelection && selected?.size === 0;
      return (
        <View style={Container.screenGray}>
          <List
            rows={rows}
            keyOf={({ id }) => id}
            initialIndex={rows.findIndex(({ checked }) => checked)}
            renderRow={(row) => (
              <FixedHeightContainer
                text={row.text}
                checked={row.checked}
                {...(!selected && { role: 'radio' })}
                signal={() => send(makePressEvent(screen.props, row.item))}
              >
                {row.item !== undefined && renderSymbol?.(row.item)}
              </FixedHeightContainer>
            )}
            searchText={searchText}
            {...(empty && { empty })}
          />
          {selected && (
            <Footer>
              {/* Takes up space even without text, so that the button does not move. */}
              {requireSelection && <Text style={styles.hint}>{isSelectionMissing ? Labels.list.chooseOne : ' '}</Text>}
              <Button
                title={confirmLabel}
                disabled={isSelectionMissing}
                onPress={() => send({ __tpe: 'SelectedConfirmed' })}
              />
            </Footer>
          )}
        </View>
      );
    },
  });
};

const styles = StyleSheet.create({ hint: { color: Colors.grayDark, textAlign: 'center' } });
