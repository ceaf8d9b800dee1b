import { type Later, later } from '../../core/later';
import { Effect } from '../../effect';
import type { RouteName } from '../../services/navigation/Route';
import type { ScreenRow, ScreenRows } from '../../ui/framework/ScreenRow';
import { teamScreen } from '../team/TeamScreen';

const firstRow = { Team: teamScreen };
const first: Later<typeof firstRow> = { loaded: () => firstRow, load: Effect.succeed(firstRow) };
// All other screens are loaded when one of them first opens. For browsers, each import below is a separate file, and
// the last one is prefetched first. With more and smaller files, the user's own requests would wait behind them.
const customers = later(async () => (await import('./customerRows')).customerRows);
const others = later(async () => (await import('./otherRows')).otherRows);

/** Tells for each screen which module contains its row. */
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
/** Loads the module of a screen if necessary. Resolves with the screen's row. */
export const loadRow = (name: RouteName) =>
  Effect.map(areas[name].load as Later<ScreenRows>['load'], (rows) => rows[name] as ScreenRow);
/** Returns the row of a screen whose module is already loaded. */
export const rowOf = (name: RouteName) => (areas[name].loaded() as ScreenRows | undefined)?.[name] as ScreenRow;
