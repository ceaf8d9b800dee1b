import { StyleSheet, View } from 'react-native';
import type { UserClientNotification } from '../../messages/feed/UserClientNotification';
import * as UserNotificationTypeSyntax from '../../messages/feed/UserNotificationTypeSyntax';
import type { UserId } from '../../messages/shared/Ids';
import * as TaskRequestOwnerSyntax from '../../messages/shared/TaskRequestOwnerSyntax';
import type { UserInfo } from '../../messages/user/UserInfo';
import type { TaskNotificationState } from '../../session/feed/TaskNotificationState';
import * as TaskNotificationStateSyntax from '../../session/feed/TaskNotificationStateSyntax';
import { BelowNotice } from '../../ui/components/NoticeArea';
import { NotificationItem, type NotificationPressed } from '../../ui/components/notification/NotificationItem';
import { SList } from '../../ui/components/SList';
import { PropsAndSignal } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import { Button } from '../../ui/native/Button';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';

export interface TaskNotificationPanel {
  readonly feed: TaskNotificationState;
  readonly users: ReadonlyMap<UserId, UserInfo>;
  /** Start of the current day, in milliseconds since 1970. */
  readonly today: number;
}
export type TaskNotificationPanelEvent =
  { readonly __tpe: 'TaskNotificationEndReached' } | { readonly __tpe: 'MarkAllRead' } | NotificationPressed;

const NotificationList = SList<NotificationItem, NotificationPressed>({ row: NotificationItem, key: ({ id }) => id });

const originator = ({ feed, users }: TaskNotificationPanel, { tpe }: UserClientNotification) => {
  const owner = UserNotificationTypeSyntax.requestOwner(tpe);
  const userId = TaskRequestOwnerSyntax.userId(owner);
  if (userId) return users.get(userId);
  const contactId = TaskRequestOwnerSyntax.contactId(owner);
  return contactId && feed.ownerContacts.get(contactId);
};

/** Lists the notifications about tasks, newest first. */
export const TaskNotificationPanel = PropsAndSignal<TaskNotificationPanel, TaskNotificationPanelEvent>()({
  displayName: 'TaskNotificationPanel',
  render: ({ props, send }) => {
    const { feed, today } = props;
    const items = feed.notifications
      .filter(({ tpe }) => !UserNotificationTypeSyntax.isCallStatusProgress(tpe))
      .map(
        (notification): NotificationItem => ({
          id: notification.notificationId,
          seen: TaskNotificationStateSyntax.isSeen(feed, notification),
          notification: notification.tpe,
          task: feed.notificationTasks.get(notification.tpe.taskId),
          originator: originator(props, notification),
          today,
        }),
      );
    return (
      <View style={Container.fill}>
        <View style={Container.fill}>
          <NotificationList
            items={items}
            pages={feed.pages}
            empty={{ text: Labels.notificationPanel.noNotifications }}
            dark
            // Scrolls to the newest notification whenever the drawer opens.
            scrollResetKey={feed.drawerOpen}
            signal={(event) =>
              send(event.__tpe === 'SLEventSeen' ? event.event : { __tpe: 'TaskNotificationEndReached' })
            }
          />
        </View>
        <BelowNotice>
          <View style={styles.footer}>
            <Button
              title={Labels.notificationPanel.markAllAsRead}
              disabled={TaskNotificationStateSyntax.countUnseen(feed) === 0}
              onPress={() => send({ __tpe: 'MarkAllRead' })}
            />
          </View>
        </BelowNotice>
      </View>
    );
  },
});

const styles = StyleSheet.create({ footer: { padding: Dimensions.space8 } });
