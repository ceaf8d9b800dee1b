import { array, bigInteger, boolean, instant, int32Key, int64, map, mapCodec, tuple } from '../../src/core/Codec';
import { id } from '../../src/core/Id';
import { isDeepEqual } from '../../src/core/isDeepEqual';
import { JsonFailure } from '../../src/core/JsonFailure';
import { pagedQuery } from '../../src/core/PagedQuery';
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
import { assignFileIds, editTask, makeVisibleToAssignees, requireKnown } from '../changes/editTask';
import { notify, toRequestOwner } from '../changes/notify';
import { clientsWithTaskOpen, putTask } from '../changes/putTask';
import type { Company } from '../company/company';
import { newId } from '../company/newId';
import { canSeeTask, getVisibleTask, isInWorkspace } from '../getVisibleTask';
import { makeTaskFilter } from '../makeTaskFilter';
import { itemCount, makePageReply } from '../paging';
import { readFileHeaders } from '../readFileHeaders';
import { download, getOrRefuse, json, makeErrorReply, noContent, refuse, requireText } from '../reply';
import { bytes, path, route } from '../route';

const getOpenTask = (...asked: Parameters<typeof getVisibleTask>) => {
  const task = getVisibleTask(...asked);
  return task.result ? refuse(409, 'The task is closed') : task;
};

/** The tasks that contain a file, either attached or in a comment. */
const tasksWith = ({ tasks, comments }: Company, fileId: FileId) =>
  [...tasks.values()].filter(
    ({ id: taskId, files }) =>
      files.some((file) => file.fileId === fileId) ||
      comments.get(taskId)?.some(({ content }) => 'fileId' in content && content.fileId === fileId),
  );

/**
 * A signed 64-bit integer in a path: the index of a comment, or a timestamp that the local service ignores. Larger
 * numbers do not match.
 */
const int64Segment = mapCodec(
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
    allowsWorkspace: true,
    body: pagedQuery(TaskQuery),
    respond: (request) =>
      makePageReply(
        request,
        ClientUserTask,
        ({ id }) => id,
        (query) =>
          [...request.company.tasks.values()]
            .filter(makeTaskFilter(request.company, query, request.person, request.workspaceId))
            .sort(ClientUserTaskSyntax.ordering),
      ),
  }),
  route({
    method: 'POST',
    path: path`/task/details`,
    allowsWorkspace: true,
    body: array(TaskId),
    respond: ({ company, person, workspaceId, body }) => {
      const found = body.flatMap((taskId) => company.tasks.get(taskId) ?? []);
      return json(
        array(ClientUserTask),
        found.filter((task) => isInWorkspace(task, workspaceId) && canSeeTask(person, task)),
      );
    },
  }),
  route({
    method: 'POST',
    path: path`/task/create`,
    allowsWorkspace: true,
    body: tuple(ClientUserTask, array(tuple(TaskId, instant))),
    respond: (request) => {
      const { company, workspaceId, person, body } = request;
      const [wanted, links] = body;
      // The task already exists if the client retries because the response was lost.
      if (company.tasks.has(wanted.id)) return json(ClientUserTask, getVisibleTask(request, wanted.id));
      const linked = links.map(([taskId]) => getVisibleTask({ company, person }, taskId));
      requireKnown(company, wanted);
      requireText(wanted.label);
      const task = makeVisibleToAssignees(company, {
        ...assignFileIds(company, wanted).task,
        linked: new Set(linked.map(({ id }) => id)),
        subscribed: new Set([...wanted.subscribed, person.id]),
        ...(workspaceId && { workspaceId }),
      });
      if (!canSeeTask(person, task)) return refuse(403, 'You are not a member of the workspace');
      putTask(company, task);
      for (const other of linked) putTask(company, { ...other, linked: new Set([...other.linked, task.id]) });
      const { label, tpe } = task;
      notify(company, task, toRequestOwner(person.id), { __tpe: 'TaskCreated', by: person.id, label, tpe });
      return json(ClientUserTask, task);
    },
  }),
  route({
    method: 'PUT',
    path: path`/task/${TaskId}/${int64Segment}/edit`,
    allowsWorkspace: true,
    body: array(ClientTaskUpdate),
    respond: (request) => {
      const { company, person, pathValues, body } = request;
      const reopens = body.some(({ __tpe }) => __tpe === 'ReopenTask');
      const before = reopens ? getVisibleTask(request, pathValues[0]) : getOpenTask(request, pathValues[0]);
      const { expected, task: edited } = assignFileIds(company, body.reduce(editTask, before), before);
      const task = makeVisibleToAssignees(company, edited);
      requireKnown(company, task);
      if (!isDeepEqual(task, before)) putTask(company, task);
      const by = toRequestOwner(person.id);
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
    path: path`/task/${TaskId}/${int64Segment}/file/${FileId}`,
    access: 'file',
    allowsWorkspace: true,
    body: bytes,
    respond: (request) => {
      const { company, pathValues, headers, body } = request;
      const [taskId, , fileId] = pathValues;
      const task = getVisibleTask(request, taskId);
      if (!task.files.some((file) => file.fileId === fileId)) return refuse(404, 'The task has no such file');
      company.files.set(fileId, { space: 'TaskComment', ...readFileHeaders(headers), bytes: body });
      return noContent;
    },
  }),
  route({
    method: 'GET',
    path: path`/task/file/${FileId}/stream`,
    access: 'file',
    respond: ({ company, person, pathValues: [fileId] }) => {
      const file = getOrRefuse(company.files, fileId, 'file');
      if (file.space !== 'TaskComment') return refuse(404, 'The file does not belong to a task');
      const tasks = tasksWith(company, fileId);
      const isVisible = tasks.length === 0 || tasks.some((task) => canSeeTask(person, task));
      return isVisible ? download(file) : refuse(403, 'You are not a member of the workspace');
    },
  }),
  route({
    method: 'PUT',
    path: path`/task/${TaskId}/${int64Segment}/complete`,
    allowsWorkspace: true,
    body: TaskResult,
    respond: (request) => {
      const { company, person, pathValues, body } = request;
      closeTask(company, getOpenTask(request, pathValues[0]), person.id, body.hashTags);
      return noContent;
    },
  }),
  route({
    method: 'PUT',
    path: path`/task/${TaskId}/${int64Segment}/assign`,
    allowsWorkspace: true,
    respond: (request) => {
      const { company, person, pathValues } = request;
      const task = getOpenTask(request, pathValues[0]);
      if (task.assignee.__tpe === 'Assigned') return refuse(409, 'The task is already assigned');
      const by = toRequestOwner(person.id);
      putTask(company, { ...task, assignee: { __tpe: 'Assigned', userId: person.id } });
      notify(company, task, by, { __tpe: 'TaskUpdated', by, update: { __tpe: 'AssignTask', assignee: person.id } });
      return noContent;
    },
  }),
  route({
    method: 'PUT',
    path: path`/task/${TaskId}/${int64Segment}/offer`,
    allowsWorkspace: true,
    respond: (request) => {
      const { company, person, pathValues } = request;
      const task = getOpenTask(request, pathValues[0]);
      const { assignee } = task;
      if (assignee.__tpe !== 'Assigned' || assignee.userId !== person.id)
        return refuse(409, 'The task is not assigned to you');
      const by = toRequestOwner(person.id);
      putTask(company, { ...task, assignee: { __tpe: 'Offered', by: person.id } });
      notify(company, task, by, { __tpe: 'TaskUpdated', by, update: { __tpe: 'OfferTask', ownedBy: person.id } });
      return noContent;
    },
  }),
  route({
    method: 'PUT',
    path: path`/task/${TaskId}/${int64Segment}/subscribe`,
    allowsWorkspace: true,
    body: boolean,
    respond: (request) => {
      const { company, person, pathValues, body: subscribed } = request;
      const task = getVisibleTask(request, pathValues[0]);
      const others = [...task.subscribed].filter((userId) => userId !== person.id);
      company.channel.push(clientsWithTaskOpen(task.id), 'ClientTaskNotification', {
        __tpe: 'TaskSubscribed',
        subscribe: { id: task.id, by: toRequestOwner(person.id), subscribed },
      });
      putTask(company, { ...task, subscribed: new Set(subscribed ? [...others, person.id] : others) });
      return noContent;
    },
  }),

  route({
    method: 'POST',
    path: path`/task/${TaskId}/${int64Segment}/comment`,
    allowsWorkspace: true,
    body: tuple(ClientMessageContent, id),
    respond: (request) => {
      const { company, person, pathValues, body } = request;
      const [sent, localId] = body;
      const content = 'content' in sent ? { ...sent, content: requireText(sent.content) } : sent;
      const task = getOpenTask(request, pathValues[0]);
      const earlier = company.comments.get(task.id) ?? [];
      // The comment already exists if the client retries because the response was lost.
      if (earlier.some((comment) => comment.localId === localId)) return noContent;
      const by = toRequestOwner(person.id);
      const comment: AppendComment = { id: task.id, by, contentId: newId(), content, localId };
      const commentIdx = earlier.length + 1;
      company.comments.set(task.id, [...earlier, comment]);
      const message = { __tpe: 'TaskCommented', comment, commentIdx } as const;
      company.channel.push(clientsWithTaskOpen(task.id), 'ClientTaskNotification', message);
      putTask(company, { ...task, lastComment: commentIdx });
      const fileName = content.__tpe === 'ClientFileContent' && { fileName: content.fileName };
      notify(company, task, by, { __tpe: 'CommentAppended', by: person.id, ...fileName });
      return noContent;
    },
  }),
  route({
    method: 'GET',
    path: path`/task/${TaskId}/${int64Segment}/comment/history/${int64Segment}/${itemCount}`,
    allowsWorkspace: true,
    respond: (request) => {
      const [taskId, , before, length] = request.pathValues;
      const { workspaceId = request.workspaceId } = getVisibleTask(request, taskId);
      if (workspaceId !== request.workspaceId) return makeErrorReply(404, 'The task is in another workspace');
      const comments = request.company.comments.get(taskId) ?? [];
      const entries = comments.map(({ contentId, by, content }, index) => [contentId, index + 1, by, content] as const);
      const older = entries.filter(([, index]) => index < before);
      return json(array(HistoryEntry), older.slice(-length).reverse());
    },
  }),
  route({
    method: 'GET',
    path: path`/task/seen-detail/${TaskId}`,
    allowsWorkspace: true,
    respond: (request) => {
      const { company, person, pathValues } = request;
      const { id: taskId, linked, lastComment: comment, lastLog: log } = getVisibleTask(request, pathValues[0]);
      const last = company.notifications.get(person.id)?.find(({ tpe }) => tpe.taskId === taskId);
      const lastNotification = last && { lastNotification: last.notificationId };
      return json(UserTaskSeenStatus, { comment, log, links: linked, ...lastNotification });
    },
  }),

  route({
    method: 'POST',
    path: path`/task/monitor/${CxId}`,
    allowsWorkspace: true,
    body: TaskQuery,
    respond: ({ company, person, pathValues: [cxId], workspaceId, body: query }) => {
      company.channel.connectionOf(person.id, cxId).taskList = { query, ...(workspaceId && { workspaceId }) };
      return noContent;
    },
  }),
  route({
    method: 'POST',
    path: path`/task/stream/${CxId}/detail/${TaskId}`,
    allowsWorkspace: true,
    respond: (request) => {
      const { company, person, pathValues } = request;
      const [cxId, taskId] = pathValues;
      const connection = company.channel.connectionOf(person.id, cxId);
      connection.openTasks = new Set([...connection.openTasks, getVisibleTask(request, taskId).id]);
      return noContent;
    },
  }),
  route({
    method: 'DELETE',
    path: path`/task/stream/${CxId}/detail/`,
    respond: ({ company, person, pathValues: [cxId] }) => {
      company.channel.connectionOf(person.id, cxId).openTasks = new Set();
      return noContent;
    },
  }),
];
