import { Effect } from '../../effect';
import type { RoomInfo } from '../../messages/messaging/RoomInfo';
import type { RoomGroupId, UserId } from '../../messages/shared/Ids';
import type { UserInfo } from '../../messages/user/UserInfo';
import type { MessagingState } from '../../session/chat/MessagingState';
import {
  ChatNotificationItem,
  type ChatRoomInvitationResult,
  getChatNotificationKey,
  makeChatNotificationProps,
} from '../../ui/components/notification/ChatNotificationItem';
import { SList } from '../../ui/components/SList';
import { PropsAndSignal } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';

export interface ChatNotificationPanel extends Pick<MessagingState, 'privateUnread' | 'roomNotifications'> {
  readonly users: ReadonlyMap<UserId, UserInfo>;
  readonly rooms: ReadonlyMap<RoomGroupId, RoomInfo>;
  readonly currentUser: UserId;
}

const ChatList = SList<ChatNotificationItem, ChatRoomInvitationResult>({
  row: ChatNotificationItem,
  key: getChatNotificationKey,
});

/** Lists unread chats and room invitations. Signals how the user responds to an invitation. */
export const ChatNotificationPanel = PropsAndSignal<ChatNotificationPanel, ChatRoomInvitationResult>()({
  displayName: 'ChatNotificationPanel',
  render: ({ props, send }) => {
    const { privateUnread, roomNotifications } = props;
    const items = [...privateUnread.values(), ...roomNotifications.values()];
    return (
      <ChatList
        items={items.map((notification) => makeChatNotificationProps(notification, props))}
        empty={{ text: Labels.notificationPanel.noUnreadChatMessages }}
        dark
        signal={(event) => (event.__tpe === 'SLEventSeen' ? send(event.event) : Effect.void)}
      />
    );
  },
});
