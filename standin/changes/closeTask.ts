import type { HashTag } from '../../src/messages/shared/HashTag';
import type { TaskId, UserId } from '../../src/messages/shared/Ids';
import type { ClientUserTask } from '../../src/messages/task/ClientUserTask';
import type { TaskResultType } from '../../src/messages/task/TaskResultType';
import { taskDefaults } from '../../src/messages/task/taskDefaults';
import type { Company } from '../company/company';
import { hashTags as configured } from '../company/configuration';
import { newId } from '../company/newId';
import { notify, toRequestOwner } from './notify';
import { putTask } from './putTask';

const resultOf = (
  { conversations }: Company,
  { id, tpe }: ClientUserTask,
  hashTags: ReadonlySet<HashTag>,
): TaskResultType => {
  switch (tpe.__tpe) {
    case 'ChatTask': {
      const said = tpe.tpe.__tpe === 'MessengerChat' ? conversations.get(tpe.tpe.chatRoom)?.messages : undefined;
      const own = said?.filter(({ taskId }) => taskId === id);
      return { __tpe: 'ChatCompleted', lastMessage: own?.at(-1)?.messageId ?? tpe.firstMessage, hashTags };
    }
    case 'MissedCallTask':
      return { __tpe: 'MissedCallCompleted', wasCalledBack: false };
    case 'SMSTask':
      return { __tpe: 'SMSTaskCompleted', completedAt: Date.now(), cancelled: false };
    default:
      return { __tpe: 'Completed', cancelled: false, hashTag: hashTags };
  }
};

/** Closes a task and creates the follow-up tasks that are configured for the given hashtags. */
export const closeTask = (
  company: Company,
  task: ClientUserTask,
  by: UserId,
  hashTags: ReadonlySet<HashTag>,
  result = resultOf(company, task, hashTags),
) => {
  const used = Object.values(configured).filter(({ id }) => [...hashTags].some(({ hashTagId }) => hashTagId === id));
  const followUps = used
    .flatMap(({ actions }) => actions)
    .flatMap(({ tpe }) => (tpe.__tpe === 'CreateFollowupTaskAction' ? [tpe] : []))
    .map(
      ({ taskLabel, taskDescription, dueAfter, attachments }): ClientUserTask => ({
        ...taskDefaults,
        id: newId<'Task'>(),
        label: taskLabel,
        owner: task.owner,
        assignee: { __tpe: 'Assigned', userId: by },
        due: { due: Date.now() + dueAfter },
        ...(taskDescription && { message: { content: taskDescription, isPrivate: false } }),
        files: attachments,
        tpe: { __tpe: 'CommonTask', requireConfirm: false, endOfDay: false },
        linked: new Set<TaskId>([task.id]),
        ...(task.workspaceId && { workspaceId: task.workspaceId }),
      }),
    );
  const linked = new Set([...task.linked, ...followUps.map(({ id }) => id)]);

  putTask(company, { ...task, linked, result: [Date.now(), result] });
  for (const followUp of followUps) putTask(company, followUp);
  const actor = toRequestOwner(by);
  notify(company, task, actor, { __tpe: 'TaskUpdated', by: actor, update: { __tpe: 'CloseTask', result } });
};
