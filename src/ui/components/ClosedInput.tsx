import { ScrollView, StyleSheet, Text, View } from 'react-native';
import type { Action } from '../framework/component';
import { Labels } from '../labels/Labels';
import { Colors } from '../style/Colors';
import { Dimensions } from '../style/Dimensions';
import { Offers } from './Message';

interface Props {
  /** Why nothing can be written any more, where that is not plain. */
  readonly reason?: string;
  /** What was typed and not sent. It can still be copied. */
  readonly unsent: string | undefined;
  /** The user does not need it any more. */
  readonly onRemove: () => Action;
}

/** Stands in the place of an input once nothing can be written there any more. */
export const ClosedInput = ({ reason, unsent: text = '', onRemove }: Props) => {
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
          <Offers offers={['Remove']} asksFirst onPress={onRemove} />
        </>
      )}
    </View>
  );
};

const styles = StyleSheet.create({
  box: { padding: Dimensions.standard, gap: Dimensions.space8, backgroundColor: Colors.white },
  hint: { color: Colors.grayDark },
  unsent: { flexGrow: 0, maxHeight: 3 * Dimensions.space48 }, // as in the input
  text: { color: Colors.grayBlack },
});
