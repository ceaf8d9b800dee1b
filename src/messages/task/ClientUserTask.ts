import {
  array,
  instant,
  int64,
  map,
  optional,
  record,
  set,
  type Type,
  taggedUnion,
  text,
  tuple,
  withDefault,
} from '../../core/Codec';
import { idCodecOf } from '../../core/Id';
import { AssignableTo } from '../shared/AssignableTo';
import { ClientFileContent, ClientTextContent } from '../shared/ClientMessageContent';
import { HashTag } from '../shared/HashTag';
import { TaskId, UserId, WorkflowId, WorkflowInstanceId, WorkspaceId } from '../shared/Ids';
import { TaskDue } from '../shared/TaskDue';
import { TaskRequestOwner } from '../shared/TaskRequestOwner';
import { CallRecordingId, ClientCallRecording } from './ClientCallRecording';
import { TaskAssignee } from './TaskAssignee';
import { TaskResultType } from './TaskResultType';
import { TaskType } from './TaskType';

export const ClientTaskDetail = taggedUnion('ClientTaskDetail', {
  Recordings: { recordings: map(CallRecordingId, ClientCallRecording) },
  EmailContent: { drafts: withDefault(map(idCodecOf('EmailDraft'), instant), new Map()) },
});
export type ClientTaskDetail = Type<typeof ClientTaskDetail>;

/** Work for users: a conversation, a call, an event, or a task that a user or a workflow has created. */
export const ClientUserTask = record('ClientUserTask', {
  id: TaskId,
  label: text,
  owner: TaskRequestOwner,
  assignee: TaskAssignee,
  assignableTo: optional(AssignableTo),
  due: TaskDue,
  message: optional(ClientTextContent),
  files: withDefault(array(ClientFileContent), []),
  tpe: TaskType,
  /** When and how the task was closed. Absent while it is open. */
  result: optional(tuple(instant, TaskResultType)),
  externalId: optional(text),
  detail: optional(ClientTaskDetail),
  linked: withDefault(set(TaskId), new Set()),
  subscribed: withDefault(set(UserId), new Set()),
  /** The index of the latest comment. */
  lastComment: withDefault(int64, 0),
  lastLog: withDefault(int64, 0),
  hashTags: withDefault(array(HashTag), []),
  workspaceId: optional(WorkspaceId),
  workflow: withDefault(map(WorkflowId, set(WorkflowInstanceId)), new Map()),
});
export type ClientUserTask = Type<typeof ClientUserTask>;
