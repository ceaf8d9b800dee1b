import type { ComponentProps } from 'react';
import { StyleSheet, Text } from 'react-native';
import { Colors } from '../style/Colors';
import { Dimensions } from '../style/Dimensions';
import { FontSize } from '../style/FontSize';
import { TouchableOpacity } from './TouchableOpacity';

type Props = Pick<ComponentProps<typeof TouchableOpacity>, 'onPress' | 'disabled'> & {
  readonly title: string;
  readonly color?: string;
};

/** Ignores presses while the action of the last one runs. */
export const Button = ({ title, color = Colors.green, disabled = false, onPress }: Props) => (
  <TouchableOpacity
    oneAtATime
    disabled={disabled}
    onPress={onPress}
    style={[styles.button, { backgroundColor: disabled ? Colors.grayUltraLight : color }]}
  >
    <Text numberOfLines={1} style={[styles.title, disabled && styles.disabled]}>
      {title}
    </Text>
  </TouchableOpacity>
);

const styles = StyleSheet.create({
  button: {
    minHeight: Dimensions.space48,
    paddingHorizontal: Dimensions.space16,
    borderRadius: Dimensions.space4,
    alignItems: 'center',
    justifyContent: 'center',
  },
  title: { color: Colors.white, fontSize: FontSize.size16, fontWeight: '600' },
  disabled: { color: Colors.gray },
});
