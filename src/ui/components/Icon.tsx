import { type StyleProp, StyleSheet, Text, type TextStyle } from 'react-native';
import { Pure } from '../framework/kinds';
import type { Icons } from '../style/Icons';

export interface Icon {
  readonly glyph: Icons;
  /** The icon's meaning. Omit it if text beside the icon has the same meaning, so that screen readers skip the icon. */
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

// The icon font has no bold face, and a synthesized one looks smeared.
const styles = StyleSheet.create({ font: { fontFamily: 'icomoon', fontWeight: 'normal' } });
