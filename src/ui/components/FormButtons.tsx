import { StyleSheet, Text, View } from 'react-native';
import { isAndroid } from '../../platform/Platform';
import type { Action } from '../framework/component';
import { Labels } from '../labels/Labels';
import { Button } from '../native/Button';
import { Colors } from '../style/Colors';
import { Container } from '../style/Container';
import { Dimensions } from '../style/Dimensions';
import { FontSize } from '../style/FontSize';

interface Props {
  /** Why the form cannot be submitted, or was not. */
  readonly problem?: string | undefined;
  readonly canSubmit: boolean;
  readonly submit?: string;
  readonly onCancel?: (() => Action) | undefined;
  readonly onSubmit: () => Action;
}

/** The end of a form. */
export const FormButtons = ({ problem, canSubmit, submit = Labels.contact.submit, onCancel, onSubmit }: Props) => (
  <View style={[styles.footer, !isAndroid && styles.line]}>
    <Text role="status" style={[styles.problem, canSubmit && styles.refused]}>
      {problem}
    </Text>
    <View style={styles.buttons}>
      {onCancel && (
        <View style={Container.fill}>
          <Button title={Labels.contact.cancel} color={Colors.gray} onPress={onCancel} />
        </View>
      )}
      <View style={Container.fill}>
        <Button title={submit} disabled={!canSubmit} onPress={onSubmit} />
      </View>
    </View>
  </View>
);

const styles = StyleSheet.create({
  footer: { padding: Dimensions.standard, paddingTop: Dimensions.space8, gap: Dimensions.space8 },
  line: { borderTopWidth: Dimensions.space1, borderTopColor: Colors.gray },
  buttons: { flexDirection: 'row', gap: Dimensions.space16 },
  // Keeps its room, so that the buttons stay where they are.
  problem: { minHeight: 18, color: Colors.grayDark, fontSize: FontSize.size13, textAlign: 'center' },
  refused: { color: Colors.red },
});
