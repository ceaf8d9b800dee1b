import { array, boolean, type Member, optional, record, type Type, text, withDefault } from '../../core/Codec';
import { id } from '../../core/Id';
import type { Pages } from '../../core/Pages';
import type { MessengerMessage } from '../../messages/communication/MessengerMessage';
import { ClientMessageContent } from '../../messages/shared/ClientMessageContent';
import type { CommunicationMessageId, TaskId } from '../../messages/shared/Ids';
import type { ChatType } from '../../messages/task/ChatType';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import type { TaskResultType } from '../../messages/task/TaskResultType';
import type { TaskType } from '../../messages/task/TaskType';
import { type Copy, orFormer, type Written, writtenFields } from '../outbox/Written';
import * as WrittenSyntax from '../outbox/WrittenSyntax';

/** A task whose customer writes on a messenger. */
export interface MessengerTask {
  readonly taskId: TaskId;
  readonly chatTask: Member<typeof TaskType, 'ChatTask'>;
  readonly messengerChat: Member<typeof ChatType, 'MessengerChat'>;
  readonly chatCompleted?: Member<typeof TaskResultType, 'ChatCompleted'>;
}

export interface DisplayState {
  /** One conversation can span several tasks. Tasks and their messages stand from the oldest to the newest. */
  readonly groups: ReadonlyArray<readonly [TaskId, readonly MessengerMessage[]]>;
  /** Complete while it goes on: what comes is shown. One that is completed may have gone on in another task. */
  readonly newer: Pages;
  readonly older: Pages;
}

/** A text written here, under an id made here, until the message that the server made of it is loaded. */
export interface PendingMessage extends Copy<ClientMessageContent> {
  /** The server's id of it, once it has arrived there. */
  readonly sentAs?: CommunicationMessageId;
}

export interface MessengerCommunicationState extends Written<ClientMessageContent> {
  readonly display: DisplayState;
  /** The newest message that the user has read. */
  readonly userRead?: CommunicationMessageId;
  /** The newest message that the customer has read. */
  readonly otherPartyRead?: CommunicationMessageId;
  /** The newest message that has reached the customer. */
  readonly otherPartyDeliver?: CommunicationMessageId;
  readonly pending: readonly PendingMessage[];
  /** The chat is completed. */
  readonly closed: boolean;
  /** The tasks that the conversation spans. */
  readonly tasks: ReadonlyMap<TaskId, ClientUserTask>;
}

const WrittenNow = record('WrittenToCustomer', writtenFields(ClientMessageContent));
const FormerToCustomer = record('FormerToCustomer', {
  text: optional(text),
  // Ids once had the phone's time.
  pending: array(record('FormerMessage', { localId: id, text, vague: withDefault(boolean, true) })),
  draft: optional(boolean), // a text there is of a later release
});
/** It may have been refused long ago: its user decides whether it is still to be sent. */
const refusal = { reason: 'Unanswered', message: 'Written in an earlier release' } as const;
/** What the user has written to a customer and not sent. */
export const WrittenToCustomer = orFormer(WrittenNow, FormerToCustomer, ({ text: draft = '', pending }) => ({
  draft,
  takenBack: [],
  pending: pending.map(({ localId: id, text, vague }) => ({
    id,
    vague,
    refusal,
    content: WrittenSyntax.messageOf(text),
  })),
}));
export type WrittenToCustomer = Type<typeof WrittenToCustomer>;

export interface MessengerState {
  /** The open conversations. */
  readonly communications: ReadonlyMap<TaskId, MessengerCommunicationState>;
  /** Closed conversations in which something was written and not sent. It is there again when they are opened. */
  readonly unsent: ReadonlyMap<TaskId, MessengerCommunicationState>;
}

export const noConversations: MessengerState = { communications: new Map(), unsent: new Map() };
