import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { isEndOfDay } from '../../core/DateTimeUtil';
import type { HashTagConfig } from '../../messages/config/HashTagConfig';
import type { SkillInfo } from '../../messages/config/SkillInfo';
import type { Contact } from '../../messages/contact/Contact';
import * as ContactSyntax from '../../messages/contact/ContactSyntax';
import * as AssignableToSyntax from '../../messages/shared/AssignableToSyntax';
import type { ClientFileContent } from '../../messages/shared/ClientMessageContent';
import type { AddressBookId, CommunicationMessageId, HashTagId, SkillId, UserId } from '../../messages/shared/Ids';
import * as TaskRequestOwnerSyntax from '../../messages/shared/TaskRequestOwnerSyntax';
import * as CallTaskCompletedSyntax from '../../messages/task/CallTaskCompletedSyntax';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import * as TaskAssigneeSyntax from '../../messages/task/TaskAssigneeSyntax';
import * as TaskResultTypeSyntax from '../../messages/task/TaskResultTypeSyntax';
import type { UserInfo } from '../../messages/user/UserInfo';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import { FileLinks } from '../../ui/components/FileLinks';
import { HashTagList } from '../../ui/components/HashTagList';
import { Icon } from '../../ui/components/Icon';
import { SkillDot } from '../../ui/components/SkillDot';
import type { Action, Self } from '../../ui/framework/component';
import { PropsAndSignal } from '../../ui/framework/kinds';
import { formatDuration } from '../../ui/labels/formatDuration';
import { Labels } from '../../ui/labels/Labels';
import { Hyperlink } from '../../ui/native/Hyperlink';
import { ListFace } from '../../ui/native/ListFace';
import { QvLoader } from '../../ui/native/QvLoader';
import { TouchableOpacity } from '../../ui/native/TouchableOpacity';
import { Colors } from '../../ui/style/Colors';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { FontSize } from '../../ui/style/FontSize';
import { Icons } from '../../ui/style/Icons';
import { EmailTaskBody } from '../email/EmailTaskBody';
import { type MessagesNeeded, MessengerTaskBody } from '../messenger/MessengerTaskBody';

export interface TaskView {
  readonly task: ClientUserTask;
  readonly users: ReadonlyMap<UserId, UserInfo>;
  readonly currentUserId: UserId;
  readonly skills: ReadonlyMap<SkillId, SkillInfo>;
  /** The customer, once known. */
  readonly contact?: Contact | undefined;
  readonly hashTagConfigs: ReadonlyMap<HashTagId, HashTagConfig>;
  readonly addressBookId: AddressBookId;
  /** When the current day began. */
  readonly today: number;
}
export type TaskViewEvent =
  | MessagesNeeded
  | { readonly __tpe: 'MakeComplete' }
  | { readonly __tpe: 'SelectFile'; readonly file: ClientFileContent }
  | { readonly __tpe: 'SelectMail'; readonly mailId: CommunicationMessageId };

type Card = Self<TaskView, TaskViewEvent, undefined, never>;

interface RowProps {
  readonly label: string;
  readonly value: string;
  readonly color?: string;
  readonly press?: (() => Action) | false;
}
const Row = ({ label, value, color = Colors.black, press }: RowProps) => {
  const texts = (
    <>
      <Text numberOfLines={1} style={styles.label}>
        {label}
      </Text>
      <Text {...(press && { numberOfLines: 1 })} style={[styles.value, { color }]}>
        {value}
      </Text>
    </>
  );
  return press ? (
    <TouchableOpacity onPress={press} style={styles.row}>
      {texts}
    </TouchableOpacity>
  ) : (
    <View style={styles.row}>{texts}</View>
  );
};

/** Nothing for somebody who is not known. */
const userRow = ({ props, navigator }: Card, label: string, userId: UserId | undefined) => {
  const user = userId && props.users.get(userId);
  if (!user) return null;
  const isMe = user.id === props.currentUserId;
  return (
    <Row
      label={label}
      value={isMe ? Labels.task.me : UserInfoSyntax.fullName(user)}
      color={Colors.green}
      press={!isMe && (() => navigator.push({ __tpe: 'UserSingle', userId: user.id }))}
    />
  );
};

const customerRow = ({ props: { task, contact }, navigator }: Card) => {
  const { customer: label, noContact } = Labels.task;
  if (!contact) {
    const value = TaskRequestOwnerSyntax.contactId(task.owner) ? '…' : noContact;
    return <Row label={label} value={value} color={Colors.grayDark} />;
  }
  return (
    <Row
      label={label}
      value={ContactSyntax.displayName(contact)}
      color={Colors.green}
      press={() => navigator.push({ __tpe: 'ContactSingle', contactId: contact.id })}
    />
  );
};

const header = (card: Card) => {
  const { task } = card.props;
  const { due } = task.due;
  const { taskName, dueDate, assignedTo, createdBy } = Labels.task;
  return (
    <>
      <Row label={taskName} value={Labels.taskTitle(task)} />
      <Row label={dueDate} value={Labels.dateTimeFormat.formatDate(due, !isEndOfDay(due))} />
      {userRow(card, assignedTo, TaskAssigneeSyntax.assignedUser(task.assignee))}
      {userRow(card, createdBy, TaskRequestOwnerSyntax.userId(task.owner))}
      {customerRow(card)}
    </>
  );
};

const closingHashTags = ({ task: { result }, hashTagConfigs }: TaskView) => {
  const hashTags = result && TaskResultTypeSyntax.hashTags(result[1]);
  return (
    hashTags && (
      <View style={styles.section}>
        <HashTagList hashTags={hashTags} configs={hashTagConfigs} color={Colors.blue} />
      </View>
    )
  );
};

/** The skills that it needs, what came of a call, and what is to be done. */
const details = ({ task: { assignableTo, message, result }, skills }: TaskView) => {
  const needed = assignableTo ? [...AssignableToSyntax.skills(assignableTo)] : [];
  const call = result?.[1].__tpe === 'CallTaskCompleted' ? result[1] : undefined;
  if (needed.length === 0 && !message && !call) return null;
  return (
    <View style={styles.section}>
      {needed
        .flatMap((id) => skills.get(id) ?? [])
        .map((skill) => (
          <View key={skill.id} style={styles.skill}>
            <SkillDot skill={skill} size={16} />
            <Text style={styles.skillName}>{skill.label}</Text>
          </View>
        ))}
      {call && (
        <>
          <Text style={styles.text}>
            {Labels.task.duration} {formatDuration(CallTaskCompletedSyntax.duration(call), true)}
          </Text>
          <Text style={styles.text}>{Labels.callResultText(call)}</Text>
        </>
      )}
      {message && <Hyperlink style={styles.text}>{message.content}</Hyperlink>}
    </View>
  );
};

const files = ({ props, send }: Card) =>
  props.task.files.length > 0 && (
    <View style={[styles.section, styles.files]}>
      <FileLinks files={props.task.files} signal={(file) => send({ __tpe: 'SelectFile', file })} />
    </View>
  );

const commentsButton = ({ props: { task }, navigator }: Card) => {
  const { id: taskId, due, lastComment, result } = task;
  if (result && lastComment === 0) return null;
  return (
    <TouchableOpacity
      onPress={() => navigator.push({ __tpe: 'TaskComments', taskId, due: due.due })}
      style={styles.comments}
    >
      <Text style={styles.commentsText}>{`${Labels.task.comments} (${lastComment})`}</Text>
    </TouchableOpacity>
  );
};

const completeBar = ({ props, send }: Card) => {
  const closed = props.task.result !== undefined;
  return (
    <TouchableOpacity
      aria-label={closed ? Labels.taskNotifications.taskClosed : Labels.navigation.completeTask}
      disabled={closed}
      oneAtATime
      onPress={() => send({ __tpe: 'MakeComplete' })}
      style={[styles.bar, closed && styles.closedBar]}
    >
      {(busy) =>
        busy ? (
          <QvLoader {...QvLoader.small} colour={Colors.white} />
        ) : (
          <>
            <Icon glyph={Icons.check} style={[styles.check, closed && styles.closedText]} />
            {closed && <Text style={styles.closedText}>{Labels.taskNotifications.taskClosed}</Text>}
          </>
        )
      }
    </TouchableOpacity>
  );
};

/** All that belongs to a task, for its kind. */
const content = (card: Card): ReactNode => {
  const { task, users, currentUserId, contact, addressBookId, today } = card.props;
  return (
    <ScrollView style={Container.fill} contentContainerStyle={styles.content}>
      {closingHashTags(card.props)}
      {header(card)}
      {details(card.props)}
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
        files(card)
      )}
      {commentsButton(card)}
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

/** Everything about one task, and the bar that completes it. */
export const TaskView = PropsAndSignal<TaskView, TaskViewEvent>()({
  displayName: 'TaskView',
  render: (card) => {
    const { tpe } = card.props.task;
    if (tpe.__tpe === 'ChatTask' && tpe.tpe.__tpe !== 'MessengerChat') {
      return <ListFace text={Labels.list.cannotShow} />;
    }
    return (
      <View style={Container.screen}>
        {content(card)}
        {completeBar(card)}
      </View>
    );
  },
});

const line = { borderBottomColor: Colors.grayLight, borderBottomWidth: Dimensions.space1 } as const;
const text = { color: Colors.black, fontSize: FontSize.size15 } as const;
const styles = StyleSheet.create({
  content: { flexGrow: 1 },
  row: {
    ...line,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: Dimensions.space8,
    padding: Dimensions.space16,
  },
  label: { color: Colors.black, fontSize: FontSize.size16 },
  value: { fontSize: FontSize.size16, maxWidth: '65%', flexShrink: 1, textAlign: 'right' },
  section: { ...line, padding: Dimensions.space16 },
  text,
  skill: { flexDirection: 'row', alignItems: 'center', gap: Dimensions.space8, marginBottom: Dimensions.space8 },
  skillName: { color: Colors.black, fontSize: FontSize.size16, flexShrink: 1 },
  files: { paddingVertical: Dimensions.space4 },
  comments: {
    minHeight: 44,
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
