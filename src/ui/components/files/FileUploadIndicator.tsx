import { StyleSheet, Text, View } from 'react-native';
import type { RunningUpload } from '../../../services/files/UploadProgress';
import { PropsAndSignal } from '../../framework/kinds';
import { Labels } from '../../labels/Labels';
import { Container } from '../../style/Container';
import { Dimensions } from '../../style/Dimensions';
import { FontSize } from '../../style/FontSize';
import { Icons } from '../../style/Icons';
import { TouchableIcon } from '../TouchableIcon';
import { UploadBar } from './UploadBar';

export interface FileUploadIndicator extends RunningUpload {
  readonly fileName: string;
}
interface UploadCancelled {
  readonly __tpe: 'UploadCancelled';
}

/** The progress of a single file upload, with a button to cancel it. */
export const FileUploadIndicator = PropsAndSignal<FileUploadIndicator, UploadCancelled>()({
  displayName: 'FileUploadIndicator',
  render: ({ props, send }) => (
    <View style={[Container.input.inputRow, styles.row]}>
      <Text numberOfLines={1} style={styles.name}>
        {props.fileName}
      </Text>
      <UploadBar {...props} />
      <TouchableIcon
        aria-label={Labels.iconButtons.cancelUpload(props.fileName)}
        glyph={Icons.remove}
        iconStyle={styles.icon}
        boxStyle={styles.button}
        signal={() => send({ __tpe: 'UploadCancelled' })}
      />
    </View>
  ),
});

const styles = StyleSheet.create({
  row: { minHeight: Dimensions.space48 },
  name: { maxWidth: '50%' },
  icon: { fontSize: FontSize.size20 },
  button: { width: Dimensions.minTouchSize, height: Dimensions.minTouchSize, marginRight: -12 },
});
