import { type Later, later } from '../../core/later';
import { Effect } from '../../effect';
import type { RouteName } from '../../services/navigation/Route';
import type { ScreenRow, ScreenRows } from '../../ui/framework/ScreenRow';
import { teamScreen } from '../team/TeamScreen';

const firstRow = { Team: teamScreen };
const first: Later<typeof firstRow> = { loaded: () => firstRow, load: Effect.succeed(firstRow) };
// The others are loaded when one of them is first opened. In a browser each of these is a file, and the last one is
// fetched first. More and smaller ones would take up the line, and what the user does meanwhile would have to wait.
const customers = later(async () => (await import('./customerRows')).customerRows);
const others = later(async () => (await import('./otherRows')).otherRows);

/** Where each screen is. */
const areas: { readonly [N in RouteName]: Later<{ readonly [Own in N]: ScreenRow<N> }> } = {
  AddressBook: customers,
  AddressBookFilter: customers,
  Call: others,
  CallTransfer: others,
  ContactAdd: customers,
  ContactEmailSelector: customers,
  ContactSelector: customers,
  ContactSingle: customers,
  EmailDetail: customers,
  GroupSingle: others,
  Groups: others,
  InviteUsers: others,
  LabelTypeSelector: customers,
  MailAccountSelector: customers,
  MessengerChat: others,
  NewEmail: customers,
  Settings: others,
  SkillSelector: others,
  TaskAdd: others,
  TaskComments: others,
  TaskCompleteWithHashTags: others,
  TaskDetail: others,
  TaskEdit: others,
  TaskQueryFilter: others,
  Tasks: others,
  Team: first,
  UserEdit: others,
  UserManagement: others,
  UserSelector: others,
  UserSingle: others,
};

export const screenNames = Object.keys(areas) as readonly RouteName[];
/** Yields the row of a screen, once that is there. */
export const loadRow = (name: RouteName) =>
  Effect.map(areas[name].load as Later<ScreenRows>['load'], (rows) => rows[name] as ScreenRow);
/** For a screen that has been opened. */
export const rowOf = (name: RouteName) => (areas[name].loaded() as ScreenRows | undefined)?.[name] as ScreenRow;
