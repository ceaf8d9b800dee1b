import type { ScreenDefinitions } from '../../ui/framework/ScreenDefinition';
import { callScreen } from '../call/CallScreen';
import { callTransferScreen } from '../call/CallTransferScreen';
import { groupChatScreen } from '../chat/GroupChatScreen';
import { messagingTab } from '../chat/MessagingTab';
import { messengerChatScreen } from '../messenger/MessengerChatScreen';
import { settingsScreen } from '../settings/SettingsScreen';
import { hashTagSelector } from '../task/hashTagSelector';
import { taskCommentScreen } from '../task/TaskCommentScreen';
import { taskDetailScreen } from '../task/TaskDetailScreen';
import { taskForm } from '../task/TaskForm';
import { taskQueryScreen } from '../task/TaskQueryScreen';
import { taskScreen } from '../task/TaskScreen';
import { userSelector } from '../task/userSelector';
import { addUsersScreen } from '../userManagement/AddUsersScreen';
import { userEditScreen } from '../userManagement/UserEditScreen';
import { userManagementScreen } from '../userManagement/UserManagementScreen';
import { skillSelector } from './skillSelector';

export const otherScreens = {
  Call: callScreen,
  CallTransfer: callTransferScreen,
  GroupSingle: messagingTab,
  Groups: groupChatScreen,
  InviteUsers: addUsersScreen,
  MessengerChat: messengerChatScreen,
  Settings: settingsScreen,
  SkillSelector: skillSelector,
  TaskAdd: taskForm,
  TaskComments: taskCommentScreen,
  TaskCompleteWithHashTags: hashTagSelector,
  TaskDetail: taskDetailScreen,
  TaskEdit: taskForm,
  TaskQueryFilter: taskQueryScreen,
  Tasks: taskScreen,
  UserEdit: userEditScreen,
  UserManagement: userManagementScreen,
  UserSelector: userSelector,
  UserSingle: messagingTab,
} satisfies ScreenDefinitions;
