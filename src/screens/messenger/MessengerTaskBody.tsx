import { StyleSheet, View } from 'react-native';
import { Effect } from '../../effect';
import type { TaskId } from '../../messages/shared/Ids';
import { Message } from '../../ui/components/message/Message';
import { SourcedComponent } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import { ListPlaceholder } from '../../ui/native/list/ListPlaceholder';
import { makeLoadErrorPlaceholder } from '../../ui/native/list/placeholders';
import { QvLoader } from '../../ui/native/QvLoader';
import { TouchableOpacity } from '../../ui/native/TouchableOpacity';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { getConversationSource } from './conversation';
import { type Participants, previewRows } from './conversationRows';

export interface MessengerTaskBody extends Participants {
  readonly taskId: TaskId;
  /** The timestamp at which the current day began. */
  readonly today: number;
}
/** Asks the parent to load the newest messages. */
export interface MessagesNeeded {
  readonly __tpe: 'MessagesNeeded';
}

/** A preview of the newest messages in the conversation of a task. Pressing it opens the conversation. */
export const MessengerTaskBody = SourcedComponent<MessengerTaskBody, MessagesNeeded>()({
  displayName: 'MessengerTaskBody',
  source: (runtime, { taskId }) => getConversationSource(runtime, taskId),
  onMount: ({ send }) => send({ __tpe: 'MessagesNeeded' }),
  render: ({ props: { taskId, today, ...parties }, value, navigator, send }) => {
    const rows = value ? previewRows(value, parties, today) : [];
    const newest = rows.at(-1);
    const open = () => navigator.push({ __tpe: 'MessengerChat', taskId });
    if (!newest) {
      switch (value?.display.older.__tpe) {
        case 'Failed':
          return (
            <ListPlaceholder
              {...makeLoadErrorPlaceholder(value.display.older.failure, () => send({ __tpe: 'MessagesNeeded' }))}
            />
          );
        case 'Complete':
          return (
            <ListPlaceholder text={Labels.chat.noMessages} action={{ title: Labels.messenger.open, onPress: open }} />
          );
        default:
          return (
            <View style={[styles.preview, Container.centered]}>
              <QvLoader {...QvLoader.small} />
            </View>
          );
      }
    }
    return (
      <TouchableOpacity
        aria-label={`${Labels.messenger.open}. ${newest.text ?? ''}`}
        onPress={open}
        style={styles.preview}
      >
        {rows.map((message) => (
          <Message key={message.id} {...message} signal={() => Effect.void} />
        ))}
      </TouchableOpacity>
    );
  },
});

const styles = StyleSheet.create({
  /** Aligns the messages to the bottom and cuts off the oldest ones that do not fit. */
  preview: {
    flexGrow: 1,
    height: 240, // not `flexBasis`, which phones ignore inside the content of a `ScrollView`
    justifyContent: 'flex-end',
    overflow: 'hidden',
    backgroundColor: Colors.grayBackground,
    borderBottomColor: Colors.gray,
    borderBottomWidth: Dimensions.space1,
  },
});
