import { StyleSheet, Text, View } from 'react-native';
import type { CommunicationMessageId } from '../../messages/shared/Ids';
import { getSpokenParts, Message, type MessageEvent } from '../../ui/components/message/Message';
import type { Signal } from '../../ui/framework/component';
import { SourcedComponent } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import { List } from '../../ui/native/list/List';
import { TouchableOpacity } from '../../ui/native/TouchableOpacity';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { FontSize } from '../../ui/style/FontSize';
import { getConversationSource } from './conversation';
import { type ConversationRow, conversationRows, keyOf, type RowOptions } from './conversationRows';

type ConversationMessages = Omit<RowOptions, 'selected'>;
export type ConversationMessagesEvent =
  MessageEvent | { readonly __tpe: 'EndReached' } | { readonly __tpe: 'MarkAllRead' };

interface RowProps {
  readonly row: ConversationRow;
  readonly signal: Signal<ConversationMessagesEvent>;
}
const Row = ({ row, signal }: RowProps) => {
  const { markAllRead, conversationStarted, conversationClosed } = Labels.messenger;
  switch (row.__tpe) {
    case 'Message':
      return <Message {...row.message} signal={signal} />;
    case 'MarkAllRead':
      return (
        <TouchableOpacity
          disabled={row.allRead}
          ignoreWhileBusy
          onPress={() => signal({ __tpe: 'MarkAllRead' })}
          style={[Container.centered, styles.markAllRead]}
        >
          <Text style={Container.link}>{markAllRead}</Text>
        </TouchableOpacity>
      );
    default: {
      const text = row.__tpe === 'Started' ? conversationStarted : conversationClosed;
      return (
        <View style={styles.separator}>
          <View style={styles.rule} />
          <Text style={styles.text}>
            {row.at === undefined ? text : `${text} ${Labels.dateTimeFormat.formatDate(row.at, true)}`}
          </Text>
          <View style={styles.rule} />
        </View>
      );
    }
  }
};

const getSpokenText = (row: ConversationRow) => (row.__tpe === 'Message' ? getSpokenParts(row.message) : []);

/** The messages between the company and a customer, grouped by task. */
export const ConversationMessages = SourcedComponent<ConversationMessages, ConversationMessagesEvent>()({
  displayName: 'ConversationMessages',
  initialState: (): { readonly selected?: CommunicationMessageId } => ({}),
  source: (runtime, { taskId }) => getConversationSource(runtime, taskId),
  render: ({ props, state, value, modifyState, send }) => {
    const onEvent = (event: ConversationMessagesEvent) =>
      event.__tpe === 'Pressed'
        ? modifyState(({ selected }) =>
            selected === event.message ? {} : { selected: event.message as CommunicationMessageId },
          )
        : send(event);
    if (!value) return <View style={Container.fill} />;
    return (
      <List
        label={Labels.chat.messages}
        newestLast
        rows={conversationRows(value, { ...props, ...state })}
        keyOf={keyOf}
        renderRow={(row) => <Row row={row} signal={onEvent} />}
        rowHeight={71}
        scrollResetKey={value.sendCount}
        pages={value.display.older}
        empty={{ text: Labels.chat.noMessages }}
        onLoadMore={() => send({ __tpe: 'EndReached' })}
        getAnnouncement={getSpokenText}
        newestKey={value.display.groups.at(-1)?.[1].at(-1)?.messageId}
      />
    );
  },
});

const styles = StyleSheet.create({
  markAllRead: { minHeight: Dimensions.space48 },
  separator: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Dimensions.space8,
    minHeight: Dimensions.space32,
    paddingHorizontal: Dimensions.standard,
  },
  rule: { flex: 1, minWidth: Dimensions.space8, height: Dimensions.space1, backgroundColor: Colors.gray },
  text: { flexShrink: 1, color: Colors.grayDark, fontSize: FontSize.size13, textAlign: 'center' },
});
