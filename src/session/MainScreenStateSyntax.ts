import { change, changeField, withEntry } from '../core/change';
import { compareByText } from '../core/compareByText';
import { isDeepEqual } from '../core/isDeepEqual';
import type { HashTagConfig } from '../messages/config/HashTagConfig';
import * as HashTagConfigSyntax from '../messages/config/HashTagConfigSyntax';
import type { GatewayUpdate } from '../messages/gateway/GatewayUpdate';
import * as MailAccountSyntax from '../messages/gateway/MailAccountSyntax';
import type { TaskId, UserId } from '../messages/shared/Ids';
import type { UserInfo } from '../messages/user/UserInfo';
import * as UserInfoSyntax from '../messages/user/UserInfoSyntax';
import { matchesRoute, type NavigationState, type Route } from '../services/navigation/Route';
import type { ComposerDefaults } from './email/Composer';
import * as EmailStateSyntax from './email/EmailStateSyntax';
import * as TaskNotificationStateSyntax from './feed/TaskNotificationStateSyntax';
import type { MainScreenState } from './MainScreenState';
import type { TaskFormState } from './task/TaskFormState';
import * as TaskStateSyntax from './task/TaskStateSyntax';

/** Whether push messages arrive. Returns false if the connection seems dead, even though it may still recover. */
export const isConnected = ({ connectionId, connectionProblem }: MainScreenState): boolean =>
  connectionId !== undefined && connectionProblem === undefined;

const isFormBeingSent = ({ tasks, email, invitationForm }: MainScreenState, form: Route): boolean => {
  switch (form.__tpe) {
    case 'NewEmail': {
      const composer = email.composers.get(form.composerId);
      return (
        composer !== undefined &&
        EmailStateSyntax.isSendingOrSent(composer) &&
        EmailStateSyntax.hasUnsentChanges(composer)
      );
    }
    case 'TaskAdd':
    case 'TaskEdit':
      return tasks.forms.get(form.taskId)?.progress === 'Saving';
    case 'InviteUsers':
      return invitationForm.some(({ isSending }) => isSending);
    default:
      return false;
  }
};

/**
 * Stores the new navigation stack, and discards the content of closed forms and e-mails. Keeps forms that are being
 * sent or could not be sent. Also keeps the e-mail that the user is forwarding, because the composer lists the
 * e-mail's attachments.
 */
export const applyNavigation = (state: MainScreenState, routes: NavigationState): MainScreenState => {
  const earlier = [...state.closedForms, ...state.navigationState];
  const isClosed = (route: Route) => !routes.some(matchesRoute(route));
  const failedForms = state.failedForms.filter(([form]) => isClosed(form));
  const closedForms = earlier.filter(
    (route) =>
      isClosed(route) && (isFormBeingSent(state, route) || failedForms.some(([form]) => matchesRoute(route)(form))),
  );
  /**
   * Removes the entries whose screens were closed, but not those whose screens are about to open. Sorts the rest like
   * the navigation stack, because pickers change the last entry, which must belong to the topmost form.
   */
  const keepOpenEntries = <K, V>(all: ReadonlyMap<K, V>, idOf: (route: Route) => K | false | undefined) => {
    const [before, now] = [earlier.map(idOf), [...closedForms, ...routes].map(idOf)];
    const positionOf = (id: K) => (now.includes(id) ? now.lastIndexOf(id) : now.length);
    const kept = [...all].filter(([id]) => now.includes(id) || !before.includes(id));
    return new Map(kept.sort(([a], [b]) => positionOf(a) - positionOf(b)));
  };
  return change(state, {
    navigationState: routes,
    closedForms,
    failedForms,
    tasks: changeField(state.tasks, 'forms', (forms) =>
      keepOpenEntries(forms, (route) => (route.__tpe === 'TaskAdd' || route.__tpe === 'TaskEdit') && route.taskId),
    ),
    email: change(state.email, {
      composers: keepOpenEntries(state.email.composers, (route) => route.__tpe === 'NewEmail' && route.composerId),
      displayed: keepOpenEntries(state.email.displayed, (route) =>
        route.__tpe === 'NewEmail' ? route.previousMail?.mailId : route.__tpe === 'EmailDetail' && route.mailId,
      ),
    }),
  });
};

/** Records that a form could not be sent after the user had closed it. */
export const addFailedForm = (state: MainScreenState, form: Route, title: string | undefined): MainScreenState => {
  const isOther = (route: Route) => !matchesRoute(form)(route);
  return change(state, {
    closedForms: [...state.closedForms.filter(isOther), form],
    failedForms: [...state.failedForms.filter(([route]) => isOther(route)), [form, title]],
  });
};

export const applyGatewayUpdate = (state: MainScreenState, update: GatewayUpdate): MainScreenState =>
  changeField(state, 'gateways', (gateways) =>
    withEntry(gateways, update.gwId, update.__tpe === 'RemoveGateway' ? undefined : update),
  );

/** The e-mail accounts that the user is allowed to send from. */
export const validAccountsForUser = ({ gateways, userAuxTeam, overriddenSkills }: MainScreenState, userId: UserId) =>
  MailAccountSyntax.validAccountsForUser(
    gateways.values(),
    userAuxTeam.users.get(userId),
    overriddenSkills.get(userId),
  );

/** Opens a composer. Its sender is the first preferred account that the user can use, otherwise their first account. */
export const openComposer = (
  state: MainScreenState,
  userId: UserId,
  { composerId, subject }: Route<'NewEmail'>,
  { recipients, accounts = [] }: ComposerDefaults,
): MainScreenState => {
  const valid = validAccountsForUser(state, userId);
  const sender = accounts.find((account) => valid.some((one) => isDeepEqual(one, account))) ?? valid[0];
  const composer = { subject, recipients, ...(sender && { sender }) };
  return changeField(state, 'email', (email) => EmailStateSyntax.openComposer(email, composerId, composer));
};

/** The hashtags that are offered when the user completes the task. */
export const offeredCloseHashTags = (state: MainScreenState, taskId: TaskId): readonly HashTagConfig[] => {
  const task = TaskStateSyntax.findTask(state.tasks, taskId);
  if (!task) return [];
  return [...state.configuration.hashTags.values()].filter((config) =>
    HashTagConfigSyntax.isOfferedOnTaskClose(config, task),
  );
};

/** The skills and assignees chosen in a task form, sorted by name. Leaves out choices that are not confirmed yet. */
export const selectedSkillsAndUsers = (
  { configuration, userAuxTeam }: MainScreenState,
  { formSkills, formAssignees }: TaskFormState,
) => ({
  skills: [...configuration.skills.values()]
    .filter(({ id }) => formSkills.value.has(id))
    .sort(compareByText(({ label }) => label)),
  users: [...userAuxTeam.users.values()]
    .filter(({ id }) => formAssignees.value.has(id))
    .sort(compareByText(({ lastName }) => lastName)),
});

/** The users listed in the assignee picker, filtered by its search text. */
export const userList = ({ tasks, userAuxTeam }: MainScreenState): readonly UserInfo[] => {
  return [...userAuxTeam.users.values()]
    .filter(UserInfoSyntax.makeSearchFilter(TaskStateSyntax.topForm(tasks)?.searchText))
    .sort(compareByText(({ lastName }) => lastName));
};

/** The number on the notifications button: unseen notifications, unread chats and room invitations. */
export const badgeCount = ({ taskNotifications, messaging }: MainScreenState): number =>
  TaskNotificationStateSyntax.countUnseen(taskNotifications) +
  messaging.privateUnread.size +
  messaging.roomNotifications.size;
