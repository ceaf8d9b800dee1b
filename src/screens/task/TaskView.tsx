import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import type { ClientFileContent } from '../../messages/shared/ClientMessageContent';
import type { AddressBookId, CommunicationMessageId } from '../../messages/shared/Ids';
import { FileLinks } from '../../ui/components/files/FileLinks';
import { Icon } from '../../ui/components/Icon';
import type { Self } from '../../ui/framework/component';
import { PropsAndSignal } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import { AnnouncedText } from '../../ui/native/accessibility/AnnouncedText';
import { ListPlaceholder } from '../../ui/native/list/ListPlaceholder';
import { QvLoader } from '../../ui/native/QvLoader';
import { TouchableOpacity } from '../../ui/native/TouchableOpacity';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { FontSize } from '../../ui/style/FontSize';
import { Icons } from '../../ui/style/Icons';
import { EmailTaskBody } from '../email/EmailTaskBody';
import { type MessagesNeeded, MessengerTaskBody } from '../messenger/MessengerTaskBody';
import { TaskFacts } from './TaskFacts';

export interface TaskView extends TaskFacts {
  readonly addressBookId: AddressBookId;
  /** Start of the current day, in milliseconds since 1970. */
  readonly today: number;
  readonly hasUnsentComment?: boolean;
}
export type TaskViewEvent =
  | MessagesNeeded
  | { readonly __tpe: 'MakeComplete' }
  | { readonly __tpe: 'SelectFile'; readonly file: ClientFileContent }
  | { readonly __tpe: 'SelectMail'; readonly mailId: CommunicationMessageId };

type Card = Self<TaskView, TaskViewEvent, undefined, never>;

const renderFiles = ({ props, send }: Card) =>
  props.task.files.length > 0 && (
    <View style={styles.files}>
      <FileLinks files={props.task.files} signal={(file) => send({ __tpe: 'SelectFile', file })} />
    </View>
  );

const renderCommentsButton = ({ props: { task, hasUnsentComment }, navigator }: Card) => {
  const { id: taskId, lastComment, result } = task;
  if (result && lastComment === 0 && !hasUnsentComment) return null;
  return (
    <TouchableOpacity onPress={() => navigator.push({ __tpe: 'TaskComments', taskId })} style={styles.comments}>
      <Text style={styles.commentsText}>{`${Labels.task.comments} (${lastComment})`}</Text>
    </TouchableOpacity>
  );
};

const renderCompleteBar = ({ props, send }: Card) => {
  if (props.task.result) {
    return (
      <View style={[styles.bar, styles.closedBar]}>
        <Icon glyph={Icons.check} style={[styles.check, styles.closedText]} />
        <AnnouncedText style={styles.closedText}>{Labels.taskNotifications.taskClosed}</AnnouncedText>
      </View>
    );
  }
  return (
    <TouchableOpacity
      aria-label={Labels.navigation.completeTask}
      ignoreWhileBusy
      onPress={() => send({ __tpe: 'MakeComplete' })}
      style={styles.bar}
    >
      {(busy) =>
        busy ? (
          <QvLoader {...QvLoader.small} colour={Colors.white} />
        ) : (
          <Icon glyph={Icons.check} style={styles.check} />
        )
      }
    </TouchableOpacity>
  );
};

/** The facts of a task, a button for its comments, and its files, e-mails or messages, depending on its type. */
const renderContent = (card: Card): ReactNode => {
  const { task, users, currentUserId, contact, addressBookId, today } = card.props;
  return (
    <ScrollView style={Container.fill} contentContainerStyle={styles.content}>
      <TaskFacts {...card.props} />
      {task.tpe.__tpe === 'ChatTask' ? (
        <MessengerTaskBody
          taskId={task.id}
          contact={contact}
          users={users}
          currentUserId={currentUserId}
          today={today}
          signal={card.send}
        />
      ) : (
        renderFiles(card)
      )}
      {renderCommentsButton(card)}
      {task.tpe.__tpe === 'EmailCommunicationTask' && (
        <EmailTaskBody
          taskId={task.id}
          users={users}
          currentUserId={currentUserId}
          addressBookId={addressBookId}
          signal={(mailId) => card.send({ __tpe: 'SelectMail', mailId })}
        />
      )}
    </ScrollView>
  );
};

/** A task with everything that belongs to it, above the button that completes it. */
export const TaskView = PropsAndSignal<TaskView, TaskViewEvent>()({
  displayName: 'TaskView',
  render: (card) => {
    const { tpe } = card.props.task;
    if (tpe.__tpe === 'ChatTask' && tpe.tpe.__tpe !== 'MessengerChat') {
      return <ListPlaceholder text={Labels.list.cannotShow} />;
    }
    return (
      <View style={Container.screen}>
        {renderContent(card)}
        {renderCompleteBar(card)}
      </View>
    );
  },
});

const styles = StyleSheet.create({
  content: { flexGrow: 1 },
  files: {
    paddingHorizontal: Dimensions.space16,
    paddingVertical: Dimensions.space4,
    borderBottomWidth: Dimensions.space1,
    borderBottomColor: Colors.grayLight,
  },
  comments: {
    minHeight: Dimensions.minTouchSize,
    margin: Dimensions.space16,
    padding: Dimensions.space8,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: Colors.grayUltraLight,
    borderColor: Colors.grayLight,
    borderWidth: Dimensions.space1,
    borderRadius: Dimensions.space4,
  },
  commentsText: { color: Colors.grayBlack, fontSize: FontSize.size16, textAlign: 'center' },
  bar: {
    minHeight: Dimensions.space48,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: Dimensions.space8,
    backgroundColor: Colors.green,
    borderTopWidth: Dimensions.space1,
    borderTopColor: Colors.green,
  },
  closedBar: { backgroundColor: Colors.grayUltraLight, borderTopColor: Colors.grayLight },
  check: { color: Colors.white, fontSize: FontSize.size24 },
  closedText: { color: Colors.grayDark },
});
