import { array, boolean, type Member, optional, record, type Type, text, withDefault } from '../../core/Codec';
import type { Pages } from '../../core/Pages';
import type { MessengerMessage } from '../../messages/communication/MessengerMessage';
import { CommunicationMessageId, type TaskId } from '../../messages/shared/Ids';
import type { ChatType } from '../../messages/task/ChatType';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import type { TaskResultType } from '../../messages/task/TaskResultType';
import type { TaskType } from '../../messages/task/TaskType';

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

interface InputState {
  readonly text?: string;
  /** The chat is completed. */
  readonly closed: boolean;
}

/** A message written here, under an id made here, until the one that the server made of it is loaded. */
export type PendingMessage = Member<typeof MessengerMessage, 'OutgoingMessengerMessage'> & {
  /** The server's id of it, once it has arrived there. */
  readonly sentAs?: CommunicationMessageId;
  /** The time of its id may be off by hours: the server's was not known. */
  readonly vague?: boolean;
};

export interface MessengerCommunicationState {
  readonly display: DisplayState;
  /** The newest message that the user has read. */
  readonly userRead?: CommunicationMessageId;
  /** The newest message that the customer has read. */
  readonly otherPartyRead?: CommunicationMessageId;
  /** The newest message that has reached the customer. */
  readonly otherPartyDeliver?: CommunicationMessageId;
  readonly pending: readonly PendingMessage[];
  readonly input: InputState;
  /** The tasks that the conversation spans. */
  readonly tasks: ReadonlyMap<TaskId, ClientUserTask>;
}

/** What the user has written to a customer and not sent. */
export const WrittenToCustomer = record('WrittenToCustomer', {
  text: optional(text),
  // Ids once had the phone's time.
  pending: array(
    record('PendingMessage', { localId: CommunicationMessageId, text, vague: withDefault(boolean, true) }),
  ),
});
export type WrittenToCustomer = Type<typeof WrittenToCustomer>;

export interface MessengerState {
  /** The open conversations. */
  readonly communications: ReadonlyMap<TaskId, MessengerCommunicationState>;
  /** Closed conversations in which something was written and not sent. It is there again when they are opened. */
  readonly unsent: ReadonlyMap<TaskId, MessengerCommunicationState>;
}

export const noConversations: MessengerState = { communications: new Map(), unsent: new Map() };
