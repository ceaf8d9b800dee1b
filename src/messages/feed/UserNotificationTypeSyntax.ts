import type { TaskRequestOwner } from '../shared/TaskRequestOwner';
import type { UserNotificationType } from './UserNotificationType';

export const requestOwner = (of: UserNotificationType): TaskRequestOwner => {
  if (of.__tpe !== 'CommentAppended' && of.__tpe !== 'TaskCreated') return of.by;
  return of.by ? { __tpe: 'UserRequestOwner', userId: of.by } : { __tpe: 'Anonymous' };
};

/** Whether a notification only reports the progress of a call. These are neither listed nor counted. */
export const isCallStatusProgress = (of: UserNotificationType): boolean =>
  of.__tpe === 'TaskUpdated' && of.update.__tpe === 'CallStatusProgress';
