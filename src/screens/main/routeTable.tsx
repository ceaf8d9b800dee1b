import { type Later, later } from '../../core/later';
import { Effect } from '../../effect';
import type { RouteName } from '../../services/navigation/Route';
import type { ScreenRow, ScreenRows } from '../../ui/framework/ScreenRow';
import { teamRows } from '../team/teamRows';

/** The first screen. */
const team: Later<typeof teamRows> = { held: () => teamRows, load: Effect.succeed(teamRows) };
// Any other area is loaded when one of its screens is first opened. In a browser the last of these is fetched first.
const userManagement = later(async () => (await import('../userManagement/userManagementRows')).userManagementRows);
const settings = later(async () => (await import('../settings/settingsRows')).settingsRows);
const call = later(async () => (await import('../call/callRows')).callRows);
const messenger = later(async () => (await import('../messenger/messengerRows')).messengerRows);
const email = later(async () => (await import('../email/emailRows')).emailRows);
const contact = later(async () => (await import('../contact/contactRows')).contactRows);
const skills = later(async () => ({ SkillSelector: (await import('./skillSelector')).skillSelector }));
const chat = later(async () => (await import('../chat/chatRows')).chatRows);
const task = later(async () => (await import('../task/taskRows')).taskRows);

/** Where each screen is. */
const areas: { readonly [N in RouteName]: Later<{ readonly [Own in N]: ScreenRow<N> }> } = {
  AddressBook: contact,
  AddressBookFilter: contact,
  Call: call,
  CallTransfer: call,
  ContactAdd: contact,
  ContactEmailSelector: contact,
  ContactSelector: contact,
  ContactSingle: contact,
  EmailDetail: email,
  GroupSingle: chat,
  Groups: chat,
  InviteUsers: userManagement,
  LabelTypeSelector: contact,
  MailAccountSelector: email,
  MessengerChat: messenger,
  NewEmail: email,
  Settings: settings,
  SkillSelector: skills,
  TaskAdd: task,
  TaskComments: task,
  TaskCompleteWithHashTags: task,
  TaskDetail: task,
  TaskEdit: task,
  TaskQueryFilter: task,
  Tasks: task,
  Team: team,
  UserEdit: userManagement,
  UserManagement: userManagement,
  UserSelector: task,
  UserSingle: chat,
};

export const screenNames = Object.keys(areas) as readonly RouteName[];
/** Yields the row of a screen, once that is there. */
export const loadRow = (name: RouteName) =>
  Effect.map(areas[name].load as Later<ScreenRows>['load'], (rows) => rows[name] as ScreenRow);
/** For a screen that has been opened. */
export const rowOf = (name: RouteName) => (areas[name].held() as ScreenRows | undefined)?.[name] as ScreenRow;
