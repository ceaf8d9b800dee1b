import { StyleSheet, Text, View } from 'react-native';
import type { FileUploadIndicator as Upload } from '../../session/FileUploadIndicator';
import { Pure } from '../framework/kinds';
import { Container } from '../style/Container';
import { Dimensions } from '../style/Dimensions';
import { UploadBar } from './UploadBar';

const percentSent = ({ sentBytes, totalBytes }: Upload) =>
  totalBytes > 0 ? Math.min(100, Math.floor((100 * sentBytes) / totalBytes)) : 0;

/** The one file that is on its way to the server. */
export const FileUploadIndicator = Pure<Upload>()({
  displayName: 'FileUploadIndicator',
  render: ({ props }) => (
    <View style={[Container.input.inputRow, styles.row]}>
      <Text numberOfLines={1} style={styles.name}>
        {props.fileName}
      </Text>
      <UploadBar fileName={props.fileName} percent={percentSent(props)} />
    </View>
  ),
});

const styles = StyleSheet.create({ row: { minHeight: Dimensions.space32 }, name: { flexShrink: 1 } });
