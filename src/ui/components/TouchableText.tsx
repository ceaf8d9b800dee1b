import { type StyleProp, StyleSheet, Text, type TextStyle, type ViewStyle } from 'react-native';
import { PropsAndSignal } from '../framework/kinds';
import { TouchableOpacity } from '../native/TouchableOpacity';
import { Container } from '../style/Container';
import { Dimensions } from '../style/Dimensions';
import { FontSize } from '../style/FontSize';

export interface TouchableText {
  readonly text: string;
  readonly textStyle?: StyleProp<TextStyle>;
  readonly touchStyle?: StyleProp<ViewStyle>;
}
/** The event includes the button's text, so that several buttons can share a handler. */
interface TouchableTextPressed {
  readonly text: string;
}

/** A button that consists only of text. */
export const TouchableText = PropsAndSignal<TouchableText, TouchableTextPressed>()({
  displayName: 'TouchableText',
  render: ({ props: { text, textStyle, touchStyle }, send }) => (
    <TouchableOpacity onPress={() => send({ text })} style={[Container.centered, styles.touch, touchStyle]}>
      <Text style={[styles.text, textStyle]}>{text}</Text>
    </TouchableOpacity>
  ),
});

const styles = StyleSheet.create({
  text: { fontSize: FontSize.size16, textAlign: 'center' },
  touch: { paddingHorizontal: Dimensions.space16, minHeight: Dimensions.minTouchSize },
});
