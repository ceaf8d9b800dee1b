import { testWire } from '../../../test/wire';
import { ClientTaskNotification } from './ClientTaskNotification';
import { ClientTaskUpdate } from './ClientTaskUpdate';
import { ClientTaskDetail, ClientUserTask } from './ClientUserTask';
import { NotifiableCommunicationNotification } from './NotifiableCommunicationNotification';
import { NotifiableTaskUpdate } from './NotifiableTaskUpdate';
import { TaskQuery } from './TaskQuery';
import { TaskQueryNotification } from './TaskQueryNotification';
import * as TaskQuerySyntax from './TaskQuerySyntax';
import { TaskResult } from './TaskResult';
import { TaskResultType } from './TaskResultType';
import { TaskType } from './TaskType';
import { UserIdleNotification } from './UserIdleNotification';

const a = '0000000a-0000-1000-8000-000000000000';
const b = '0000000b-0000-1000-8000-000000000000';
const c = '0000000c-0000-1000-8000-000000000000';
const file = `{"fileName":"a.pdf","mimeType":"application/pdf","size":3,"fileId":"${a}"}`;
const required = `"id":"${a}","label":"Call Eve","owner":{"__tpe":"Anonymous"},"assignee":{"__tpe":"UnAssigned"}`;
const smallTask = `{${required},"due":{"due":5},"tpe":{"__tpe":"ManualTask"}}`;
const smallTaskWritten = `{${required},"due":{"due":5},"files":[],"tpe":{"__tpe":"ManualTask"},"linked":[],"subscribed":[],"lastComment":0,"lastLog":0,"hashTags":[],"workflow":{}}`;
const noParts = '{"should":[],"must":[],"mustNot":[]}';

testWire([
  {
    title: 'reads a task with only the required fields',
    codec: ClientUserTask,
    json: smallTask,
    written: smallTaskWritten,
  },
  {
    title: 'reads a task with all fields',
    codec: ClientUserTask,
    json:
      `{"id":"${a}","label":"Call","owner":{"userId":"${b}","contact":["${a}","${c}"],"__tpe":"UserRequestOwner"},` +
      `"assignee":{"by":"${b}","__tpe":"Offered"},` +
      `"assignableTo":{"options":[{"users":["${b}"],"__tpe":"Users"},{"skill":["sales"],"__tpe":"Skills"}],"__tpe":"EitherOf"},` +
      `"due":{"due":"1798156800000","alertBefore":0},"message":{"content":"Hello","isPrivate":true},"files":[${file}],` +
      `"tpe":{"direction":{"from":{"number":{"e164":"+420123456789","contactId":"${c}","abId":"${a}"},"__tpe":"PublicCallLegContext"},` +
      `"to":{"ccId":"${a}","partition":1,"tpe":{"userId":"${b}","__tpe":"User"}},"__tpe":"Terminating"},"nodeId":"${c}","__tpe":"CallSessionTask"},` +
      `"result":["1798156800001",{"ringing":1,"answered":{"L":{"rsn":"BUSY_HERE","__tpe":"Failure"}},"terminated":2,"byCaller":false,` +
      `"closedManually":{"cancelled":false,"hashTag":[{"hashTagId":"${a}","__tpe":"SimpleHashTag"}],"__tpe":"Completed"},` +
      `"missedCall":{"dueAt":{"due":3},"completeWhenConnected":true},` +
      `"continuation":{"sessionId":"${c}","withConsultation":true,"__tpe":"TransferredTo"},` +
      `"forwardStatus":{"by":"${b}","__tpe":"CallSolved"},"__tpe":"CallTaskCompleted"}],` +
      `"externalId":"x","detail":{"recordings":{"${c}":{"id":"${c}","from":1,"duration":2,"vm":false,"available":true}},"__tpe":"Recordings"},` +
      `"linked":["${b}"],"subscribed":["${c}"],"lastComment":"2147483648","lastLog":7,` +
      `"hashTags":[{"hashTagId":"${a}","__tpe":"SimpleHashTag"}],"workspaceId":"${b}","workflow":{"${a}":["${b}","${c}"]}}`,
  },
  {
    title: 'rejects a task without a type',
    codec: ClientUserTask,
    json: `{${required},"due":{"due":5}}`,
    refused: 'Failed to read ClientUserTask.tpe: TaskType',
  },
  {
    title: 'reads an e-mail task without drafts',
    codec: ClientTaskDetail,
    json: '{"__tpe":"EmailContent"}',
    written: '{"drafts":{},"__tpe":"EmailContent"}',
  },
  {
    title: 'reads an e-mail task without the direction of the last e-mail',
    codec: TaskType,
    json: `{"__tpe":"EmailCommunicationTask","firstMessageId":"${a}","lastMessageId":"${b}"}`,
    written: `{"firstMessageId":"${a}","lastMessageId":"${b}","lastIsOutgoing":false,"__tpe":"EmailCommunicationTask"}`,
  },
  {
    title: 'reads a dialler task without number types or an end',
    codec: TaskType,
    json: '{"__tpe":"PhoneDialerTask","start":1}',
    written: '{"numberTypes":[],"start":1,"__tpe":"PhoneDialerTask"}',
  },
  {
    title: 'distinguishes a rejected holiday from an undecided one',
    codec: TaskType,
    json: '{"dateFrom":1,"dateTo":2,"approved":false,"__tpe":"HolidayTask"}',
  },
  {
    title: 'reads an event that repeats every two weeks',
    codec: TaskType,
    json: `{"dateTo":1,"repeat":{"until":9,"repeatPeriod":"Fortnight","__tpe":"RepeatEveryUntil"},"accepted":["${a}"],"refused":[],"__tpe":"EventTask"}`,
  },
  {
    title: 'rejects an event without the users who accepted',
    codec: TaskType,
    json: '{"__tpe":"EventTask","dateTo":1,"repeat":{"__tpe":"NoRepeat"},"refused":[]}',
    refused: 'Failed to read EventTask.accepted: Id',
  },
  {
    title: 'reads a missed call to a user',
    codec: TaskType,
    json: `{"target":{"R":"${a}"},"from":["${b}","${c}"],"number":"+420123456789","__tpe":"MissedCallTask"}`,
  },
  {
    title: 'rejects a chat in an unknown channel',
    codec: TaskType,
    json: `{"__tpe":"ChatTask","firstMessage":"${a}","gwId":"${b}","outgoing":false,"tpe":{"__tpe":"Fax"}}`,
    refused:
      'Failed to read ChatTask.tpe: ChatTypeInvalid sealed trait type. Expected MessengerChat,AppleBusinessChat,AzureBotServicesChat, ' +
      'got {"__tpe":"Fax"}, alts:MessengerChat,AppleBusinessChat,AzureBotServicesChat',
  },

  {
    title: 'rejects a completed task without the field "hashTag"',
    codec: TaskResultType,
    json: '{"__tpe":"Completed","cancelled":false,"hashTags":[]}',
    refused: 'Failed to read Completed.hashTag: HashTag',
  },
  {
    title: 'reads a completed chat with the field "hashTags"',
    codec: TaskResultType,
    json: `{"lastMessage":"${a}","hashTags":[],"__tpe":"ChatCompleted"}`,
  },
  { title: 'writes a result without a message or hashtags', codec: TaskResult, json: '{"hashTags":[]}' },

  {
    title: 'reads the empty query',
    codec: TaskQuery,
    json: '{"createdBy":[],"taskQueryTypes":[],"completed":"All","subscribed":"All"}',
    value: TaskQuerySyntax.empty,
    written: `{"seq":0,"createdBy":[],"taskQueryTypes":[],"completed":"All","subscribed":"All","subscribedBy":[],"hashTagQuery":${noParts},"skillQuery":${noParts}}`,
  },
  {
    title: 'reads a query with all fields',
    codec: TaskQuery,
    json:
      `{"seq":4,"assignedTo":[],"createdBy":["${a}"],"skills":["sales"],"customer":["${b}"],"taskQueryTypes":["EmailTask"],` +
      `"completed":"Others","subscribed":"Only","subscribedBy":["${c}"],"from":{"R":"LastWeek"},"fullText":"x","to":9,"recordsPerDay":3,` +
      `"hashTagQuery":{"should":[{"hashTagId":"${a}","__tpe":"SimpleHashTag"},{"hashTagId":"${a}","__tpe":"SimpleHashTag"}],"must":[],"mustNot":[]},` +
      `"skillQuery":{"should":[],"must":["sales"],"mustNot":[]}}`,
  },
  {
    title: 'accepts a hashtag query without fields, but not a skill query without fields',
    codec: TaskQuery,
    json: '{"createdBy":[],"taskQueryTypes":[],"completed":"All","subscribed":"All","hashTagQuery":{},"skillQuery":{}}',
    refused: 'Failed to read TaskQuery.skillQuery: SkillQueryFailed to read SkillQuery.should: String',
  },
  {
    title: 'reads a saved query that is not the default',
    codec: TaskQueryNotification,
    json: `{"__tpe":"SavedTaskQuery","queryId":"${a}","label":"Mine","query":{"createdBy":[],"taskQueryTypes":[],"completed":"All","subscribed":"All"}}`,
    value: { __tpe: 'SavedTaskQuery', queryId: a, label: 'Mine', query: TaskQuerySyntax.empty, default: false },
    written: `{"queryId":"${a}","label":"Mine","query":{"seq":0,"createdBy":[],"taskQueryTypes":[],"completed":"All","subscribed":"All","subscribedBy":[],"hashTagQuery":${noParts},"skillQuery":${noParts}},"default":false,"__tpe":"SavedTaskQuery"}`,
  },

  {
    title: 'reads added files only from the field "file"',
    codec: NotifiableTaskUpdate,
    json: `{"__tpe":"AppendFiles","files":[${file}]}`,
    written: '{"file":[],"__tpe":"AppendFiles"}',
  },
  {
    title: 'reads an update of hashtags without any fields',
    codec: NotifiableTaskUpdate,
    json: '{"__tpe":"UpdateTaskHashTags"}',
    written: '{"hashTags":[],"append":false,"__tpe":"UpdateTaskHashTags"}',
  },
  {
    title: 'rejects a changed text, which the app sends but never receives',
    codec: NotifiableTaskUpdate,
    json: '{"__tpe":"UpdateTextContent"}',
    refused:
      'Invalid sealed trait type. Expected AppendFiles,UpdateFiles,UpdateContact,CallStatusProgress,AppendCommunicationMessage,AssignTask,OfferTask,' +
      'ReopenTask,CloseTask,UpdateFile,UpdateTaskDue,UpdateAssignableTo,LinkTask,UnlinkTask,RemoveTaskHashTags,UpdateTaskHashTags,UpdateLabel, ' +
      'got {"__tpe":"UpdateTextContent"}, alts:AppendFiles,UpdateFiles,UpdateContact,CallStatusProgress,AppendCommunicationMessage,AssignTask,OfferTask,' +
      'ReopenTask,CloseTask,UpdateFile,UpdateTaskDue,UpdateAssignableTo,LinkTask,UnlinkTask,RemoveTaskHashTags,UpdateTaskHashTags,UpdateLabel',
  },
  {
    title: 'writes a changed text without the type of its content',
    codec: ClientTaskUpdate,
    json: '{"message":{"content":"Hello","isPrivate":false},"__tpe":"UpdateTextContent"}',
  },

  {
    title: 'removes a duplicate contact',
    codec: ClientTaskNotification,
    json: `{"taskId":"${a}","contact":[["${b}","${c}"],["${b}","${c}"]],"__tpe":"RemoveFromContact"}`,
    written: `{"taskId":"${a}","contact":[["${b}","${c}"]],"__tpe":"RemoveFromContact"}`,
  },
  {
    title: 'reads a changed task that belongs to a query and a contact',
    codec: ClientTaskNotification,
    json: `{"taskId":"${a}","updateContact":[["${b}","${c}"]],"updateQuery":4,"task":${smallTaskWritten},"updatePlay":5,"__tpe":"UpdateTask"}`,
  },
  {
    title: 'reads a task that was removed from a query',
    codec: ClientTaskNotification,
    json: `{"taskId":"${a}","query":4,"removedTask":${smallTaskWritten},"__tpe":"RemoveFromQuery"}`,
  },
  {
    title: 'reads a comment',
    codec: ClientTaskNotification,
    json:
      `{"comment":{"id":"${a}","by":{"abId":"${a}","contactId":"${b}","__tpe":"ContactRequestOwner"},"contentId":"${c}",` +
      `"content":{"content":"Hello","isPrivate":false,"__tpe":"ClientTextContent"},"localId":"${b}"},"commentIdx":"2147483648","__tpe":"TaskCommented"}`,
  },
  {
    title: 'rejects a message without the field "botHandled"',
    codec: ClientTaskNotification,
    json: `{"__tpe":"TaskCommunicationUpdated","taskId":"${a}","by":{"__tpe":"Anonymous"},"update":{"__tpe":"MessageAppended","messageId":"${b}","outgoing":true}}`,
    refused:
      'Failed to read TaskCommunicationUpdated.update: CommunicationNotificationFailed to read MessageAppended.botHandled: Boolean',
  },
  {
    title: 'rejects events in a conversation other than new messages',
    codec: NotifiableCommunicationNotification,
    json: '{"__tpe":"MessageRead"}',
    refused: 'Invalid sealed trait type. Expected MessageAppended, got {"__tpe":"MessageRead"}, alts:MessageAppended',
  },
  {
    title: 'reads the idle states of users',
    codec: UserIdleNotification,
    json: `{"users":{"${a}":[[],null],"${b}":[["sales"],5]},"__tpe":"UserIdleState"}`,
  },
]);
