import { type LazyModule, lazyImport } from '../../core/lazyImport';
import { Effect } from '../../effect';
import type { RouteName } from '../../services/navigation/Route';
import type { ScreenDefinition, ScreenDefinitions } from '../../ui/framework/ScreenDefinition';
import { teamScreen } from '../team/TeamScreen';

const firstScreens = { Team: teamScreen };
const firstModule: LazyModule<typeof firstScreens> = {
  getLoaded: () => firstScreens,
  load: Effect.succeed(firstScreens),
};
// Each module below is loaded when one of its screens first opens. Browsers download each module as one file, and also
// prefetch both of them, `otherModule` first. Prefetching many small files would delay the user's own requests.
const customerModule = lazyImport(async () => (await import('./customerScreens')).customerScreens);
const otherModule = lazyImport(async () => (await import('./otherScreens')).otherScreens);

/** The module that contains the definition of each screen. */
const screenModules: { readonly [N in RouteName]: LazyModule<{ readonly [Own in N]: ScreenDefinition<N> }> } = {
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

export const screenNames = Object.keys(screenModules) as readonly RouteName[];
/** Loads the module of a screen if necessary. Resolves with the screen's definition. */
export const loadScreenDefinition = (name: RouteName) =>
  Effect.map(
    screenModules[name].load as LazyModule<ScreenDefinitions>['load'],
    (rows) => rows[name] as ScreenDefinition,
  );
/** Returns the definition of a screen. Its module must be loaded already. */
export const getScreenDefinition = (name: RouteName) =>
  (screenModules[name].getLoaded() as ScreenDefinitions | undefined)?.[name] as ScreenDefinition;
