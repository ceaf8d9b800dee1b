import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import type { MessengerTask } from './MessengerState';

/** What a conversation is opened with, if the task is one on a messenger. */
export const messengerTask = ({ id: taskId, tpe, result }: ClientUserTask): MessengerTask | undefined => {
  if (tpe.__tpe !== 'ChatTask' || tpe.tpe.__tpe !== 'MessengerChat') return undefined;
  const [, outcome] = result ?? [];
  const chat = { taskId, chatTask: tpe, messengerChat: tpe.tpe };
  return outcome?.__tpe === 'ChatCompleted' ? { ...chat, chatCompleted: outcome } : chat;
};
