import type { ComponentProps } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { TouchableOpacity } from '../../native/TouchableOpacity';
import { Colors } from '../../style/Colors';
import { Container } from '../../style/Container';
import { Dimensions } from '../../style/Dimensions';
import { FontSize } from '../../style/FontSize';
import type { Icons } from '../../style/Icons';
import { Icon } from '../Icon';

interface Props extends Omit<ComponentProps<typeof TouchableOpacity>, 'children' | 'style'> {
  readonly 'aria-label': string;
  readonly glyph: Icons;
  readonly color?: string;
  readonly backgroundColor?: string;
  /** Text below the button. A button with a caption is larger. */
  readonly caption?: string;
  readonly captionColor?: string;
}

/** A round button with an icon, for the controls of a call. */
export const RoundButton = ({
  glyph,
  color = Colors.grayUltraDark,
  backgroundColor = Colors.grayBackground,
  caption,
  captionColor,
  ...props
}: Props) => {
  const [padding, fontSize] = caption ? [Dimensions.space16, FontSize.size32] : [Dimensions.space8, FontSize.size24];
  return (
    <View style={Container.centered}>
      <TouchableOpacity {...props} style={[Container.centered, styles.button, { padding, backgroundColor }]}>
        <Icon glyph={glyph} style={{ color, fontSize, lineHeight: fontSize }} />
      </TouchableOpacity>
      {caption && (
        // Hidden from screen readers, which have already read the button's label.
        <Text aria-hidden style={[styles.caption, { color: captionColor }]}>
          {caption}
        </Text>
      )}
    </View>
  );
};

const styles = StyleSheet.create({
  button: {
    minWidth: Dimensions.minTouchSize,
    minHeight: Dimensions.minTouchSize,
    borderRadius: Dimensions.space48,
    borderWidth: Dimensions.space1,
    borderColor: Colors.grayLight,
  },
  caption: { marginTop: Dimensions.space8, textAlign: 'center' },
});
