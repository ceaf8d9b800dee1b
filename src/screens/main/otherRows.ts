import { callRows } from '../call/callRows';
import { chatRows } from '../chat/chatRows';
import { messengerRows } from '../messenger/messengerRows';
import { settingsRows } from '../settings/settingsRows';
import { taskRows } from '../task/taskRows';
import { userManagementRows } from '../userManagement/userManagementRows';
import { skillSelector } from './skillSelector';

export const otherRows = {
  ...callRows,
  ...chatRows,
  ...messengerRows,
  ...settingsRows,
  ...taskRows,
  ...userManagementRows,
  SkillSelector: skillSelector,
};
