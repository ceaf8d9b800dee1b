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

/** Styles shared by many screens. */
export const Container = {
  ...StyleSheet.create({
    screen,
    screenGray: { ...screen, backgroundColor: Colors.grayBackground },
    screenPadded: { ...screen, paddingHorizontal: Dimensions.standard },
    fill: { flex: 1 },
    centered: { alignItems: 'center', justifyContent: 'center' },
    row: { flexDirection: 'row', alignItems: 'center' },
    /** Hides the focus outline of large areas. Must be `solid`: browsers ignore the width of their default outline. */
    noFocusOutline: { outlineStyle: 'solid', outlineWidth: 0 },
    /** A row for a colleague or a contact in a list. */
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
    /** The error text below a field. Takes up its height even when empty, so that the layout does not jump. */
    fieldError: { minHeight: 18, color: Colors.red, fontSize: FontSize.size13 },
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

  /** Bars at the bottom of a screen: one for a text input, one for suggestions while the user types. */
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
