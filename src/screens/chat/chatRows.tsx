import type { Session } from '../../session/Session';
import { TitleNavBar } from '../../ui/components/TitleNavBar';
import { screen } from '../../ui/framework/kinds';
import type { ScreenRows } from '../../ui/framework/ScreenRow';
import { Labels } from '../../ui/labels/Labels';
import { RoomHeader, UserHeader } from './ChatHeaders';
import { GroupChatScreen, groupChatProps } from './GroupChatScreen';
import { type ChatRoute, MessagingTab, messagingTabProps, onMessagingTabEvent, roomOf } from './MessagingTab';

const chat = {
  prepare: (route: ChatRoute, { chats, userId }: Session) => chats.open(roomOf(route, userId)),
  screen: screen(MessagingTab, messagingTabProps, onMessagingTabEvent),
  noticeTop: 0,
};

export const chatRows = {
  Groups: {
    screen: screen(GroupChatScreen, groupChatProps),
    header: () => <TitleNavBar leading="menu" title={Labels.navigation.groups} />,
    opens: 'Once',
  },
  GroupSingle: { ...chat, header: (route) => <RoomHeader {...route} /> },
  UserSingle: { ...chat, header: (route) => <UserHeader {...route} /> },
} satisfies ScreenRows;
