import type { Type } from '../../core/Codec';
import { idCodecOf } from '../../core/Id';
import { isDeepEqual } from '../../core/isDeepEqual';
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

/** Identifies an e-mail that is being written, since several can be open at once. */
export const ComposerId = idCodecOf('Composer');
export type ComposerId = Type<typeof ComposerId>;

type NoParameters = Record<never, never>;
type DueTask = { taskId: TaskId; due: number };

/** What the skill selector changes: the filter of the team screen, or the skills of a task form. */
export type SkillSelectorModify = 'TeamFilter' | 'TaskSelector';

/**
 * The parameters of each screen. The navigation stack stores them, so they must be plain JSON: ids and simple values,
 * never whole records. Screens read everything else from the state.
 */
interface RouteParameters {
  AddressBook: NoParameters;
  /** The parameters are the current filter of the contact list. */
  AddressBookFilter: { contactType: readonly ContactTypeQuery[]; hasQuelvan: boolean; includeDeactivated: boolean };
  Call: { leg: CallLegId };
  CallTransfer: { sessionId: CallSessionId };
  /** The form for a new contact. The address book service stores the unsaved contact under `contactId`. */
  ContactAdd: { contactId: ContactId };
  /** Selects a recipient of an e-mail. */
  ContactEmailSelector: { destination: DestinationType };
  /** Selects the customer of a task. */
  ContactSelector: NoParameters;
  ContactSingle: { contactId: ContactId };
  EmailDetail: { mailId: CommunicationMessageId; taskId: TaskId };
  GroupSingle: { roomId: RoomGroupId };
  Groups: NoParameters;
  InviteUsers: NoParameters;
  /** Selects the type of a phone number or e-mail address while a contact is edited. A new entry has no `key` yet. */
  LabelTypeSelector: { contactId: ContactId; emailTypes: boolean; key?: number; chosen: string; customText?: string };
  MailAccountSelector: NoParameters;
  MessengerChat: { taskId: TaskId };
  NewEmail: {
    composerId: ComposerId;
    taskId?: TaskId;
    subject?: string;
    previousMail?: { mailId: CommunicationMessageId; attachments: boolean };
    forward: boolean;
  };
  Settings: NoParameters;
  SkillSelector: { mode: SkillSelectorModify };
  /** `taskId` is the id of the new task. It is generated in advance, so that a retry cannot create a second task. */
  TaskAdd: { taskId: TaskId; followUpOf?: DueTask };
  TaskComments: { taskId: TaskId };
  TaskCompleteWithHashTags: DueTask;
  /** Shows a task. If `messageId` is one of its e-mails, shows that e-mail instead. */
  TaskDetail: { taskId: TaskId; workspaceId?: WorkspaceId; messageId?: CommunicationMessageId };
  TaskEdit: { taskId: TaskId };
  TaskQueryFilter: NoParameters;
  Tasks: NoParameters;
  Team: NoParameters;
  UserEdit: { userId: UserId };
  UserManagement: NoParameters;
  UserSelector: NoParameters;
  UserSingle: { userId: UserId };
}
export type RouteName = keyof RouteParameters;
/** A screen with its parameters. `N` limits it to certain screens. */
export type Route<N extends RouteName = RouteName> = {
  [K in N]: { readonly __tpe: K } & { readonly [F in keyof RouteParameters[K]]: RouteParameters[K][F] };
}[N];

/**
 * Returns the part of a route that identifies the screen's content. For a task, this is only the task id, without the
 * workspace and e-mail.
 */
const contentKeyOf = (route: Route): unknown =>
  route.__tpe === 'TaskDetail' ? { __tpe: route.__tpe, taskId: route.taskId } : route;
export const haveSameContent = (a: Route, b: Route): boolean => isDeepEqual(contentKeyOf(a), contentKeyOf(b));

/** Returns a predicate that matches the screen opened with `route`. */
export const matchesRoute =
  (route: Route) =>
  (shown: Route): boolean =>
    haveSameContent(shown, route);

/** The routes on the navigation stack. The last one is visible. */
export type NavigationState = readonly Route[];

/** The menu entries, from top to bottom. Each opens the screen of the same name. */
export const routeSections = ['Team', 'Groups', 'Tasks', 'AddressBook', 'Settings', 'UserManagement'] as const;
export type RouteSection = (typeof routeSections)[number];

export const isSection = (name: RouteName): name is RouteSection => routeSections.some((section) => section === name);

/** The menu section that the user is in: the topmost screen of the stack that has a menu entry. */
export const currentSection = (routes: NavigationState): RouteSection =>
  routes
    .map(({ __tpe }) => __tpe)
    .filter(isSection)
    .at(-1) ?? 'Team';
