import type { ReactNode } from 'react';
import { StyleSheet, Text } from 'react-native';
import type { Action } from '../../framework/component';
import { Button } from '../../native/Button';
import { Dialog } from '../../native/overlay/Dialog';
import { Colors } from '../../style/Colors';
import { Dimensions } from '../../style/Dimensions';
import { FontSize } from '../../style/FontSize';

export interface DiscardDialog {
  readonly visible: boolean;
  readonly onKeep: () => Action;
  readonly onDiscard: () => Action;
}
interface Props extends DiscardDialog {
  readonly texts: { readonly question: string; readonly keep: string; readonly discard: string };
  /** Content between the question and the buttons, such as a list of what would be lost. */
  readonly children?: ReactNode;
}

/** A dialog that asks for confirmation before unsaved changes or unsent content are discarded. */
export const DiscardDialog = ({ visible, texts, children, onKeep, onDiscard }: Props) => (
  <Dialog aria-label={texts.question} visible={visible} onRequestClose={onKeep} style={styles.dialog}>
    <Text role="heading" style={styles.text}>
      {texts.question}
    </Text>
    {children}
    <Button title={texts.keep} onPress={onKeep} />
    <Button title={texts.discard} color={Colors.red} onPress={onDiscard} />
  </Dialog>
);

const styles = StyleSheet.create({
  dialog: { padding: Dimensions.space16, gap: Dimensions.space16 },
  text: { color: Colors.black, fontSize: FontSize.size16, textAlign: 'center' },
});
