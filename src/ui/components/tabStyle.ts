import { StyleSheet } from 'react-native';
import { Colors } from '../style/Colors';
import { Dimensions } from '../style/Dimensions';

/** The styles of a tab. A selected tab has a thicker line and less padding, so that its content does not move. */
export const tabStyle = StyleSheet.create({
  tab: {
    flex: 1,
    padding: Dimensions.space8,
    borderBottomColor: Colors.grayLight,
    borderBottomWidth: Dimensions.space1,
  },
  selected: { borderBottomColor: Colors.green, borderBottomWidth: Dimensions.space4, paddingBottom: 5 },
});
