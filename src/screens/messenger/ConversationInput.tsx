import { StyleSheet, Text } from 'react-native';
import { map } from '../../core/SourceRef';
import type { TaskId } from '../../messages/shared/Ids';
import * as MessengerStateSyntax from '../../services/messenger/MessengerStateSyntax';
import { ClosedInput } from '../../ui/components/message/ClosedInput';
import { ResizableInputV2, type ResizableInputV2Event } from '../../ui/components/message/ResizableInputV2';
import { SourcedComponent } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import { Colors } from '../../ui/style/Colors';
import { Dimensions } from '../../ui/style/Dimensions';

interface ConversationInput {
  readonly taskId: TaskId;
}

/** The input for messages to the customer. Read-only once the conversation is completed. */
export const ConversationInput = SourcedComponent<ConversationInput, ResizableInputV2Event>()({
  displayName: 'ConversationInput',
  source: ({ messenger }, { taskId }) =>
    map(messenger.source, ({ communications }) => {
      const conversation = communications.get(taskId);
      return conversation && { draft: conversation.draft, closed: conversation.closed };
    }),
  render: ({ value, send }) => {
    if (!value) return null;
    const { draft, closed } = value;
    const { completed, longest, writeMessage, reply } = Labels.messenger;
    if (closed) {
      return <ClosedInput reason={completed} unsentDraft={draft} onRemove={() => send({ __tpe: 'ValueChanged' })} />;
    }
    return (
      <>
        {draft.length >= MessengerStateSyntax.maxInputLength - 1 && (
          <Text role="status" style={styles.line}>
            {longest(MessengerStateSyntax.maxInputLength)}
          </Text>
        )}
        <ResizableInputV2
          placeholder={writeMessage}
          sendLabel={reply}
          value={draft}
          attachEnabled={false}
          maxLength={MessengerStateSyntax.maxInputLength}
          signal={send}
        />
      </>
    );
  },
});

const styles = StyleSheet.create({
  line: { padding: Dimensions.standard, color: Colors.grayBlack, backgroundColor: Colors.white },
});
