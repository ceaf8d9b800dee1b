import { array, bigInteger, boolean, instant, int32Key, int64, map, mapped, tuple } from '../../src/core/Codec';
import { id } from '../../src/core/Id';
import { JsonFailure } from '../../src/core/JsonFailure';
import { pagedQuery } from '../../src/core/PagedQuery';
import { same } from '../../src/core/same';
import { UserTaskSeenStatus } from '../../src/messages/feed/UserTaskSeenStatus';
import { ClientMessageContent } from '../../src/messages/shared/ClientMessageContent';
import { CxId, FileId, TaskId } from '../../src/messages/shared/Ids';
import { TaskRequestOwner } from '../../src/messages/shared/TaskRequestOwner';
import { type AppendComment, CommentId } from '../../src/messages/task/ClientTaskNotification';
import { ClientTaskUpdate } from '../../src/messages/task/ClientTaskUpdate';
import { ClientUserTask } from '../../src/messages/task/ClientUserTask';
import * as ClientUserTaskSyntax from '../../src/messages/task/ClientUserTaskSyntax';
import { TaskQuery } from '../../src/messages/task/TaskQuery';
import { TaskResult } from '../../src/messages/task/TaskResult';
import { closeTask } from '../changes/closeTask';
import { editTask, expectFiles, requireKnown, withinReach } from '../changes/editTask';
import { byUser, notify } from '../changes/notify';
import { putTask, withDetails } from '../changes/putTask';
import type { Company } from '../company/company';
import { newId } from '../company/newId';
import { fileHeaders } from '../fileHeaders';
import { answerPage, count } from '../paging';
import { done, download, json, known, refuse, refused, written } from '../reply';
import { bytes, path, route } from '../route';
import { taskFilter } from '../taskFilter';
import { isIn, maySee, taskOf } from '../taskOf';

const openTaskOf = (...asked: Parameters<typeof taskOf>) => {
  const task = taskOf(...asked);
  return task.result ? refuse(409, 'The task is closed') : task;
};

/** The tasks that contain a file, either attached or in a comment. */
const tasksWith = ({ tasks, comments }: Company, fileId: FileId) =>
  [...tasks.values()].filter(
    ({ id: taskId, files }) =>
      files.some((file) => file.fileId === fileId) ||
      comments.get(taskId)?.some(({ content }) => 'fileId' in content && content.fileId === fileId),
  );

/** A signed 64-bit integer in a path. Larger numbers do not match. */
const long = mapped(
  bigInteger,
  'Long',
  (value) => (value === BigInt.asIntN(64, value) ? Number(value) : new JsonFailure('More than 64 bits')),
  BigInt,
);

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
          [...call.company.tasks.values()]
            .filter(taskFilter(call.company, query, call.person, call.workspaceId))
            .sort(ClientUserTaskSyntax.ordering),
      ),
  }),
  route({
    method: 'POST',
    path: path`/task/details`,
    inWorkspace: true,
    body: array(TaskId),
    answer: ({ company, person, workspaceId, body }) => {
      const found = body.flatMap((taskId) => company.tasks.get(taskId) ?? []);
      return json(
        array(ClientUserTask),
        found.filter((task) => isIn(task, workspaceId) && maySee(person, task)),
      );
    },
  }),
  route({
    method: 'POST',
    path: path`/task/create`,
    inWorkspace: true,
    body: tuple(ClientUserTask, array(tuple(TaskId, instant))),
    answer: (call) => {
      const { company, workspaceId, person, body } = call;
      const [wanted, links] = body;
      // The task exists already if the client retries because the response was lost.
      if (company.tasks.has(wanted.id)) return json(ClientUserTask, taskOf(call, wanted.id));
      const linked = links.map(([taskId]) => taskOf({ company, person }, taskId));
      requireKnown(company, wanted);
      written(wanted.label);
      const task = withinReach(company, {
        ...expectFiles(company, wanted).task,
        linked: new Set(linked.map(({ id }) => id)),
        subscribed: new Set([...wanted.subscribed, person.id]),
        ...(workspaceId && { workspaceId }),
      });
      if (!maySee(person, task)) return refuse(403, 'The workspace is for others');
      putTask(company, task);
      for (const other of linked) putTask(company, { ...other, linked: new Set([...other.linked, task.id]) });
      const { label, tpe } = task;
      notify(company, task, byUser(person.id), { __tpe: 'TaskCreated', by: person.id, label, tpe });
      return json(ClientUserTask, task);
    },
  }),
  route({
    method: 'PUT',
    path: path`/task/${TaskId}/${long}/edit`,
    inWorkspace: true,
    body: array(ClientTaskUpdate),
    answer: (call) => {
      const { company, person, at, body } = call;
      const reopens = body.some(({ __tpe }) => __tpe === 'ReopenTask');
      const before = reopens ? taskOf(call, at[0]) : openTaskOf(call, at[0]);
      const { expected, task: edited } = expectFiles(company, body.reduce(editTask, before));
      const task = withinReach(company, edited);
      requireKnown(company, task);
      if (!same(task, before)) putTask(company, task);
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
    path: path`/task/${TaskId}/${long}/file/${FileId}`,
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
    answer: ({ company, person, at: [fileId] }) => {
      const file = known(company.files, fileId, 'file');
      if (file.space !== 'TaskComment') return refuse(404, 'No such file of a task');
      const tasks = tasksWith(company, fileId);
      const isOpen = tasks.length === 0 || tasks.some((task) => maySee(person, task));
      return isOpen ? download(file) : refuse(403, 'The workspace is for others');
    },
  }),
  route({
    method: 'PUT',
    path: path`/task/${TaskId}/${long}/complete`,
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
    path: path`/task/${TaskId}/${long}/assign`,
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
    path: path`/task/${TaskId}/${long}/offer`,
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
    path: path`/task/${TaskId}/${long}/subscribe`,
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
    path: path`/task/${TaskId}/${long}/comment`,
    inWorkspace: true,
    body: tuple(ClientMessageContent, id),
    answer: (call) => {
      const { company, person, at, body } = call;
      const [content, localId] = body;
      if (content.__tpe === 'ClientTextContent') written(content.content);
      const task = openTaskOf(call, at[0]);
      const earlier = company.comments.get(task.id) ?? [];
      if (earlier.some((comment) => comment.localId === localId)) return done; // resent, because the response was lost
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
    path: path`/task/${TaskId}/${long}/comment/history/${long}/${count}`,
    inWorkspace: true,
    answer: (call) => {
      const [taskId, , before, length] = call.at;
      const { workspaceId = call.workspaceId } = taskOf(call, taskId);
      if (workspaceId !== call.workspaceId) return refused(404, 'The comments are in the workspace of the task');
      const comments = call.company.comments.get(taskId) ?? [];
      const entries = comments.map(({ contentId, by, content }, index) => [contentId, index + 1, by, content] as const);
      const older = entries.filter(([, index]) => index < before);
      return json(array(HistoryEntry), older.slice(-length).reverse());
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
