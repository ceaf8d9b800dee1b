import { StyleSheet, Text, View } from 'react-native';
import type { Action } from '../framework/component';
import { TouchableOpacity } from '../native/TouchableOpacity';
import { Colors } from '../style/Colors';
import { Dimensions } from '../style/Dimensions';
import { FontSize } from '../style/FontSize';
import { Icons } from '../style/Icons';
import { Icon } from './Icon';

interface ActiveFilter {
  /** What is left out, or looked for. Without it, nothing is filtered. */
  readonly text: string | undefined;
  /** What a press does, in words. */
  readonly clearLabel: string;
  readonly clear: () => Action;
}

/** Stands above a list that does not show everything, and says why. A press takes a filter away. */
export const ActiveFilters = ({ filters }: { readonly filters: readonly ActiveFilter[] }) => {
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
    minHeight: Dimensions.target,
    flexShrink: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: Dimensions.space4,
  },
  text: { flexShrink: 1, color: Colors.grayBlack, fontSize: FontSize.size14 },
  icon: { color: Colors.grayBlack, fontSize: FontSize.size20 },
});
