import { array, boolean, instant, int32Key, int64, map, tuple } from '../../src/core/Codec';
import { id } from '../../src/core/Id';
import { pagedQuery } from '../../src/core/PagedQuery';
import { Equal } from '../../src/effect';
import { UserTaskSeenStatus } from '../../src/messages/feed/UserTaskSeenStatus';
import { ClientMessageContent } from '../../src/messages/shared/ClientMessageContent';
import { CxId, FileId, TaskId, type WorkspaceId } from '../../src/messages/shared/Ids';
import { TaskRequestOwner } from '../../src/messages/shared/TaskRequestOwner';
import { type AppendComment, CommentId } from '../../src/messages/task/ClientTaskNotification';
import { ClientTaskUpdate } from '../../src/messages/task/ClientTaskUpdate';
import { ClientUserTask } from '../../src/messages/task/ClientUserTask';
import { ordering } from '../../src/messages/task/ClientUserTaskSyntax';
import { TaskQuery } from '../../src/messages/task/TaskQuery';
import { TaskResult } from '../../src/messages/task/TaskResult';
import { closeTask } from '../changes/closeTask';
import { editTask, expectFiles, requireKnown } from '../changes/editTask';
import { byUser, notify } from '../changes/notify';
import { putTask, withDetails } from '../changes/putTask';
import type { Company } from '../company/company';
import { newId } from '../company/newId';
import { fileHeaders } from '../fileHeaders';
import { answerPage } from '../paging';
import { done, download, json, known, refuse } from '../reply';
import { bytes, path, route } from '../route';
import { isIn, taskFilter } from '../taskFilter';

interface Asked {
  readonly company: Company;
  readonly workspaceId?: WorkspaceId;
}
const taskOf = ({ company, workspaceId }: Asked, taskId: TaskId) => {
  const task = known(company.tasks, taskId, 'task');
  return isIn(task, workspaceId) ? task : refuse(404, 'No such task in this workspace');
};
const openTaskOf = (asked: Asked, taskId: TaskId) => {
  const task = taskOf(asked, taskId);
  return task.result ? refuse(409, 'The task is closed') : task;
};

const HistoryEntry = tuple(CommentId, int64, TaskRequestOwner, ClientMessageContent);

export const tasks = [
  route({
    method: 'POST',
    path: path`/task/query`,
    inWorkspace: true,
    body: pagedQuery(TaskQuery),
    answer: (call) =>
      answerPage(
        call,
        ClientUserTask,
        ({ id }) => id,
        (query) =>
          [...call.company.tasks.values()].filter(taskFilter(query, call.person.id, call.workspaceId)).sort(ordering),
      ),
  }),
  route({
    method: 'POST',
    path: path`/task/details`,
    inWorkspace: true,
    body: array(TaskId),
    answer: ({ company, workspaceId, body }) => {
      const found = body.flatMap((taskId) => company.tasks.get(taskId) ?? []);
      return json(
        array(ClientUserTask),
        found.filter((task) => isIn(task, workspaceId)),
      );
    },
  }),
  route({
    method: 'POST',
    path: path`/task/create`,
    inWorkspace: true,
    body: tuple(ClientUserTask, array(tuple(TaskId, instant))),
    answer: ({ company, workspaceId, person, body: [wanted, links] }) => {
      const existing = company.tasks.get(wanted.id);
      if (existing) return json(ClientUserTask, existing); // asked for again, since the answer was lost
      const linked = links.map(([taskId]) => known(company.tasks, taskId, 'task'));
      requireKnown(company, wanted);
      const task: ClientUserTask = {
        ...expectFiles(company, wanted).task,
        linked: new Set(linked.map(({ id }) => id)),
        subscribed: new Set([...wanted.subscribed, person.id]),
        ...(workspaceId && { workspaceId }),
      };
      putTask(company, task);
      for (const other of linked) putTask(company, { ...other, linked: new Set([...other.linked, task.id]) });
      const { label, tpe } = task;
      notify(company, task, byUser(person.id), { __tpe: 'TaskCreated', by: person.id, label, tpe });
      return json(ClientUserTask, task);
    },
  }),
  route({
    method: 'PUT',
    path: path`/task/${TaskId}/${int64}/edit`,
    inWorkspace: true,
    body: array(ClientTaskUpdate),
    answer: (call) => {
      const { company, person, at, body } = call;
      const reopens = body.some(({ __tpe }) => __tpe === 'ReopenTask');
      const before = reopens ? taskOf(call, at[0]) : openTaskOf(call, at[0]);
      const { expected, task } = expectFiles(company, body.reduce(editTask, before));
      requireKnown(company, task);
      if (!Equal.equals(task, before)) putTask(company, task);
      const by = byUser(person.id);
      for (const update of body) {
        if (update.__tpe === 'UpdateTextContent') notify(company, task, by, { __tpe: 'TaskContentUpdated', by });
        else if (update.__tpe !== 'UpdateRecording' && update.__tpe !== 'MissedCall') {
          notify(company, task, by, { __tpe: 'TaskUpdated', by, update });
        }
      }
      return json(map(int32Key, FileId), expected);
    },
  }),
  route({
    method: 'POST',
    path: path`/task/${TaskId}/${int64}/file/${FileId}`,
    access: 'file',
    inWorkspace: true,
    body: bytes,
    answer: (call) => {
      const { company, at, headers, body } = call;
      const [taskId, , fileId] = at;
      const task = taskOf(call, taskId);
      if (!task.files.some((file) => file.fileId === fileId)) return refuse(404, 'The task has no such file');
      company.files.set(fileId, { space: 'TaskComment', ...fileHeaders(headers), bytes: body });
      return done;
    },
  }),
  route({
    method: 'GET',
    path: path`/task/file/${FileId}/stream`,
    access: 'file',
    answer: ({ company, at: [fileId] }) => {
      const file = known(company.files, fileId, 'file');
      return file.space === 'TaskComment' ? download(file) : refuse(404, 'No such file of a task');
    },
  }),
  route({
    method: 'PUT',
    path: path`/task/${TaskId}/${int64}/complete`,
    inWorkspace: true,
    body: TaskResult,
    answer: (call) => {
      const { company, person, at, body } = call;
      closeTask(company, openTaskOf(call, at[0]), person.id, body.hashTags);
      return done;
    },
  }),
  route({
    method: 'PUT',
    path: path`/task/${TaskId}/${int64}/assign`,
    inWorkspace: true,
    answer: (call) => {
      const { company, person, at } = call;
      const task = openTaskOf(call, at[0]);
      if (task.assignee.__tpe === 'Assigned') return refuse(409, 'Somebody has the task already');
      const by = byUser(person.id);
      putTask(company, { ...task, assignee: { __tpe: 'Assigned', userId: person.id } });
      notify(company, task, by, { __tpe: 'TaskUpdated', by, update: { __tpe: 'AssignTask', assignee: person.id } });
      return done;
    },
  }),
  route({
    method: 'PUT',
    path: path`/task/${TaskId}/${int64}/offer`,
    inWorkspace: true,
    answer: (call) => {
      const { company, person, at } = call;
      const task = openTaskOf(call, at[0]);
      const { assignee } = task;
      if (assignee.__tpe !== 'Assigned' || assignee.userId !== person.id) return refuse(409, 'The task is not yours');
      const by = byUser(person.id);
      putTask(company, { ...task, assignee: { __tpe: 'Offered', by: person.id } });
      notify(company, task, by, { __tpe: 'TaskUpdated', by, update: { __tpe: 'OfferTask', ownedBy: person.id } });
      return done;
    },
  }),
  route({
    method: 'PUT',
    path: path`/task/${TaskId}/${int64}/subscribe`,
    inWorkspace: true,
    body: boolean,
    answer: (call) => {
      const { company, person, at, body: subscribed } = call;
      const task = taskOf(call, at[0]);
      const others = [...task.subscribed].filter((userId) => userId !== person.id);
      company.channel.push(withDetails(task.id), 'ClientTaskNotification', {
        __tpe: 'TaskSubscribed',
        subscribe: { id: task.id, by: byUser(person.id), subscribed },
      });
      putTask(company, { ...task, subscribed: new Set(subscribed ? [...others, person.id] : others) });
      return done;
    },
  }),

  route({
    method: 'POST',
    path: path`/task/${TaskId}/${int64}/comment`,
    inWorkspace: true,
    body: tuple(ClientMessageContent, id),
    answer: (call) => {
      const { company, person, at, body } = call;
      const [content, localId] = body;
      const task = openTaskOf(call, at[0]);
      const earlier = company.comments.get(task.id) ?? [];
      if (earlier.some((comment) => comment.localId === localId)) return done; // sent again, since the answer was lost
      const by = byUser(person.id);
      const comment: AppendComment = { id: task.id, by, contentId: newId(), content, localId };
      const commentIdx = earlier.length + 1;
      company.comments.set(task.id, [...earlier, comment]);
      const message = { __tpe: 'TaskCommented', comment, commentIdx } as const;
      company.channel.push(withDetails(task.id), 'ClientTaskNotification', message);
      putTask(company, { ...task, lastComment: commentIdx });
      const fileName = content.__tpe === 'ClientFileContent' && { fileName: content.fileName };
      notify(company, task, by, { __tpe: 'CommentAppended', by: person.id, ...fileName });
      return done;
    },
  }),
  route({
    method: 'GET',
    path: path`/task/${TaskId}/${int64}/comment/history/${int64}/${int32Key}`,
    inWorkspace: true,
    answer: (call) => {
      const [taskId, , before, count] = call.at;
      const comments = call.company.comments.get(taskOf(call, taskId).id) ?? [];
      const entries = comments.map(({ contentId, by, content }, index) => [contentId, index + 1, by, content] as const);
      const older = entries.filter(([, index]) => index < before);
      return json(array(HistoryEntry), older.slice(-count).reverse());
    },
  }),
  route({
    method: 'GET',
    path: path`/task/seen-detail/${TaskId}`,
    inWorkspace: true,
    answer: (call) => {
      const { company, person, at } = call;
      const { id: taskId, linked, lastComment: comment, lastLog: log } = taskOf(call, at[0]);
      const last = company.notifications.get(person.id)?.find(({ tpe }) => tpe.taskId === taskId);
      const lastNotification = last && { lastNotification: last.notificationId };
      return json(UserTaskSeenStatus, { comment, log, links: linked, ...lastNotification });
    },
  }),

  route({
    method: 'POST',
    path: path`/task/monitor/${CxId}`,
    inWorkspace: true,
    body: TaskQuery,
    answer: ({ company, person, at: [cxId], workspaceId, body: query }) => {
      company.channel.connectionOf(person.id, cxId).tasks = { query, ...(workspaceId && { workspaceId }) };
      return done;
    },
  }),
  route({
    method: 'POST',
    path: path`/task/stream/${CxId}/detail/${TaskId}`,
    inWorkspace: true,
    answer: (call) => {
      const { company, person, at } = call;
      const [cxId, taskId] = at;
      const connection = company.channel.connectionOf(person.id, cxId);
      connection.details = new Set([...connection.details, taskOf(call, taskId).id]);
      return done;
    },
  }),
  route({
    method: 'DELETE',
    path: path`/task/stream/${CxId}/detail/`,
    answer: ({ company, person, at: [cxId] }) => {
      company.channel.connectionOf(person.id, cxId).details = new Set();
      return done;
    },
  }),
];
