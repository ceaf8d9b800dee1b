import { StyleSheet, Text, View } from 'react-native';
import { map } from '../../core/SourceRef';
import type { TaskId } from '../../messages/shared/Ids';
import { inputLimit } from '../../services/messenger/MessengerStateSyntax';
import { ResizableInputV2, type ResizableInputV2Event } from '../../ui/components/ResizableInputV2';
import { SourcedComponent } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import { Colors } from '../../ui/style/Colors';
import { Dimensions } from '../../ui/style/Dimensions';

interface ConversationInput {
  readonly taskId: TaskId;
}

/** Where the customer is answered, until the conversation is completed. */
export const ConversationInput = SourcedComponent<ConversationInput, ResizableInputV2Event>()({
  displayName: 'ConversationInput',
  source: ({ messenger }, { taskId }) =>
    map(messenger.source, ({ communications }) => communications.get(taskId)?.input),
  render: ({ value: input, send }) => {
    if (!input) return null;
    const { text, closed } = input;
    const { completed, longest, writeMessage, reply } = Labels.messenger;
    if (closed) {
      return (
        <View role="status" style={styles.line}>
          <Text style={styles.text}>{completed}</Text>
          {text !== undefined && (
            <>
              <Text style={styles.hint}>{Labels.task.unsentComment}</Text>
              <Text selectable style={styles.text}>
                {text}
              </Text>
            </>
          )}
        </View>
      );
    }
    return (
      <>
        {text !== undefined && text.length >= inputLimit - 1 && (
          <Text role="status" style={[styles.line, styles.text]}>
            {longest(inputLimit)}
          </Text>
        )}
        <ResizableInputV2
          placeholder={writeMessage}
          sendLabel={reply}
          value={text}
          attachEnabled={false}
          maxLength={inputLimit}
          signal={send}
        />
      </>
    );
  },
});

const styles = StyleSheet.create({
  line: { padding: Dimensions.standard, gap: Dimensions.space8, backgroundColor: Colors.white },
  text: { color: Colors.grayBlack },
  hint: { color: Colors.grayDark },
});
