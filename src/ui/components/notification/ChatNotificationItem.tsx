import { StyleSheet, Text, View } from 'react-native';
import * as RoomIdSyntax from '../../../messages/messaging/RoomIdSyntax';
import type { RoomInfo } from '../../../messages/messaging/RoomInfo';
import * as UserPrivateRoomSyntax from '../../../messages/messaging/UserPrivateRoomSyntax';
import type { ClientMessageContent } from '../../../messages/shared/ClientMessageContent';
import type { RoomGroupId, UserId } from '../../../messages/shared/Ids';
import type { UserInfo } from '../../../messages/user/UserInfo';
import * as UserInfoSyntax from '../../../messages/user/UserInfoSyntax';
import type { Notification } from '../../../session/chat/Notification';
import { PropsAndSignal } from '../../framework/kinds';
import { Labels } from '../../labels/Labels';
import { Button } from '../../native/Button';
import { TouchableOpacity } from '../../native/TouchableOpacity';
import { Colors } from '../../style/Colors';
import { Dimensions } from '../../style/Dimensions';
import { Icons } from '../../style/Icons';
import { Icon } from '../Icon';
import { notificationStyle } from './notificationStyle';

export interface ChatNotificationItem {
  readonly notification: Notification;
  /** The other user of a private chat, or the user who sent the invitation. */
  readonly user?: UserInfo | undefined;
  /** The group room that the unread messages are in. */
  readonly room?: RoomInfo | undefined;
  readonly currentUser: UserId;
}
export interface ChatRoomInvitationResult {
  readonly roomId: RoomGroupId;
  readonly roomName: string;
  readonly accepted: boolean;
}

interface ChatDirectory {
  readonly users: ReadonlyMap<UserId, UserInfo>;
  readonly rooms: ReadonlyMap<RoomGroupId, RoomInfo>;
  readonly currentUser: UserId;
}
/** Makes a row's properties. Includes only the row's own user or room, so that other changes do not re-render it. */
export const makeChatNotificationProps = (
  notification: Notification,
  { users, rooms, currentUser }: ChatDirectory,
): ChatNotificationItem => {
  const item = { notification, currentUser };
  if (notification.__tpe === 'RoomInvitation') return { ...item, user: users.get(notification.invitedBy) };
  const { room } = notification;
  return RoomIdSyntax.isPrivate(room)
    ? { ...item, user: users.get(UserPrivateRoomSyntax.otherParty(room, currentUser)) }
    : { ...item, room: rooms.get(room.room) };
};

export const getChatNotificationKey = ({ notification }: Pick<ChatNotificationItem, 'notification'>): string => {
  const { __tpe, room } = notification;
  if (__tpe === 'RoomInvitation') return `ri_${room}`;
  // Sorted, because the order of the two users in a private chat can change when another message arrives.
  return `rn_${room.__tpe === 'UserPrivateRoom' ? [room.from, room.to].sort().join('_') : room.room}`;
};

const getPreviewText = (content: ClientMessageContent) =>
  content.__tpe === 'ClientTextContent' ? content.content : content.fileName;

/** A row in the notification drawer: an invitation to a room, or a link to a chat with unread messages. */
export const ChatNotificationItem = PropsAndSignal<ChatNotificationItem, ChatRoomInvitationResult>()({
  displayName: 'ChatNotificationItem',
  render: ({ props: { notification, user, room, currentUser }, send, navigator }) => {
    const userName = user && UserInfoSyntax.fullName(user);
    if (notification.__tpe === 'RoomInvitation') {
      const renderAnswerButton = (label: string, accepted: boolean) => (
        <View style={styles.answer}>
          <Button
            title={label}
            color={accepted ? Colors.green : Colors.red}
            onPress={() => send({ roomId: notification.room, roomName: notification.label, accepted })}
          />
        </View>
      );
      const { invitesYouToRoom, accept, reject } = Labels.notificationPanel;
      return (
        <View
          role="group"
          aria-label={`${userName ?? ''} ${invitesYouToRoom} ${notification.label}`}
          style={[notificationStyle.row, styles.invitation]}
        >
          <Text numberOfLines={1} style={notificationStyle.title}>
            {userName}
          </Text>
          <Text style={notificationStyle.text}>
            {invitesYouToRoom} <Text style={notificationStyle.title}>{notification.label}</Text>
          </Text>
          <View style={styles.answers}>
            {renderAnswerButton(accept, true)}
            {renderAnswerButton(reject, false)}
          </View>
        </View>
      );
    }

    const { message, count, room: chat } = notification;
    const { noSuchUser, noSuchRoom } = Labels.chat;
    const [title, route] = RoomIdSyntax.isPrivate(chat)
      ? [
          userName ?? noSuchUser,
          { __tpe: 'UserSingle', userId: UserPrivateRoomSyntax.otherParty(chat, currentUser) } as const,
        ]
      : [room?.label ?? noSuchRoom, { __tpe: 'GroupSingle', roomId: chat.room } as const];
    return (
      <TouchableOpacity onPress={() => navigator.push(route)} style={notificationStyle.row}>
        <Icon glyph={Icons.chat} style={[notificationStyle.icon, styles.icon]} />
        <View style={notificationStyle.texts}>
          <Text numberOfLines={1} style={notificationStyle.title}>
            {title}
          </Text>
          <Text numberOfLines={3} style={notificationStyle.text}>
            {count > 1 ? Labels.notificationPanel.newMessages(count) : getPreviewText(message.content)}
          </Text>
        </View>
      </TouchableOpacity>
    );
  },
});

const styles = StyleSheet.create({
  icon: { color: Colors.green },
  invitation: { flexDirection: 'column', minHeight: 112 },
  // The buttons are side by side if their titles fit, otherwise one below the other.
  answers: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignSelf: 'stretch',
    gap: Dimensions.space8,
    marginTop: Dimensions.space8,
  },
  answer: { flexGrow: 1 },
});
