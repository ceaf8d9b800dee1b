import { type StyleProp, StyleSheet, Text, type TextStyle } from 'react-native';
import { Pure } from '../framework/kinds';
import type { Icons } from '../style/Icons';

export interface Icon {
  readonly glyph: Icons;
  readonly style?: StyleProp<TextStyle>;
}

/** Screen readers pass over it: what it stands beside, or in, has a name. */
export const Icon = Pure<Icon>()({
  displayName: 'Icon',
  render: ({ props: { glyph, style } }) => (
    <Text aria-hidden allowFontScaling={false} style={[style, styles.font]}>
      {glyph}
    </Text>
  ),
});

const styles = StyleSheet.create({ font: { fontFamily: 'icomoon' } });
