import { StyleSheet, Text, View } from 'react-native';
import { isAndroid } from '../../../platform/Platform';
import type { RunningUpload } from '../../../services/files/UploadProgress';
import { Labels } from '../../labels/Labels';
import { Colors } from '../../style/Colors';
import { Dimensions } from '../../style/Dimensions';
import { FontSize } from '../../style/FontSize';

/** The progress bar of a file upload, with a message if the upload keeps failing. */
export const UploadBar = ({ fileName, percent, isStuck }: RunningUpload & { readonly fileName: string }) => (
  <View style={styles.progress}>
    <View
      accessible={!isAndroid} // VoiceOver skips the bar otherwise
      role="progressbar"
      aria-label={fileName}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={Math.floor(percent)}
      style={styles.bar}
    >
      <View style={[styles.sent, { width: `${percent}%` }]} />
    </View>
    {isStuck && (
      <Text role="status" style={styles.text}>
        {Labels.notes.uploadStuck}
      </Text>
    )}
  </View>
);

const styles = StyleSheet.create({
  progress: { flex: 1, marginLeft: Dimensions.space16, paddingVertical: Dimensions.space4 },
  bar: { height: Dimensions.space16, borderRadius: Dimensions.space4, backgroundColor: Colors.grayUltraLight },
  sent: { height: Dimensions.space16, borderRadius: Dimensions.space4, backgroundColor: Colors.green },
  text: { color: Colors.grayBlack, fontSize: FontSize.size13 },
});
