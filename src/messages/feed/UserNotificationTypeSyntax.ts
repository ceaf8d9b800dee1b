import type { TaskRequestOwner } from '../shared/TaskRequestOwner';
import type { UserNotificationType } from './UserNotificationType';

export const requestOwner = (type: UserNotificationType): TaskRequestOwner => {
  if (type.__tpe !== 'CommentAppended' && type.__tpe !== 'TaskCreated') return type.by;
  return type.by ? { __tpe: 'UserRequestOwner', userId: type.by } : { __tpe: 'Anonymous' };
};

/** Whether a notification only reports the progress of a call. Such notifications are neither listed nor counted. */
export const isCallStatusProgress = (type: UserNotificationType): boolean =>
  type.__tpe === 'TaskUpdated' && type.update.__tpe === 'CallStatusProgress';
