import { StyleSheet } from 'react-native';
import { Colors } from '../style/Colors';
import { Dimensions } from '../style/Dimensions';

/** The line below a tab is thick when it is selected, and what stands above the line does not move. */
export const tabStyle = StyleSheet.create({
  tab: {
    flex: 1,
    padding: Dimensions.space8,
    borderBottomColor: Colors.grayLight,
    borderBottomWidth: Dimensions.space1,
  },
  selected: { borderBottomColor: Colors.green, borderBottomWidth: Dimensions.space4, paddingBottom: 5 },
});
