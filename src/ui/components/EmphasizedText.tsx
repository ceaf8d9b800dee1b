import { type StyleProp, StyleSheet, Text, type TextStyle } from 'react-native';
import { Pure } from '../framework/kinds';
import { Hyperlink } from '../native/Hyperlink';

export interface EmphasizedText {
  readonly text: string;
  readonly emphasis?: string | undefined;
  readonly style?: StyleProp<TextStyle>;
}

/** Every second part is an occurrence of the searched text, as it is written there. */
export const split = (text: string, searched = ''): readonly string[] => {
  const pattern = searched.trim().replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');
  return pattern ? text.trim().split(new RegExp(`(${pattern})`, 'i')) : [text];
};

/** A text with links, in which what was searched for is bold. */
export const EmphasizedText = Pure<EmphasizedText>()({
  displayName: 'EmphasizedText',
  render: ({ props: { text, emphasis, style } }) => (
    <Text style={style}>
      {split(text, emphasis).map((part, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the parts have nothing else
        <Hyperlink key={index} style={index % 2 === 1 && styles.bold}>
          {part}
        </Hyperlink>
      ))}
    </Text>
  ),
});

const styles = StyleSheet.create({ bold: { fontWeight: 'bold' } });
