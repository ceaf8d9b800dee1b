import { type StyleProp, StyleSheet, Text, type TextStyle } from 'react-native';
import { Pure } from '../framework/kinds';
import type { Icons } from '../style/Icons';

export interface Icon {
  readonly glyph: Icons;
  /** What it tells, unless a text beside it says so. Without it, screen readers pass over the icon. */
  readonly 'aria-label'?: string | undefined;
  readonly style?: StyleProp<TextStyle>;
}

export const Icon = Pure<Icon>()({
  displayName: 'Icon',
  render: ({ props: { glyph, style, ...props } }) => (
    <Text
      {...(props['aria-label'] ? { role: 'img', 'aria-label': props['aria-label'] } : { 'aria-hidden': true })}
      allowFontScaling={false}
      style={[style, styles.font]}
    >
      {glyph}
    </Text>
  ),
});

// The font has no bold letters, and what is made of the others is smeared.
const styles = StyleSheet.create({ font: { fontFamily: 'icomoon', fontWeight: 'normal' } });
