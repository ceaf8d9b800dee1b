import { StyleSheet } from 'react-native';
import { Colors } from '../../style/Colors';
import { Dimensions } from '../../style/Dimensions';
import { FontSize } from '../../style/FontSize';

/** Styles that the task rows and chat rows of the notification drawer share. */
export const notificationStyle = StyleSheet.create({
  row: {
    minHeight: 96,
    flexDirection: 'row',
    alignItems: 'center',
    backgroundColor: Colors.grayUltraDark,
    borderBottomWidth: Dimensions.space1,
    borderBottomColor: Colors.grayDark,
    paddingVertical: Dimensions.space8,
    paddingHorizontal: Dimensions.standard,
  },
  icon: { width: 24, fontSize: FontSize.size24, textAlign: 'center' },
  smallIcon: { fontSize: FontSize.size16 },
  texts: { flex: 1, marginLeft: Dimensions.standard },
  title: { color: Colors.white, fontWeight: 'bold', fontSize: FontSize.size15 },
  text: { color: Colors.grayLight, marginTop: Dimensions.space2 },
});
