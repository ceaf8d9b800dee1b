import { StyleSheet, Text, View } from 'react-native';
import type { Signal } from '../framework/component';
import { Colors } from '../style/Colors';
import { Dimensions } from '../style/Dimensions';
import { FontSize } from '../style/FontSize';
import { TouchableOpacity } from './TouchableOpacity';

interface Props {
  readonly 'aria-label': string;
  readonly options: readonly string[];
  /** If undefined, no option is selected. */
  readonly selectedIndex?: number;
  readonly onSelection: Signal<number>;
}

/** A row of options, of which at most one is selected. */
export const SegmentedControls = ({ options, selectedIndex, onSelection, ...props }: Props) => (
  <View role="radiogroup" {...props} style={styles.row}>
    {options.map((option, index) => {
      const checked = index === selectedIndex;
      return (
        <TouchableOpacity
          key={option}
          role="radio"
          aria-checked={checked}
          onPress={() => onSelection(index)}
          style={[styles.option, index > 0 && styles.next, checked && styles.checked]}
        >
          <Text style={[styles.text, checked && styles.checkedText]}>{option}</Text>
        </TouchableOpacity>
      );
    })}
  </View>
);

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignSelf: 'stretch',
    borderWidth: Dimensions.space1,
    borderColor: Colors.green,
    borderRadius: Dimensions.space4,
    overflow: 'hidden',
  },
  option: {
    flex: 1,
    minHeight: Dimensions.minTouchSize,
    paddingHorizontal: Dimensions.space8,
    alignItems: 'center',
    justifyContent: 'center',
  },
  next: { borderLeftWidth: Dimensions.space1, borderColor: Colors.green },
  checked: { backgroundColor: Colors.green },
  text: { color: Colors.green, fontSize: FontSize.size16, textAlign: 'center' },
  checkedText: { color: Colors.white },
});
