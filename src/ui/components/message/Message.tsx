import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import type { Id } from '../../../core/Id';
import { Effect } from '../../../effect';
import type { FileId } from '../../../messages/shared/Ids';
import type { Action } from '../../framework/component';
import { PropsAndSignal } from '../../framework/kinds';
import { Labels } from '../../labels/Labels';
import { Hyperlink } from '../../native/Hyperlink';
import { QvLoader } from '../../native/QvLoader';
import { TouchableOpacity } from '../../native/TouchableOpacity';
import { TouchableWithoutFeedback } from '../../native/TouchableWithoutFeedback';
import { useDelayedTrue } from '../../native/useDelayedTrue';
import { Colors } from '../../style/Colors';
import { Container } from '../../style/Container';
import { Dimensions } from '../../style/Dimensions';
import { FontSize } from '../../style/FontSize';
import { Icons } from '../../style/Icons';
import { DiscardDialog } from '../form/DiscardDialog';
import { Icon } from '../Icon';
import { ListHeader } from '../ListHeader';

/**
 * What the user can do with an unsent message. `Remove` moves its text back to the input. If the message is a file, or
 * if the conversation is closed, `Remove` discards the message.
 */
export type UnsentMessageAction = 'Remove' | 'SendAgain';

export type MessageStatus =
  | {
      readonly __tpe: 'SendingStatus' | 'FailedStatus';
      /** The buttons below the message. While the message is being sent, they appear only after `actionsDelayMs`. */
      readonly actions?: readonly UnsentMessageAction[];
      /** Asks the user to confirm `Remove`, because the content would be lost instead of returning to the input. */
      readonly confirmsRemoval?: boolean;
    }
  | { readonly __tpe: 'SentToServerStatus' }
  | { readonly __tpe: 'ReceivedStatus' }
  | { readonly __tpe: 'Seen' }
  /** Seen by the named members of a room, or by a customer if there are no names. */
  | { readonly __tpe: 'SeenBy'; readonly names: readonly string[] }
  /** Sent to a customer, whose messenger has not confirmed the delivery yet. */
  | { readonly __tpe: 'OnItsWay' }
  | { readonly __tpe: 'Delivered' };

interface MessageFile {
  readonly fileId: FileId;
  /** Undefined until the service has processed the file. */
  readonly name?: string;
}
export interface Message {
  readonly id: Id;
  readonly status: MessageStatus;
  readonly senderName: string;
  /** Whether the signed-in user wrote the message. */
  readonly mine: boolean;
  readonly time: string;
  readonly text?: string;
  readonly files?: readonly MessageFile[];
  /** Shows a "new" marker. Set for a message to a customer that the user has neither written nor read. */
  readonly isNew?: boolean;
  /** Replaces the usual background colour of the text. */
  readonly backgroundColor?: string;
  /** The day to show above the first message, in Unix milliseconds. Omitted if the list already shows this day. */
  readonly dayAbove?: number;
  /** The day to show below the message, in Unix milliseconds, if the next message is from another day. */
  readonly dayMarker?: number;
  /** What can be pressed: links and files by default, the whole message with `All`, nothing with `None`. */
  readonly touch?: 'All' | 'None';
}
export type MessageEvent =
  | { readonly __tpe: 'Pressed'; readonly message: Id }
  | { readonly __tpe: 'OpenFile'; readonly message: Id; readonly fileId: FileId }
  | { readonly __tpe: UnsentMessageAction; readonly message: Id };

/** Returns the texts that screen readers announce for a new message. Messages that the user wrote are not announced. */
export const getSpokenParts = ({ mine, senderName, text, files = [] }: Message) =>
  mine ? [] : [senderName, text, ...files.map(({ name = Labels.messenger.file }) => name)];

/** Formats the names of readers as "Seen Eva Malá (+2 other)". */
const formatSeenBy = ([first, ...others]: readonly string[]) => {
  const { seen, others: other } = Labels.chat;
  if (first === undefined) return seen;
  return others.length > 0 ? `${seen} ${first} (+${others.length} ${other})` : `${seen} ${first}`;
};

const Status = ({ status, mine }: Pick<Message, 'status' | 'mine'>) => {
  const { sending, notSent, sent, delivered, seen } = Labels.chat;
  const renderStatus = (text: string, isTextVisible = false, color: string = Colors.green, glyph = Icons.check) => (
    <>
      <Icon glyph={glyph} aria-label={isTextVisible ? undefined : text} style={{ color }} />
      {isTextVisible && (
        <Text numberOfLines={1} style={styles.status}>
          {text}
        </Text>
      )}
    </>
  );
  switch (status.__tpe) {
    case 'SendingStatus':
      return <QvLoader {...QvLoader.small} aria-label={sending} />;
    case 'FailedStatus':
      return renderStatus(notSent, true, Colors.red, Icons.error);
    case 'SentToServerStatus':
      return renderStatus(sent);
    case 'ReceivedStatus':
      return null;
    case 'Seen':
      return renderStatus(seen, mine);
    case 'SeenBy':
      return renderStatus(formatSeenBy(status.names), true);
    case 'OnItsWay':
      return renderStatus(sent, false, Colors.gray);
    case 'Delivered':
      return renderStatus(delivered);
  }
};

const Day = ({ at }: { readonly at: number | undefined }) =>
  at !== undefined && (
    <ListHeader title={Labels.dateTimeFormat.formatDate(at)} boxStyle={styles.day} titleStyle={styles.dayText} />
  );

const File = ({ file, onPress }: { readonly file: MessageFile; readonly onPress: (() => Action) | false }) => {
  if (file.name === undefined) return <QvLoader {...QvLoader.small} />;
  const name = <Text style={[Container.link, styles.fileName]}>{file.name}</Text>;
  return onPress ? (
    <TouchableOpacity ignoreWhileBusy onPress={onPress} style={styles.file}>
      {(busy) => (
        <>
          {name}
          {busy && <QvLoader {...QvLoader.small} />}
        </>
      )}
    </TouchableOpacity>
  ) : (
    name
  );
};

/** How long sending may take before the user can remove the message, in milliseconds. Most messages arrive sooner. */
const actionsDelayMs = 10_000;

interface UnsentMessageActionsProps {
  readonly actions: readonly UnsentMessageAction[];
  readonly confirmsRemoval?: boolean | undefined;
  /** Whether the message is still being sent. The buttons then appear only after `actionsDelayMs`. */
  readonly sending?: boolean;
  readonly onPress: (action: UnsentMessageAction) => Action;
}
/** The buttons to remove an unsent message or to send it again. */
export const UnsentMessageActions = ({
  actions,
  confirmsRemoval,
  sending = false,
  onPress,
}: UnsentMessageActionsProps) => {
  const { remove, removal, sendAgain } = Labels.chat;
  const [isConfirming, setConfirming] = useState(false);
  const isLate = useDelayedTrue(sending, actionsDelayMs);
  if (sending && !isLate) return null;
  const showConfirmation = (next: boolean) => Effect.sync(() => setConfirming(next));
  return (
    <View style={styles.actions}>
      {actions.map((action) => (
        <TouchableOpacity
          key={action}
          ignoreWhileBusy
          onPress={() => (confirmsRemoval && action === 'Remove' ? showConfirmation(true) : onPress(action))}
          style={styles.action}
        >
          <Text style={Container.link}>{action === 'Remove' ? remove : sendAgain}</Text>
        </TouchableOpacity>
      ))}
      <DiscardDialog
        visible={isConfirming}
        texts={removal}
        onKeep={() => showConfirmation(false)}
        onDiscard={() => Effect.andThen(showConfirmation(false), onPress('Remove'))}
      />
    </View>
  );
};

/** A message of a chat with its author, time, status, text and files. */
export const Message = PropsAndSignal<Message, MessageEvent>()({
  displayName: 'Message',
  render: ({ props, send }) => {
    const { id, status, senderName, mine, time, text, files = [], isNew, backgroundColor, touch } = props;
    const Content = touch === 'None' ? Text : Hyperlink;
    const message = (
      <View style={styles.row}>
        <View style={styles.message}>
          <View style={styles.header}>
            <Text numberOfLines={1} style={styles.name}>
              {mine ? Labels.chat.me : senderName}
              {isNew && <Text style={styles.new}> ({Labels.messenger.newMarker})</Text>}
            </Text>
            <View style={styles.state}>
              <Status status={status} mine={mine} />
              <Text style={styles.time}>{time}</Text>
            </View>
          </View>
          <View style={[styles.bubble, mine && styles.mine, backgroundColor !== undefined && { backgroundColor }]}>
            {text !== undefined && <Content style={styles.text}>{text}</Content>}
            {files.map((file) => (
              <File
                key={file.fileId}
                file={file}
                onPress={touch !== 'None' && (() => send({ __tpe: 'OpenFile', message: id, fileId: file.fileId }))}
              />
            ))}
          </View>
          {'actions' in status && status.actions && (
            <UnsentMessageActions
              key={id}
              {...status}
              actions={status.actions}
              sending={status.__tpe === 'SendingStatus'}
              onPress={(action) => send({ __tpe: action, message: id })}
            />
          )}
        </View>
      </View>
    );
    return (
      <View>
        <Day at={props.dayAbove} />
        {touch === 'All' ? (
          // Skipped by the Tab key: a press only shows the date, which the day headings show as well.
          <TouchableWithoutFeedback
            accessible={false}
            focusable={false}
            onPress={() => send({ __tpe: 'Pressed', message: id })}
          >
            {message}
          </TouchableWithoutFeedback>
        ) : (
          message
        )}
        <Day at={props.dayMarker} />
      </View>
    );
  },
});

const styles = StyleSheet.create({
  row: {
    alignItems: 'center',
    paddingHorizontal: Dimensions.standard,
    paddingVertical: Dimensions.space8,
    backgroundColor: Colors.grayBackground,
  },
  // Limits the length of lines, because long ones are hard to read.
  message: { width: '100%', maxWidth: Dimensions.maxContentWidth },
  header: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    columnGap: Dimensions.space8,
    marginBottom: Dimensions.space4,
  },
  name: { color: Colors.grayBlack, fontSize: FontSize.size15, maxWidth: '100%' },
  new: { color: Colors.blue },
  state: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Dimensions.space8,
    marginLeft: 'auto',
    maxWidth: '100%',
  },
  status: { color: Colors.grayDark, flexShrink: 1 },
  time: { color: Colors.grayDark },
  bubble: {
    padding: Dimensions.space8,
    borderColor: Colors.grayLight,
    borderWidth: Dimensions.space1,
    borderRadius: Dimensions.space4,
    backgroundColor: Colors.white,
  },
  mine: { backgroundColor: Colors.greenUltraLight },
  text: { color: Colors.grayBlack },
  file: { flexDirection: 'row', alignItems: 'center', gap: Dimensions.space8, minHeight: Dimensions.minTouchSize },
  fileName: { flexShrink: 1 },
  actions: { flexDirection: 'row', justifyContent: 'flex-end', gap: Dimensions.space16 },
  action: { minHeight: Dimensions.minTouchSize, justifyContent: 'center' },
  day: {
    backgroundColor: Colors.grayUltraLight,
    borderBottomWidth: 0,
    justifyContent: 'center',
    marginVertical: Dimensions.space8,
  },
  dayText: { color: Colors.grayDark, textAlign: 'center' },
});
