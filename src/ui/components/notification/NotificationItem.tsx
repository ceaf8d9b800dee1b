import { Text, View } from 'react-native';
import { startOfDay } from '../../../core/DateTimeUtil';
import { timestampMillis } from '../../../core/Id';
import type { Contact } from '../../../messages/contact/Contact';
import * as ContactSyntax from '../../../messages/contact/ContactSyntax';
import type { ClientNotificationId } from '../../../messages/feed/UserClientNotification';
import type { UserNotificationType } from '../../../messages/feed/UserNotificationType';
import type { ClientUserTask } from '../../../messages/task/ClientUserTask';
import * as ClientUserTaskSyntax from '../../../messages/task/ClientUserTaskSyntax';
import type { NotifiableTaskUpdate } from '../../../messages/task/NotifiableTaskUpdate';
import type { UserInfo } from '../../../messages/user/UserInfo';
import * as UserInfoSyntax from '../../../messages/user/UserInfoSyntax';
import { PropsAndSignal } from '../../framework/kinds';
import { Labels } from '../../labels/Labels';
import { TouchableOpacity } from '../../native/TouchableOpacity';
import { Colors } from '../../style/Colors';
import { Icons } from '../../style/Icons';
import { Icon } from '../Icon';
import { taskIcon } from '../task/taskIcon';
import { notificationStyle } from './notificationStyle';

export interface NotificationItem {
  readonly id: ClientNotificationId;
  readonly seen: boolean;
  readonly notification: UserNotificationType;
  /** The task of the notification. The row cannot be pressed until the task is loaded. */
  readonly task?: ClientUserTask | undefined;
  /** The user or contact who caused the notification. */
  readonly originator?: UserInfo | Contact | undefined;
  /** The start of the current day, in Unix milliseconds. Older notifications show their date. */
  readonly today: number;
}

type TaskEventKind = Exclude<UserNotificationType['__tpe'], 'TaskUpdated'> | NotifiableTaskUpdate['__tpe'];
type LabelName = keyof typeof Labels.taskNotifications;

/** The text and icon for each kind of notification. Kinds without an icon show the icon of the task. */
const textsAndIcons: Readonly<Record<TaskEventKind, readonly [text?: LabelName, icon?: Icons]>> = {
  CommentAppended: ['commentAppended', Icons.chat],
  TaskCreated: ['taskCreated'],
  TaskContentUpdated: ['contentUpdated'],
  TaskConversationUpdated: ['messageAppended'],
  UpdateLabel: ['labelUpdated'],
  AssignTask: ['taskAssigned', Icons.assignmentChanged],
  OfferTask: ['taskOffered', Icons.assignmentChanged],
  UpdateAssignableTo: ['assignOptionsChanged', Icons.assignmentChanged],
  CloseTask: ['taskClosed'],
  ReopenTask: ['taskOpened'],
  UpdateFiles: ['filesUpdated', Icons.attachment],
  UpdateFile: ['fileUpdated', Icons.attachment],
  AppendFiles: ['filesAdded', Icons.attachment],
  UpdateTaskDue: ['dueDateUpdated', Icons.event],
  UpdateContact: ['contactUpdated', Icons.contactChanged],
  LinkTask: ['taskLinked', Icons.link],
  UnlinkTask: ['taskUnlinked', Icons.link],
  AppendCommunicationMessage: ['messageAppended'],
  CallStatusProgress: [],
  UpdateTaskHashTags: [],
  RemoveTaskHashTags: [],
};

const isMissedCall = (task: ClientUserTask) =>
  task.tpe.__tpe === 'MissedCallTask' ||
  (task.tpe.__tpe === 'CallSessionTask' &&
    !ClientUserTaskSyntax.isOutgoingCall(task) &&
    ClientUserTaskSyntax.answeredAt(task) === undefined);

const getOriginatorName = (originator: UserInfo | Contact) =>
  'userName' in originator ? UserInfoSyntax.fullName(originator) : ContactSyntax.displayName(originator);

/** Asks the parent to open the task of the notification. */
export interface NotificationPressed {
  readonly __tpe: 'NotificationPressed';
  readonly id: ClientNotificationId;
}

/** A row in the notification drawer that says what happened to a task. */
export const NotificationItem = PropsAndSignal<NotificationItem, NotificationPressed>()({
  displayName: 'NotificationItem',
  render: ({ props, send }) => {
    const { id, seen, notification, task, originator, today } = props;
    const [text, icon = task ? taskIcon(task) : Icons.task] =
      textsAndIcons[notification.__tpe === 'TaskUpdated' ? notification.update.__tpe : notification.__tpe];
    const eventText = text ? Labels.taskNotifications[text] : '';
    const name = originator ? getOriginatorName(originator) : '';
    const isCall = task?.tpe.__tpe === 'CallSessionTask';
    const at = timestampMillis(id);
    const { formatTime, formatDate } = Labels.dateTimeFormat;
    const color = seen ? Colors.grayLight : task && isMissedCall(task) ? Colors.red : Colors.green;
    const content = (
      <>
        <Icon
          glyph={icon}
          aria-label={seen ? undefined : Labels.taskNotifications.unread}
          style={[notificationStyle.icon, icon === Icons.link && notificationStyle.smallIcon, { color }]}
        />
        <View style={notificationStyle.texts}>
          <Text numberOfLines={1} style={notificationStyle.title}>
            {isCall ? name : task ? Labels.taskTitle(task) : '…'}
          </Text>
          <Text numberOfLines={2} style={notificationStyle.text}>
            {isCall ? Labels.taskSubtitle(task) : eventText + (name && ` (${name})`)}
          </Text>
          <Text numberOfLines={2} style={notificationStyle.text}>
            {startOfDay(at) === today ? formatTime(at) : formatDate(at, true)}
          </Text>
        </View>
      </>
    );
    if (!task) return <View style={notificationStyle.row}>{content}</View>;
    return (
      <TouchableOpacity onPress={() => send({ __tpe: 'NotificationPressed', id })} style={notificationStyle.row}>
        {content}
      </TouchableOpacity>
    );
  },
});
