import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { Labels } from '../labels/Labels';
import { Colors } from '../style/Colors';
import { Dimensions } from '../style/Dimensions';

interface Props {
  /** Why nothing can be written any more, where that is not plain. */
  readonly reason?: string;
  /** What was typed and not sent. It can still be copied. */
  readonly unsent?: string | undefined;
}

/** Stands in the place of an input once nothing can be written there any more. */
export const ClosedInput = ({ reason, unsent }: Props) =>
  reason || unsent ? (
    <View role="status" style={styles.box}>
      {reason ? <Text style={styles.text}>{reason}</Text> : null}
      {unsent ? (
        <>
          <Text style={styles.hint}>{reason ? Labels.chat.notSent : Labels.task.unsentText}</Text>
          <ScrollView style={styles.unsent}>
            <Text selectable style={styles.text}>
              {unsent}
            </Text>
          </ScrollView>
        </>
      ) : null}
    </View>
  ) : null;

const styles = StyleSheet.create({
  box: { padding: Dimensions.standard, gap: Dimensions.space8, backgroundColor: Colors.white },
  hint: { color: Colors.grayDark },
  unsent: { flexGrow: 0, maxHeight: 3 * Dimensions.space48 }, // as in the input
  text: { color: Colors.grayBlack },
});
