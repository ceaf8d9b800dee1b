import type { ComponentProps } from 'react';
import { StyleSheet, Text } from 'react-native';
import { Icon } from '../../ui/components/Icon';
import { TouchableOpacity } from '../../ui/native/TouchableOpacity';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { FontSize } from '../../ui/style/FontSize';
import type { Icons } from '../../ui/style/Icons';

interface Props extends ComponentProps<typeof TouchableOpacity> {
  readonly glyph: Icons;
  /** Colour of the icon. By default, the icon has the colour of the text. */
  readonly color?: string;
  readonly name: string;
  readonly duration?: string;
  /** Whether this row is the user's current section or state. */
  readonly current?: boolean;
}

/** A row of the menu, such as a section of the app, an unsent form, or a state that the user can choose. */
export const MenuRow = ({ glyph, color, name, duration, current = false, ...props }: Props) => {
  const text = [styles.text, current && styles.current];
  return (
    <TouchableOpacity ignoreWhileBusy {...props} style={[Container.row, styles.row]}>
      <Icon glyph={glyph} style={[text, styles.icon, color !== undefined && { color }]} />
      <Text numberOfLines={2} style={[text, styles.name]}>
        {name}
      </Text>
      {duration !== undefined && <Text style={[text, styles.duration]}>{duration}</Text>}
    </TouchableOpacity>
  );
};

const styles = StyleSheet.create({
  row: { minHeight: Dimensions.space48, paddingHorizontal: Dimensions.standard },
  text: { color: Colors.grayLight, fontSize: FontSize.size16 },
  current: { color: Colors.white, fontWeight: 'bold' },
  // As wide as the user's avatar at the bottom of the menu, so that the texts are aligned.
  icon: { width: 30, marginRight: Dimensions.space8, fontSize: FontSize.size24, textAlign: 'center' },
  name: { flex: 1 },
  duration: { marginLeft: Dimensions.space8 },
});
