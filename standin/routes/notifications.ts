import { array } from '../../src/core/Codec';
import { compareIds } from '../../src/core/Id';
import { ClientNotificationId, UserClientNotification } from '../../src/messages/feed/UserClientNotification';
import { TaskId, type UserId } from '../../src/messages/shared/Ids';
import type { Company } from '../company/company';
import { itemCount } from '../paging';
import { clientsOf } from '../push';
import { json, noContent, refuse } from '../reply';
import { path, route } from '../route';

const feedOf = ({ notifications }: Company, userId: UserId) => notifications.get(userId) ?? [];

/** Marks the matching notifications as seen, and returns those that were unseen before. */
const markSeen = (company: Company, userId: UserId, isMeant: (notification: UserClientNotification) => boolean) => {
  const feed = feedOf(company, userId);
  const news = new Set(feed.filter((notification) => !notification.seen && isMeant(notification)));
  company.notifications.set(
    userId,
    feed.map((notification) => (news.has(notification) ? { ...notification, seen: true } : notification)),
  );
  return [...news];
};
const pushSeen = (company: Company, userId: UserId, notificationId: ClientNotificationId, seenBefore: boolean) =>
  company.channel.push(clientsOf(userId), 'ClientNotification', {
    __tpe: 'UserSeenNotification',
    notificationId,
    seenBefore,
  });
const markAndPushSeen = (...args: Parameters<typeof markSeen>) => {
  const [company, userId] = args;
  for (const { notificationId } of markSeen(...args)) pushSeen(company, userId, notificationId, false);
  return noContent;
};
const isUpTo = (latest: ClientNotificationId) => (notification: UserClientNotification) =>
  compareIds(notification.notificationId, latest) <= 0;

export const notifications = [
  route({
    method: 'GET',
    path: path`/feeds/notifications/head/${itemCount}`,
    respond: ({ company, person, pathValues: [length] }) =>
      json(array(UserClientNotification), feedOf(company, person.id).slice(0, length)),
  }),
  route({
    method: 'GET',
    path: path`/feeds/notifications/before/${ClientNotificationId}/${itemCount}`,
    respond: ({ company, person, pathValues: [before, length] }) => {
      const older = feedOf(company, person.id).filter(({ notificationId }) => compareIds(notificationId, before) < 0);
      return json(array(UserClientNotification), older.slice(0, length));
    },
  }),
  route({
    method: 'PUT',
    path: path`/feeds/notifications/seen/${ClientNotificationId}/true`,
    respond: ({ company, person, pathValues: [latest] }) => {
      markSeen(company, person.id, isUpTo(latest));
      company.lastFullAck.set(person.id, latest);
      pushSeen(company, person.id, latest, true);
      return noContent;
    },
  }),
  route({
    method: 'PUT',
    path: path`/feeds/notifications/seen/${ClientNotificationId}/false`,
    respond: ({ company, person, pathValues: [wanted] }) => {
      const exists = feedOf(company, person.id).some(({ notificationId }) => notificationId === wanted);
      if (!exists) return refuse(404, 'No such notification');
      return markAndPushSeen(company, person.id, ({ notificationId }) => notificationId === wanted);
    },
  }),
  // Marks the notifications about a task as seen, up to the given one.
  route({
    method: 'PUT',
    path: path`/feeds/notifications/seen-task/${TaskId}/${ClientNotificationId}/false`,
    respond: ({ company, person, pathValues: [taskId, latest] }) =>
      markAndPushSeen(company, person.id, (one) => one.tpe.taskId === taskId && isUpTo(latest)(one)),
  }),
  route({
    method: 'PUT',
    path: path`/feeds/notifications/seen-task-comment/${TaskId}/${ClientNotificationId}/false`,
    respond: ({ company, person, pathValues: [taskId, latest] }) =>
      markAndPushSeen(
        company,
        person.id,
        (one) => one.tpe.taskId === taskId && one.tpe.__tpe === 'CommentAppended' && isUpTo(latest)(one),
      ),
  }),
];
