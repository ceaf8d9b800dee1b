import { StyleSheet, Text } from 'react-native';
import type { Action } from '../../ui/framework/component';
import { TouchableOpacity } from '../../ui/native/TouchableOpacity';
import { Colors } from '../../ui/style/Colors';
import { Dimensions } from '../../ui/style/Dimensions';
import { FontSize } from '../../ui/style/FontSize';

interface Props {
  readonly title: string;
  readonly disabled?: boolean;
  /** For the less likely choice. */
  readonly quiet?: true;
  readonly onPress: () => Action;
}

/** A button of full width. The common one is made for white screens: here it would shine while it is disabled. */
export const LoginButton = ({ title, disabled = false, quiet, onPress }: Props) => (
  <TouchableOpacity
    oneAtATime
    disabled={disabled}
    onPress={onPress}
    style={[styles.button, quiet && styles.quiet, disabled && styles.disabled]}
  >
    <Text style={styles.title}>{title}</Text>
  </TouchableOpacity>
);

const styles = StyleSheet.create({
  button: {
    minHeight: Dimensions.space48,
    padding: Dimensions.space8,
    borderRadius: Dimensions.space4,
    backgroundColor: Colors.blue,
    alignItems: 'center',
    justifyContent: 'center',
  },
  quiet: { backgroundColor: Colors.grayDark },
  disabled: { opacity: 0.4 },
  title: { color: Colors.white, fontSize: FontSize.size16, fontWeight: '600' },
});
