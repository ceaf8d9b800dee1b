import type { ClientUserTask } from '../../../messages/task/ClientUserTask';
import * as ClientUserTaskSyntax from '../../../messages/task/ClientUserTaskSyntax';
import type { TaskType } from '../../../messages/task/TaskType';
import { Icons } from '../../style/Icons';

const iconByTaskType: Readonly<Record<Exclude<TaskType['__tpe'], 'CallSessionTask'>, Icons>> = {
  ManualTask: Icons.task,
  HashTagWorkFlowTask: Icons.task,
  CommonTask: Icons.task,
  MissedCallTask: Icons.callMissed,
  CallTask: Icons.callTask,
  PhoneDialerTask: Icons.dialerTask,
  EventTask: Icons.event,
  HolidayTask: Icons.workflow,
  WorkflowTask: Icons.workflow,
  SMSTask: Icons.sms,
  EmailCommunicationTask: Icons.email,
  ChatTask: Icons.chat,
};

/** Returns the icon of a task in a notification. */
export const taskIcon = (
  task: ClientUserTask,
  answered = ClientUserTaskSyntax.answeredAt(task) !== undefined,
): Icons => {
  if (task.tpe.__tpe !== 'CallSessionTask') return iconByTaskType[task.tpe.__tpe];
  if (ClientUserTaskSyntax.isOutgoingCall(task)) return answered ? Icons.callOutgoing : Icons.callUnanswered;
  return answered ? Icons.callIncoming : Icons.callMissed;
};

/**
 * Returns a task's icon for lists. A `MissedCallTask` looks like a call to make, and an unfinished call like an
 * answered call.
 */
export const getListedTaskIcon = (task: ClientUserTask): Icons =>
  task.tpe.__tpe === 'MissedCallTask'
    ? Icons.callTask
    : taskIcon(task, !task.result || ClientUserTaskSyntax.answeredAt(task) !== undefined);
