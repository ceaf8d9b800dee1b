import { StyleSheet, Text, View } from 'react-native';
import { Pure } from '../framework/kinds';
import { Container } from '../style/Container';
import { Dimensions } from '../style/Dimensions';
import { UploadBar } from './UploadBar';

export interface FileUploadIndicator {
  readonly fileName: string;
  readonly percent: number;
}

/** The one file that is on its way to the server. */
export const FileUploadIndicator = Pure<FileUploadIndicator>()({
  displayName: 'FileUploadIndicator',
  render: ({ props }) => (
    <View style={[Container.input.inputRow, styles.row]}>
      <Text numberOfLines={1} style={styles.name}>
        {props.fileName}
      </Text>
      <UploadBar {...props} />
    </View>
  ),
});

const styles = StyleSheet.create({ row: { minHeight: Dimensions.space32 }, name: { flexShrink: 1 } });
