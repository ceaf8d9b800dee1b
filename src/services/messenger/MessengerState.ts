import { array, boolean, type Member, optional, record, type Type, text, withDefault } from '../../core/Codec';
import { id } from '../../core/Id';
import type { PagesState } from '../../core/Pages';
import type { MessengerMessage } from '../../messages/communication/MessengerMessage';
import { ClientMessageContent } from '../../messages/shared/ClientMessageContent';
import type { CommunicationMessageId, TaskId } from '../../messages/shared/Ids';
import type { ChatType } from '../../messages/task/ChatType';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import type { TaskResultType } from '../../messages/task/TaskResultType';
import type { TaskType } from '../../messages/task/TaskType';
import {
  type OutgoingMessage,
  type UnsentMessages,
  unsentMessageFields,
  withLegacyFormat,
} from '../outbox/UnsentMessages';
import * as UnsentMessagesSyntax from '../outbox/UnsentMessagesSyntax';

/** A task that is a conversation with a customer on a messenger. */
export interface MessengerTask {
  readonly taskId: TaskId;
  readonly chatTask: Member<typeof TaskType, 'ChatTask'>;
  readonly messengerChat: Member<typeof ChatType, 'MessengerChat'>;
  readonly chatCompleted?: Member<typeof TaskResultType, 'ChatCompleted'>;
}

/** The loaded messages of a conversation. */
export interface DisplayState {
  /** The messages of each task, since a conversation can span several tasks. Oldest task and oldest message first. */
  readonly groups: ReadonlyArray<readonly [TaskId, readonly MessengerMessage[]]>;
  /**
   * `Complete` while the conversation goes on, since new messages are pushed. `More` once it is completed, since it may
   * go on in another task.
   */
  readonly newer: PagesState;
  /** The loading state of the pages before the first message. */
  readonly older: PagesState;
}

/** A text that the user has sent, shown until its message is loaded from the server. */
export interface PendingMessage extends OutgoingMessage<ClientMessageContent> {
  /** The id of the text's message on the server, once it is known. */
  readonly serverId?: CommunicationMessageId;
}

/** The state of one conversation. */
export interface MessengerCommunicationState extends UnsentMessages<ClientMessageContent> {
  readonly display: DisplayState;
  /** The newest message that the user has read. */
  readonly userRead?: CommunicationMessageId;
  /** The newest message that the customer has read. */
  readonly otherPartyRead?: CommunicationMessageId;
  /** The newest message that was delivered to the customer. */
  readonly otherPartyDeliver?: CommunicationMessageId;
  readonly pending: readonly PendingMessage[];
  /** The conversation is completed, so that nothing more can be sent. */
  readonly closed: boolean;
  /** The tasks that the conversation spans. */
  readonly tasks: ReadonlyMap<TaskId, ClientUserTask>;
}

const CurrentFormat = record('WrittenToCustomer', unsentMessageFields(ClientMessageContent));
/** The format in which earlier releases stored `UnsentToCustomer`. */
const LegacyFormat = record('FormerToCustomer', {
  text: optional(text),
  // Earlier releases created ids with the time of the device, which may be wrong.
  pending: array(record('FormerMessage', { localId: id, text, vague: withDefault(boolean, true) })),
  draft: optional(boolean), // the current format has a string here
});
/** Texts from earlier releases may have been refused long ago, so the user decides whether to resend them. */
const refusal = { reason: 'Unanswered', message: 'Written in an earlier release' } as const;
/** The draft and the unsent texts of a conversation, as stored on the device. */
export const UnsentToCustomer = withLegacyFormat(CurrentFormat, LegacyFormat, ({ text: draft = '', pending }) => ({
  draft,
  takenBack: [],
  pending: pending.map(({ localId: id, text, vague }) => ({
    id,
    vague,
    refusal,
    content: UnsentMessagesSyntax.toTextContent(text),
  })),
}));
export type UnsentToCustomer = Type<typeof UnsentToCustomer>;

export interface MessengerState {
  /** The conversations that screens have open. */
  readonly communications: ReadonlyMap<TaskId, MessengerCommunicationState>;
  /** Closed conversations with a draft or unsent texts, which are restored when the conversation is opened again. */
  readonly closedWithUnsent: ReadonlyMap<TaskId, MessengerCommunicationState>;
}

export const noConversations: MessengerState = { communications: new Map(), closedWithUnsent: new Map() };
