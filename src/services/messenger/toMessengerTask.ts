import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import type { MessengerTask } from './MessengerState';

/** The data needed to open a task's conversation, or undefined if the task is not a messenger chat. */
export const toMessengerTask = ({ id: taskId, tpe, result }: ClientUserTask): MessengerTask | undefined => {
  if (tpe.__tpe !== 'ChatTask' || tpe.tpe.__tpe !== 'MessengerChat') return undefined;
  const [, outcome] = result ?? [];
  const chat = { taskId, chatTask: tpe, messengerChat: tpe.tpe };
  return outcome?.__tpe === 'ChatCompleted' ? { ...chat, chatCompleted: outcome } : chat;
};
