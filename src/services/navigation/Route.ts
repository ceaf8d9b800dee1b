import type { Type } from '../../core/Codec';
import { idOf } from '../../core/Id';
import { same } from '../../core/same';
import type { CallLegId } from '../../messages/call/CallLegId';
import type { ContactTypeQuery } from '../../messages/contact/ContactQuery';
import type { DestinationType } from '../../messages/email/DestinationType';
import type {
  CallSessionId,
  CommunicationMessageId,
  ContactId,
  RoomGroupId,
  TaskId,
  UserId,
  WorkspaceId,
} from '../../messages/shared/Ids';

/** Tells open composers of e-mails apart. */
export const ComposerId = idOf('Composer');
export type ComposerId = Type<typeof ComposerId>;

type Nothing = Record<never, never>;
type DueTask = { taskId: TaskId; due: number };

/** The team screen's filter, or the skills of a task form. */
export type SkillSelectorModify = 'TeamFilter' | 'TaskSelector';

/**
 * Every screen of the stack with what it needs to open. The navigator keeps it as the route's parameters,
 * so it is plain JSON: ids and single values, never records. Everything else comes from the state.
 */
interface Routes {
  AddressBook: Nothing;
  /** What the list is filtered by now. */
  AddressBookFilter: { contactType: readonly ContactTypeQuery[]; hasQuelvan: boolean; includeDeactivated: boolean };
  Call: { leg: CallLegId };
  CallTransfer: { sessionId: CallSessionId };
  /** The new contact is already held by the address book, but not yet stored. */
  ContactAdd: { contactId: ContactId };
  /** For a recipient of an e-mail. */
  ContactEmailSelector: { destination: DestinationType };
  /** For the customer of a task. */
  ContactSelector: Nothing;
  ContactSingle: { contactId: ContactId };
  EmailDetail: { mailId: CommunicationMessageId; taskId: TaskId };
  GroupSingle: { roomId: RoomGroupId };
  Groups: Nothing;
  InviteUsers: Nothing;
  /** For a phone number or e-mail address of a contact that is being edited: one that it begins has no key yet. */
  LabelTypeSelector: { contactId: ContactId; emailTypes: boolean; key?: number; chosen: string; customText?: string };
  MailAccountSelector: Nothing;
  MessengerChat: { taskId: TaskId };
  NewEmail: {
    composerId: ComposerId;
    taskId?: TaskId;
    subject?: string;
    previousMail?: { mailId: CommunicationMessageId; attachments: boolean };
    forward: boolean;
  };
  Settings: Nothing;
  SkillSelector: { mode: SkillSelectorModify };
  /** The new task has its id from the beginning: however often it is sent, it is one task. */
  TaskAdd: { taskId: TaskId; followUpOf?: DueTask };
  TaskComments: { taskId: TaskId };
  TaskCompleteWithHashTags: DueTask;
  /** With a message it opens that e-mail of the task instead. */
  TaskDetail: { taskId: TaskId; workspaceId?: WorkspaceId; messageId?: CommunicationMessageId };
  TaskEdit: { taskId: TaskId };
  TaskQueryFilter: Nothing;
  Tasks: Nothing;
  Team: Nothing;
  UserEdit: { userId: UserId };
  UserManagement: Nothing;
  UserSelector: Nothing;
  UserSingle: { userId: UserId };
}
export type RouteName = keyof Routes;
/** Any route, or one of those named. */
export type Route<N extends RouteName = RouteName> = {
  [K in N]: { readonly __tpe: K } & { readonly [F in keyof Routes[K]]: Routes[K][F] };
}[N];

/** What a screen shows. Where a task is found does not make it another one. */
const subjectOf = (route: Route): unknown =>
  route.__tpe === 'TaskDetail' ? { __tpe: route.__tpe, taskId: route.taskId } : route;
export const showsSame = (a: Route, b: Route): boolean => same(subjectOf(a), subjectOf(b));

/** Finds the screen that a route has opened. */
export const sameAs =
  (route: Route) =>
  (shown: Route): boolean =>
    showsSame(shown, route);

/** The routes on the stack; the last one is shown. */
export type NavigationState = readonly Route[];

/** The entries of the menu, from the top. Each opens the route of its name. */
export const routeSections = ['Team', 'Groups', 'Tasks', 'AddressBook', 'Settings', 'UserManagement'] as const;
export type RouteSection = (typeof routeSections)[number];

export const isSection = (name: RouteName): name is RouteSection => routeSections.some((section) => section === name);

/** Where in the menu the user is, whatever has been opened from there. */
export const section = (routes: NavigationState): RouteSection =>
  routes
    .map(({ __tpe }) => __tpe)
    .filter(isSection)
    .at(-1) ?? 'Team';
