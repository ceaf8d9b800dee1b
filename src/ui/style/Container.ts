import { StyleSheet, type ViewStyle } from 'react-native';
import { Colors } from './Colors';
import { Dimensions } from './Dimensions';
import { FontSize } from './FontSize';

const screen = { flex: 1, backgroundColor: Colors.white, alignSelf: 'stretch' } as const;
const inputRow = {
  backgroundColor: Colors.white,
  borderTopColor: Colors.grayLight,
  borderTopWidth: Dimensions.space1,
  flexDirection: 'row',
  justifyContent: 'space-between',
  alignItems: 'center',
  paddingHorizontal: Dimensions.standard,
} as const;

/** Styles that many screens share. */
export const Container = {
  ...StyleSheet.create({
    screen,
    screenGray: { ...screen, backgroundColor: Colors.grayBackground },
    screenPadded: { ...screen, paddingHorizontal: Dimensions.standard },
    fill: { flex: 1 },
    centered: { alignItems: 'center', justifyContent: 'center' },
    row: { flexDirection: 'row', alignItems: 'center' },
    /** Around much: no mark of the focus, which browsers draw in their own style at any width. */
    unmarked: { outlineStyle: 'solid', outlineWidth: 0 },
    /** A colleague or a contact in a list. */
    user: {
      minHeight: Dimensions.space48,
      alignSelf: 'stretch',
      flexDirection: 'row',
      alignItems: 'center',
      justifyContent: 'space-between',
      paddingHorizontal: Dimensions.standard,
      backgroundColor: Colors.white,
      borderBottomColor: Colors.separator,
      borderBottomWidth: Dimensions.space1,
    },
    avatar: { marginRight: Dimensions.space8, width: 30, height: 30 },
    /** What is wrong with a field, below it. Keeps its room, so that nothing jumps. */
    problem: { minHeight: 18, color: Colors.red, fontSize: FontSize.size13 },
    link: { color: Colors.blue, textDecorationLine: 'underline' },
  }),

  hashTagList: {
    ...StyleSheet.create({ text: { color: Colors.white } }),
    chip: (backgroundColor: string): ViewStyle => ({
      backgroundColor,
      borderRadius: Dimensions.space4,
      paddingHorizontal: Dimensions.space8,
      paddingVertical: Dimensions.space4,
      marginRight: Dimensions.space8,
      marginBottom: Dimensions.space4,
    }),
  },

  /** The bars at the bottom of a screen, for what is written there and what is offered meanwhile. */
  input: StyleSheet.create({ inputRow, suggestionRow: { ...inputRow, minHeight: Dimensions.space48 } }),

  listHeader: StyleSheet.create({
    container: {
      backgroundColor: Colors.grayUltraLight,
      borderBottomColor: Colors.grayLight,
      borderBottomWidth: Dimensions.space1,
    },
    text: { color: Colors.black, textAlign: 'center' },
  }),
};
