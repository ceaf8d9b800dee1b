import { StyleSheet, Text, View } from 'react-native';
import type { Action } from '../../framework/component';
import { TouchableOpacity } from '../../native/TouchableOpacity';
import { Colors } from '../../style/Colors';
import { Dimensions } from '../../style/Dimensions';
import { FontSize } from '../../style/FontSize';
import { Icons } from '../../style/Icons';
import { Icon } from '../Icon';

interface ListFilter {
  /** What the list is filtered by, such as a search text. Undefined if this filter is not active. */
  readonly text: string | undefined;
  /** Tells screen readers what pressing the filter does. */
  readonly clearLabel: string;
  readonly clear: () => Action;
}

/** The bar above a filtered list, which names the active filters. A press on a filter clears it. */
export const ActiveFilters = ({ filters }: { readonly filters: readonly ListFilter[] }) => {
  const active = filters.filter(({ text }) => text);
  return (
    active.length > 0 && (
      <View style={styles.bar}>
        {active.map(({ text, clearLabel, clear }) => (
          <TouchableOpacity
            key={clearLabel}
            aria-label={`${text}: ${clearLabel}`}
            onPress={clear}
            style={styles.filter}
          >
            <Text numberOfLines={1} style={styles.text}>
              {text}
            </Text>
            <Icon glyph={Icons.close} style={styles.icon} />
          </TouchableOpacity>
        ))}
      </View>
    )
  );
};

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    gap: Dimensions.space16,
    paddingHorizontal: Dimensions.standard,
    backgroundColor: Colors.greenUltraLight,
  },
  filter: {
    minHeight: Dimensions.minTouchSize,
    flexShrink: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: Dimensions.space4,
  },
  text: { flexShrink: 1, color: Colors.grayBlack, fontSize: FontSize.size14 },
  icon: { color: Colors.grayBlack, fontSize: FontSize.size20 },
});
