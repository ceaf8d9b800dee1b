import { type LazyModule, lazyImport } from '../../core/lazyImport';
import { Effect } from '../../effect';
import type { RouteName } from '../../services/navigation/Route';
import type { ScreenDefinition, ScreenDefinitions } from '../../ui/framework/ScreenDefinition';
import { teamScreen } from '../team/TeamScreen';

const firstRows = { Team: teamScreen };
const firstModule: LazyModule<typeof firstRows> = { getLoaded: () => firstRows, load: Effect.succeed(firstRows) };
// All other screens are loaded when one of them first opens. For browsers, each import below is a separate file, and
// the last one is prefetched first. With more and smaller files, the user's own requests would wait behind them.
const customerModule = lazyImport(async () => (await import('./customerRows')).customerRows);
const otherModule = lazyImport(async () => (await import('./otherRows')).otherRows);

/** Tells for each screen which module contains its row. */
const rowModules: { readonly [N in RouteName]: LazyModule<{ readonly [Own in N]: ScreenDefinition<N> }> } = {
  AddressBook: customerModule,
  AddressBookFilter: customerModule,
  Call: otherModule,
  CallTransfer: otherModule,
  ContactAdd: customerModule,
  ContactEmailSelector: customerModule,
  ContactSelector: customerModule,
  ContactSingle: customerModule,
  EmailDetail: customerModule,
  GroupSingle: otherModule,
  Groups: otherModule,
  InviteUsers: otherModule,
  LabelTypeSelector: customerModule,
  MailAccountSelector: customerModule,
  MessengerChat: otherModule,
  NewEmail: customerModule,
  Settings: otherModule,
  SkillSelector: otherModule,
  TaskAdd: otherModule,
  TaskComments: otherModule,
  TaskCompleteWithHashTags: otherModule,
  TaskDetail: otherModule,
  TaskEdit: otherModule,
  TaskQueryFilter: otherModule,
  Tasks: otherModule,
  Team: firstModule,
  UserEdit: otherModule,
  UserManagement: otherModule,
  UserSelector: otherModule,
  UserSingle: otherModule,
};

export const screenNames = Object.keys(rowModules) as readonly RouteName[];
/** Loads the module of a screen if necessary. Resolves with the screen's row. */
export const loadScreenDefinition = (name: RouteName) =>
  Effect.map(rowModules[name].load as LazyModule<ScreenDefinitions>['load'], (rows) => rows[name] as ScreenDefinition);
/** Returns the row of a screen whose module is already loaded. */
export const getScreenDefinition = (name: RouteName) =>
  (rowModules[name].getLoaded() as ScreenDefinitions | undefined)?.[name] as ScreenDefinition;
