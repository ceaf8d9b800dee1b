import { StyleSheet, Text, View } from 'react-native';
import type { ClientFileContent } from '../../../messages/shared/ClientMessageContent';
import { PropsAndSignal } from '../../framework/kinds';
import { Labels } from '../../labels/Labels';
import { QvLoader } from '../../native/QvLoader';
import { TouchableOpacity } from '../../native/TouchableOpacity';
import { Colors } from '../../style/Colors';
import { Dimensions } from '../../style/Dimensions';
import { FontSize } from '../../style/FontSize';

export interface FileLinks {
  readonly files: readonly ClientFileContent[];
}

/** Returns the name of a file, or a general label if the file has no name. */
export const getFileLabel = (file: Pick<ClientFileContent, 'fileName'>) =>
  file.fileName.trim() || Labels.messenger.file;

/** A list of links to files. Sends the pressed file to the parent, which opens it. */
export const FileLinks = PropsAndSignal<FileLinks, ClientFileContent>()({
  displayName: 'FileLinks',
  render: ({ props: { files }, send }) => (
    <View>
      {files.map((file) => (
        <TouchableOpacity key={file.fileId} ignoreWhileBusy onPress={() => send(file)} style={styles.file}>
          {(busy) => (
            <>
              <Text style={styles.name}>{getFileLabel(file)}</Text>
              {busy && <QvLoader {...QvLoader.small} />}
            </>
          )}
        </TouchableOpacity>
      ))}
    </View>
  ),
});

const styles = StyleSheet.create({
  file: { flexDirection: 'row', alignItems: 'center', gap: Dimensions.space8, minHeight: Dimensions.minTouchSize },
  name: { color: Colors.blue, fontSize: FontSize.size15, textDecorationLine: 'underline', flexShrink: 1 },
});
