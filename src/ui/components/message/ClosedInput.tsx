import { ScrollView, StyleSheet, Text, View } from 'react-native';
import type { Action } from '../../framework/component';
import { Labels } from '../../labels/Labels';
import { Colors } from '../../style/Colors';
import { Dimensions } from '../../style/Dimensions';
import { UnsentMessageActions } from './Message';

interface Props {
  /** Why the user can no longer write here. If omitted, the text above the draft says that the task was closed. */
  readonly reason?: string;
  /** The draft that was never sent. The user can still copy it. */
  readonly unsentDraft: string | undefined;
  /** Called when the user discards the unsent draft. */
  readonly onRemove: () => Action;
}

/** Shown instead of an input, such as in a completed conversation. The unsent draft stays visible. */
export const ClosedInput = ({ reason, unsentDraft: text = '', onRemove }: Props) => {
  if (reason === undefined && text === '') return null;
  return (
    <View role="status" style={styles.box}>
      {reason !== undefined && <Text style={styles.text}>{reason}</Text>}
      {text !== '' && (
        <>
          <Text style={styles.hint}>{reason ? Labels.chat.notSent : Labels.task.unsentText}</Text>
          <ScrollView style={styles.unsent}>
            <Text selectable style={styles.text}>
              {text}
            </Text>
          </ScrollView>
          <UnsentMessageActions actions={['Remove']} confirmsRemoval onPress={onRemove} />
        </>
      )}
    </View>
  );
};

const styles = StyleSheet.create({
  box: { padding: Dimensions.standard, gap: Dimensions.space8, backgroundColor: Colors.white },
  hint: { color: Colors.grayDark },
  unsent: { flexGrow: 0, maxHeight: 3 * Dimensions.space48 }, // same as in `InputBar`
  text: { color: Colors.grayBlack },
});
