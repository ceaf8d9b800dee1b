import type { RouteName } from '../../services/navigation/Route';
import { SkillSelectorScreen } from '../../ui/components/SkillSelectorScreen';
import { screen } from '../../ui/framework/kinds';
import type { ScreenRow, ScreenRows } from '../../ui/framework/ScreenRow';
import { callRows } from '../call/callRows';
import { chatRows } from '../chat/chatRows';
import { contactRows } from '../contact/contactRows';
import { emailRows } from '../email/emailRows';
import { messengerRows } from '../messenger/messengerRows';
import { settingsRows } from '../settings/settingsRows';
import { taskRows } from '../task/taskRows';
import { teamRows } from '../team/teamRows';
import { userManagementRows } from '../userManagement/userManagementRows';
import { onSkillSelectorEvent, openSkillSelector, skillSelectorHeader, skillSelectorProps } from './skillSelector';

/** Every screen that the app has. */
export const routeTable: ScreenRows = {
  ...callRows,
  ...chatRows,
  ...contactRows,
  ...emailRows,
  ...messengerRows,
  ...settingsRows,
  ...taskRows,
  ...teamRows,
  ...userManagementRows,
  SkillSelector: {
    prepare: openSkillSelector,
    screen: screen(SkillSelectorScreen, skillSelectorProps, onSkillSelectorEvent),
    header: skillSelectorHeader,
  },
};
export const rowOf = (name: RouteName) => routeTable[name] as ScreenRow | undefined;
