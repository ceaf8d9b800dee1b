import { ScrollView, StyleSheet, Text, View } from 'react-native';
import type { Id } from '../../../core/Id';
import type { FileId } from '../../../messages/shared/Ids';
import type { FileUpload, UploadProgress } from '../../../services/files/UploadProgress';
import { PropsAndSignal } from '../../framework/kinds';
import { Labels } from '../../labels/Labels';
import { Colors } from '../../style/Colors';
import { Container } from '../../style/Container';
import { Dimensions } from '../../style/Dimensions';
import { FontSize } from '../../style/FontSize';
import { Icons } from '../../style/Icons';
import { Icon } from '../Icon';
import { TouchableIcon } from '../TouchableIcon';
import { TouchableText } from '../TouchableText';
import { UploadBar } from './UploadBar';

export interface FileUploadProgress {
  readonly uploads: readonly FileUpload[];
  /** Whether running uploads can be cancelled. Failed uploads can always be removed from the list. */
  readonly showCancel: boolean;
  /** Whether finished uploads can be removed. */
  readonly showRemove: boolean;
  /** Whether failed uploads can be retried. */
  readonly showSendAgain?: boolean;
}
export type FileUploadProgressEvent =
  | { readonly __tpe: 'CancelFileUpload'; readonly uploadId: Id }
  | { readonly __tpe: 'SendFileAgain'; readonly uploadId: Id }
  | { readonly __tpe: 'RemoveUploadedFile'; readonly fileId: FileId };

const stageOrder: readonly UploadProgress['__tpe'][] = ['Uploading', 'Failed', 'Done'];

/** A list of file uploads: first the running ones, then the failed ones, then the finished ones. */
export const FileUploadProgress = PropsAndSignal<FileUploadProgress, FileUploadProgressEvent>()({
  displayName: 'FileUploadProgress',
  render: ({ props: { uploads, showCancel, showRemove, showSendAgain = false }, send }) => {
    const renderRemoveButton = (label: string, event: FileUploadProgressEvent) => (
      <TouchableIcon
        aria-label={label}
        glyph={Icons.remove}
        iconStyle={styles.icon}
        boxStyle={styles.button}
        signal={() => send(event)}
      />
    );
    const renderUpload = ({ id: uploadId, fileName, progress }: FileUpload) => {
      const { cancelUpload, remove } = Labels.iconButtons;
      switch (progress.__tpe) {
        case 'Uploading':
          return (
            <>
              <Text numberOfLines={1} style={styles.name}>
                {fileName}
              </Text>
              <UploadBar fileName={fileName} {...progress} />
              {showCancel && renderRemoveButton(cancelUpload(fileName), { __tpe: 'CancelFileUpload', uploadId })}
            </>
          );
        case 'Failed':
          return (
            <>
              <Icon glyph={Icons.error} style={[styles.icon, styles.red]} />
              <View style={styles.failed}>
                <View style={styles.what}>
                  <Text numberOfLines={1} style={[styles.text, styles.red]}>
                    {fileName}
                  </Text>
                  <Text role="alert" style={styles.text}>
                    {Labels.notes.uploadFailed}
                  </Text>
                </View>
                {showSendAgain && (
                  <TouchableText
                    text={Labels.notes.sendAgain}
                    textStyle={styles.text}
                    touchStyle={styles.again}
                    signal={() => send({ __tpe: 'SendFileAgain', uploadId })}
                  />
                )}
              </View>
              {renderRemoveButton(remove(fileName), { __tpe: 'CancelFileUpload', uploadId })}
            </>
          );
        case 'Done': {
          const { file } = progress;
          return (
            <>
              <Text numberOfLines={1} style={styles.name}>
                {file.fileName}
              </Text>
              {showRemove &&
                renderRemoveButton(remove(file.fileName), { __tpe: 'RemoveUploadedFile', fileId: file.fileId })}
            </>
          );
        }
      }
    };
    const shown = stageOrder.flatMap((stage) => uploads.filter(({ progress }) => progress.__tpe === stage));
    return (
      <View style={styles.list}>
        <ScrollView keyboardShouldPersistTaps="handled">
          {shown.map((upload) => (
            <View key={upload.id} style={[Container.input.inputRow, styles.row]}>
              {renderUpload(upload)}
            </View>
          ))}
        </ScrollView>
      </View>
    );
  },
});

const text = { color: Colors.grayBlack, fontSize: FontSize.size13 };
const styles = StyleSheet.create({
  /** A long list scrolls, so that the content below the list stays visible. */
  list: { maxHeight: 3 * Dimensions.space48 },
  row: { minHeight: Dimensions.space48 },
  text,
  name: { ...text, flex: 1 },
  red: { color: Colors.red },
  /** With a large font size, the button wraps below the text. */
  failed: { flex: 1, flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', marginLeft: Dimensions.space4 },
  what: { flexGrow: 1, flexShrink: 1, flexBasis: 130 },
  icon: { fontSize: FontSize.size20 },
  button: { width: Dimensions.minTouchSize, height: Dimensions.minTouchSize, marginRight: -12 },
  again: { height: Dimensions.minTouchSize, paddingHorizontal: 0 },
});
