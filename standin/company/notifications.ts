import type { UserClientNotification } from '../../src/messages/feed/UserClientNotification';
import type { UserNotificationType } from '../../src/messages/feed/UserNotificationType';
import type { UserId } from '../../src/messages/shared/Ids';
import type { TaskRequestOwner } from '../../src/messages/shared/TaskRequestOwner';
import type { ClientUserTask } from '../../src/messages/task/ClientUserTask';
import type { Chance } from './chance';
import type { Company } from './company';
import { ago, day, minute } from './times';

/** Creates the content of a notification that fits the type and state of a task. */
const makeNotificationContent = (chance: Chance, task: ClientUserTask, userId: UserId): UserNotificationType => {
  const { tpe, due, label, workspaceId, owner, result, lastComment } = task;
  const about = { taskId: task.id, ...(workspaceId && { workspaceId }) };
  const by: TaskRequestOwner = { __tpe: 'UserRequestOwner', userId };
  const messageId =
    tpe.__tpe === 'EmailCommunicationTask'
      ? tpe.lastMessageId
      : tpe.__tpe === 'ChatTask'
        ? tpe.firstMessage
        : undefined;
  if (messageId) {
    const update = { __tpe: 'MessageAppended', messageId, outgoing: false, botHandled: false } as const;
    return { __tpe: 'TaskConversationUpdated', ...about, by: owner, update };
  }
  if (result) return { __tpe: 'TaskUpdated', ...about, by, update: { __tpe: 'CloseTask', result: result[1] } };
  return chance.pick<UserNotificationType>([
    { __tpe: 'TaskCreated', ...about, by: userId, label, tpe },
    ...(lastComment > 0 ? [{ __tpe: 'CommentAppended', ...about, by: userId } as const] : []),
    { __tpe: 'TaskContentUpdated', ...about, by },
    { __tpe: 'TaskUpdated', ...about, by, update: { __tpe: 'UpdateTaskDue', due } },
    { __tpe: 'TaskUpdated', ...about, by, update: { __tpe: 'AssignTask' } },
    { __tpe: 'TaskUpdated', ...about, by, update: { __tpe: 'UpdateLabel', label } },
  ]);
};

/** Adds notifications for all users who are at work, about their tasks. The newest six of each user are unseen. */
export const addNotifications = (company: Company, chance: Chance) => {
  const colleagues = [...company.userStates.keys()];
  for (const userId of colleagues) {
    const workspaceIds = new Set(
      [...(company.people.get(userId)?.workspaces ?? [])].map(({ workspaceId }) => workspaceId),
    );
    const own = [...company.tasks.values()].filter(
      ({ assignee, subscribed, workspaceId, result }) =>
        (!workspaceId || workspaceIds.has(workspaceId)) &&
        (!result || result[0] > ago(7 * day)) &&
        (subscribed.has(userId) || (assignee.__tpe === 'Assigned' && assignee.userId === userId)),
    );
    let time = ago(4 * minute);
    const news = Array.from({ length: 2 * own.length }, (_, index) => {
      time -= (5 + chance.below(90)) * minute;
      const tpe = makeNotificationContent(chance, chance.pick(own), chance.pick(colleagues));
      return { notificationId: chance.id<'ClientNotification'>(time), tpe, seen: index > 5 };
    });
    company.notifications.set(userId, news satisfies readonly UserClientNotification[]);
  }
};
