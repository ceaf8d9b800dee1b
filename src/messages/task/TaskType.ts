import {
  array,
  boolean,
  either,
  instant,
  optional,
  set,
  type Type,
  taggedUnion,
  text,
  tuple,
  withDefault,
} from '../../core/Codec';
import { idCodecOf } from '../../core/Id';
import { SessionDirection } from '../call/SessionDirection';
import { HashTag } from '../shared/HashTag';
import {
  AddressBookId,
  CommunicationMessageId,
  ContactId,
  E164,
  GatewayId,
  TaskId,
  UserId,
  VoiceApplicationId,
  WorkflowId,
  WorkflowInstanceId,
} from '../shared/Ids';
import { ChatType } from './ChatType';
import { TaskRepeat } from './TaskRepeat';

/** The type of a task, with the fields that only this type has. */
export const TaskType = taggedUnion('TaskType', {
  EmailCommunicationTask: {
    firstMessageId: CommunicationMessageId,
    lastMessageId: CommunicationMessageId,
    lastIsOutgoing: withDefault(boolean, false),
  },
  ChatTask: { firstMessage: CommunicationMessageId, gwId: GatewayId, tpe: ChatType, outgoing: boolean },
  PhoneDialerTask: { numberTypes: withDefault(array(text), []), start: instant, end: optional(instant) },
  ManualTask: {},
  MissedCallTask: {
    target: either(VoiceApplicationId, UserId),
    from: tuple(AddressBookId, ContactId),
    number: optional(E164),
  },
  CallSessionTask: { direction: SessionDirection, nodeId: idCodecOf('ClusterNode') },
  EventTask: {
    dateTo: instant,
    repeat: TaskRepeat,
    location: optional(text),
    accepted: set(UserId),
    refused: set(UserId),
  },
  CallTask: { phone: E164 },
  HashTagWorkFlowTask: { byHashTag: HashTag, fromTask: TaskId },
  WorkflowTask: { workflowId: WorkflowId, workflowInstanceId: WorkflowInstanceId },
  HolidayTask: { dateFrom: instant, dateTo: instant, approved: optional(boolean) },
  SMSTask: { remoteNumber: E164, outgoing: boolean },
  /** If `endOfDay`, the task is due at the end of the day instead of at a certain time. */
  CommonTask: { requireConfirm: boolean, endOfDay: boolean },
});
export type TaskType = Type<typeof TaskType>;
