import type { ScreenRows } from '../../ui/framework/ScreenRow';
import { groupChatScreen } from './GroupChatScreen';
import { messagingTab } from './MessagingTab';

export const chatRows = {
  Groups: groupChatScreen,
  GroupSingle: messagingTab,
  UserSingle: messagingTab,
} satisfies ScreenRows;
