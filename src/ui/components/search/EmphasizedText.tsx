import { type StyleProp, StyleSheet, Text, type TextStyle } from 'react-native';
import { Pure } from '../../framework/kinds';
import { Hyperlink } from '../../native/Hyperlink';

export interface EmphasizedText {
  readonly text: string;
  readonly emphasis?: string | undefined;
  readonly style?: StyleProp<TextStyle>;
}

/** Splits `text` at the occurrences of `searched`, ignoring case. The parts with odd indices are the occurrences. */
const splitAtMatches = (text: string, searched = ''): readonly string[] => {
  const pattern = searched.trim().replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');
  return pattern ? text.trim().split(new RegExp(`(${pattern})`, 'i')) : [text];
};

/** Returns a function that renders characters `from` to `to` of the joined parts, with the occurrences in bold. */
const makeRangeRenderer = (parts: readonly string[]) => (from: number, to: number) => {
  let end = 0;
  return parts.map((part, index) => {
    const start = end;
    end += part.length;
    const drawn = part.slice(Math.max(0, from - start), Math.max(0, to - start));
    if (index % 2 === 0 || !drawn) return drawn;
    return (
      <Text key={start} style={styles.bold}>
        {drawn}
      </Text>
    );
  });
};

/** Text with clickable links, in which every occurrence of `emphasis` is bold. */
export const EmphasizedText = Pure<EmphasizedText>()({
  displayName: 'EmphasizedText',
  render: ({ props: { text, emphasis, style } }) => {
    const parts = splitAtMatches(text, emphasis);
    return (
      <Hyperlink selectable style={style} renderRange={makeRangeRenderer(parts)}>
        {parts.join('')}
      </Hyperlink>
    );
  },
});

const styles = StyleSheet.create({ bold: { fontWeight: 'bold' } });
