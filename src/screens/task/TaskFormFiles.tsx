import { StyleSheet, Text, View } from 'react-native';
import type { ClientFileContent } from '../../messages/shared/ClientMessageContent';
import { isAndroid } from '../../platform/Platform';
import { Icon } from '../../ui/components/Icon';
import { TouchableIcon } from '../../ui/components/TouchableIcon';
import { PropsAndSignal } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import { TouchableOpacity } from '../../ui/native/TouchableOpacity';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { FontSize } from '../../ui/style/FontSize';
import { Icons } from '../../ui/style/Icons';

export interface TaskFormFiles {
  readonly files: readonly ClientFileContent[];
}
export type TaskFormFilesEvent =
  /** Asks the parent to let the user pick a file. */
  { readonly __tpe: 'AddFile' } | { readonly __tpe: 'DeleteFile'; readonly file: ClientFileContent };

/** The attachments in a task form, with buttons to remove them and, on Android, to add another one. */
export const TaskFormFiles = PropsAndSignal<TaskFormFiles, TaskFormFilesEvent>()({
  displayName: 'TaskFormFiles',
  render: ({ props: { files }, send }) => (
    <View tabIndex={-1} style={Container.noFocusOutline}>
      {files.map((file) => (
        <View key={file.fileId} style={styles.row}>
          <Text numberOfLines={1} style={styles.name}>
            {file.fileName}
          </Text>
          <TouchableIcon
            aria-label={Labels.iconButtons.remove(file.fileName)}
            glyph={Icons.close}
            iconStyle={styles.icon}
            boxStyle={styles.iconBox}
            signal={() => send({ __tpe: 'DeleteFile', file })}
          />
        </View>
      ))}
      {isAndroid && (
        <TouchableOpacity ignoreWhileBusy onPress={() => send({ __tpe: 'AddFile' })} style={styles.row}>
          <Icon glyph={Icons.attachment} style={styles.icon} />
          <Text style={styles.add}>{Labels.task.addAttachment}</Text>
        </TouchableOpacity>
      )}
    </View>
  ),
});

const styles = StyleSheet.create({
  row: { minHeight: Dimensions.space48, flexDirection: 'row', alignItems: 'center', gap: Dimensions.space8 },
  name: { flex: 1, color: Colors.grayBlack, fontSize: FontSize.size14 },
  add: { color: Colors.grayBlack, fontSize: FontSize.size14 },
  icon: { color: Colors.grayDark, fontSize: FontSize.size20 },
  iconBox: { width: Dimensions.minTouchSize, height: Dimensions.space48, marginRight: -12 },
});
