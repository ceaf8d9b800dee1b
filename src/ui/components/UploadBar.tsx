import { StyleSheet, View } from 'react-native';
import { Colors } from '../style/Colors';
import { Dimensions } from '../style/Dimensions';

/** How much of a file is on the server. */
export const UploadBar = ({ fileName, percent }: { readonly fileName: string; readonly percent: number }) => (
  <View
    role="progressbar"
    aria-label={fileName}
    aria-valuemin={0}
    aria-valuemax={100}
    aria-valuenow={Math.floor(percent)}
    style={styles.bar}
  >
    <View style={[styles.sent, { width: `${percent}%` }]} />
  </View>
);

const styles = StyleSheet.create({
  bar: {
    flex: 1,
    height: Dimensions.space16,
    marginLeft: Dimensions.space16,
    borderRadius: Dimensions.space4,
    backgroundColor: Colors.grayUltraLight,
  },
  sent: { height: Dimensions.space16, borderRadius: Dimensions.space4, backgroundColor: Colors.green },
});
