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
   * The loading state of newer messages. `Complete` in an active conversation, because new messages are pushed. `More`
   * if the conversation was already completed when it was opened, because it may continue in another task.
   */
  readonly newer: PagesState;
  /** The loading state of older messages. */
  readonly older: PagesState;
}

/** A message that the user has sent. Shown until the server's copy is loaded. */
export interface PendingMessage extends OutgoingMessage<ClientMessageContent> {
  /** The id that the server has given to the message, once it is known. */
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
  // Earlier releases created ids from the device's clock, which may be wrong. So `vague` is true by default.
  pending: array(record('FormerMessage', { localId: id, text, vague: withDefault(boolean, true) })),
  draft: optional(boolean), // a string in the current format, so that this codec rejects it
});
/**
 * Marks unsent messages from earlier releases as failed. The server may have refused them long ago, so the user decides
 * whether to resend them.
 */
const refusal = { reason: 'Unanswered', message: 'Left unsent by an earlier release' } as const;
/** The draft and the unsent messages of a conversation, as stored on the device. */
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
  /** The conversations that are open on a screen. */
  readonly communications: ReadonlyMap<TaskId, MessengerCommunicationState>;
  /** The drafts and unsent messages of closed conversations. They reappear when the user reopens the conversation. */
  readonly closedWithUnsent: ReadonlyMap<TaskId, UnsentMessages<ClientMessageContent>>;
}

export const noConversations: MessengerState = { communications: new Map(), closedWithUnsent: new Map() };
