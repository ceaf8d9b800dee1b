import type { UserNotificationType } from '../../src/messages/feed/UserNotificationType';
import * as AssignableToSyntax from '../../src/messages/shared/AssignableToSyntax';
import type { UserId } from '../../src/messages/shared/Ids';
import type { TaskRequestOwner } from '../../src/messages/shared/TaskRequestOwner';
import * as TaskRequestOwnerSyntax from '../../src/messages/shared/TaskRequestOwnerSyntax';
import type { ClientUserTask } from '../../src/messages/task/ClientUserTask';
import * as TaskAssigneeSyntax from '../../src/messages/task/TaskAssigneeSyntax';
import type { Company } from '../company/company';
import { newId } from '../company/newId';
import { canSeeTask } from '../getVisibleTask';
import { clientsOf } from '../push';

export const toRequestOwner = (userId: UserId) => ({ __tpe: 'UserRequestOwner', userId }) as const;

/** The content of a notification, to which `notify` adds the ids of the task and its workspace. */
type NotificationContent<T = UserNotificationType> = T extends unknown ? Omit<T, 'taskId' | 'workspaceId'> : never;

/** Notifies everyone involved in a task about a change, except the user who made the change. */
export const notify = (company: Company, task: ClientUserTask, by: TaskRequestOwner, news: NotificationContent) => {
  const { assignee, assignableTo, owner, subscribed, id: taskId, workspaceId } = task;
  const tpe = { ...news, taskId, ...(workspaceId && { workspaceId }) } as UserNotificationType;
  // Users to whom a task is offered by name are notified until somebody takes it.
  const offeredTo = assignableTo && assignee.__tpe !== 'Assigned' ? AssignableToSyntax.users(assignableTo) : [];
  const related = [TaskAssigneeSyntax.user(assignee), TaskRequestOwnerSyntax.userId(owner)];
  const involved = new Set([...related, ...subscribed, ...offeredTo]);
  involved.delete(TaskRequestOwnerSyntax.userId(by));

  for (const userId of involved) {
    const person = userId && company.people.get(userId);
    if (!person || !canSeeTask(person, task)) continue;
    const notification = { notificationId: newId<'ClientNotification'>(), tpe, seen: false };
    company.notifications.set(userId, [notification, ...(company.notifications.get(userId) ?? [])]);
    company.channel.push(clientsOf(userId), 'ClientNotification', { __tpe: 'UserClientNotification', ...notification });
  }
};
