import { StyleSheet, Text, View } from 'react-native';
import { Effect } from '../../../effect';
import type { Action } from '../../framework/component';
import { Labels } from '../../labels/Labels';
import { Button } from '../../native/Button';
import { finishTyping } from '../../native/typing/finishTyping';
import { Colors } from '../../style/Colors';
import { Container } from '../../style/Container';
import { Dimensions } from '../../style/Dimensions';
import { Footer } from '../Footer';

interface Props {
  /** Why the form cannot be submitted, or why submitting it failed. */
  readonly problem?: string | undefined;
  readonly canSubmit: boolean;
  readonly submitLabel?: string;
  readonly onCancel?: (() => Action) | undefined;
  readonly onSubmit: () => Action;
}

/** The buttons to cancel and submit a form, below a message. */
export const FormButtons = ({ problem, canSubmit, submitLabel = Labels.contact.submit, onCancel, onSubmit }: Props) => (
  <Footer style={styles.footer}>
    <Text role="status" style={[Container.fieldError, styles.problem, !canSubmit && styles.hint]}>
      {problem}
    </Text>
    <View style={styles.buttons}>
      {onCancel && (
        <View style={Container.fill}>
          <Button title={Labels.contact.cancel} color={Colors.gray} onPress={onCancel} />
        </View>
      )}
      <View style={Container.fill}>
        <Button
          title={submitLabel}
          disabled={!canSubmit}
          onPress={() => Effect.andThen(finishTyping, Effect.suspend(onSubmit))}
        />
      </View>
    </View>
  </Footer>
);

const styles = StyleSheet.create({
  footer: { paddingTop: Dimensions.space8 },
  buttons: { flexDirection: 'row', gap: Dimensions.space16 },
  problem: { textAlign: 'center' },
  hint: { color: Colors.grayDark },
});
