import type { Id } from '../../core/Id';
import { Logger } from '../../core/Logger';
import type { RequestFailure } from '../../core/RequestFailure';
import { retryUntilSettled } from '../../core/retryUntilSettled';
import type { SourceRef } from '../../core/SourceRef';
import { shieldFromInterrupt, startInScope } from '../../core/work';
import { Effect, Result, type Scope } from '../../effect';
import type { ClientMessengerRoomReads } from '../../messages/communication/ClientMessengerRoomReads';
import type { CommunicationMessageId, TaskId } from '../../messages/shared/Ids';
import type { TaskRequestOwner } from '../../messages/shared/TaskRequestOwner';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import type { MessengerConversationRouting } from '../api/MessengerConversationRouting';
import type { NotificationRouting } from '../api/NotificationRouting';
import type { TaskRouting } from '../api/TaskRouting';
import type { LoggedUserRef } from '../LoggedUser';
import * as UnsentMessagesSyntax from '../outbox/UnsentMessagesSyntax';
import { makeConversationCell } from './ConversationCell';
import { makeMessageHistory } from './MessageHistory';
import type { MessengerCommunicationState, MessengerState, MessengerTask, PendingMessage } from './MessengerState';
import * as MessengerStateSyntax from './MessengerStateSyntax';

export interface MessengerServices {
  readonly routing: {
    readonly messenger: MessengerConversationRouting;
    readonly notification: Pick<NotificationRouting, 'markTaskSeen'>;
    readonly task: Pick<TaskRouting, 'taskDetails' | 'seenDetail'>;
  };
  readonly loggedUser: LoggedUserRef;
  readonly nextId: Effect.Effect<Id>;
}

interface MessageFactory {
  /** Creates the id of a new message, and returns a function that makes the pending message from its text. */
  readonly makeMessageFactory: Effect.Effect<
    (conversation: MessengerCommunicationState) => (text: string) => PendingMessage
  >;
}

type MessageId = CommunicationMessageId;
const readsFailureMessage = 'Failed to load the read status of a conversation';

/** The operations on one open conversation. */
export interface MessengerConversationOps {
  readonly task: MessengerTask;
  /** Loads the next older page of messages, and the tasks that they belong to. */
  readonly load: Effect.Effect<void>;
  readonly setInput: (text?: string) => Effect.Effect<void>;
  readonly send: Effect.Effect<void>;
  /** Resends a failed message. */
  readonly sendAgain: (id: Id) => Effect.Effect<void>;
  /** Moves an unsent message back to the draft. Returns false if the draft would become too long. */
  readonly withdraw: (id: Id) => Effect.Effect<boolean>;
  readonly markRead: Effect.Effect<void, RequestFailure>;
  /** Loads a new message. `localId` is the id that the message had while it was pending on this or another device. */
  readonly queueMessage: (messageId: MessageId, localId?: MessageId) => Effect.Effect<void>;
  readonly applyRead: (messageId: MessageId, by: TaskRequestOwner) => Effect.Effect<void>;
  readonly applyDelivered: (messageId: MessageId) => Effect.Effect<void>;
  /** Reloads a message that has changed on the server. */
  readonly refreshMessage: (messageId: MessageId) => Effect.Effect<void>;
  /** Loads how far the user and the customer have read. */
  readonly loadReads: Effect.Effect<void>;
  /** Loads changes that were not pushed. Call this after opening the push stream of the conversation's task. */
  readonly loadMissed: Effect.Effect<void>;
}

/** Makes the operations of a conversation. Closing the scope cancels requests that load data, but not `markRead`. */
export const makeConversation = (
  { routing, loggedUser, makeMessageFactory }: Omit<MessengerServices, 'nextId'> & MessageFactory,
  cell: SourceRef<MessengerState>,
  scope: Scope.Scope,
  conversation: MessengerTask,
): MessengerConversationOps => {
  const { taskId, chatTask, messengerChat, chatCompleted } = conversation;
  const { chatRoom } = messengerChat;
  const ownConversation = makeConversationCell(cell, taskId);
  const history = makeMessageHistory(routing.messenger, ownConversation, scope, conversation, loggedUser);

  const inScope = <E>(work: Effect.Effect<void, E>) => shieldFromInterrupt(work, scope);

  const fetchReads = Effect.flatMap(routing.messenger.getReads(chatRoom), (reads) =>
    ownConversation.update((state) => MessengerStateSyntax.applyReads(state, reads)),
  );
  const loadReads = retryUntilSettled(fetchReads, 'Unable to load the read status of a conversation');
  const advance = (mark: keyof ClientMessengerRoomReads, to: MessageId) =>
    ownConversation.update((state) => MessengerStateSyntax.advanceMark(state, mark, to));

  const markTaskSeen = ({ id, workspaceId }: ClientUserTask) =>
    Effect.flatMap(routing.task.seenDetail(workspaceId, id), ({ lastNotification }) =>
      lastNotification ? routing.notification.markTaskSeen(id, lastNotification) : Effect.void,
    );
  const requestedTaskIds = new Set<TaskId>();
  /** Loads the conversation's tasks that are not loaded yet, and reloads those in `changed`. */
  const loadTasks = (...changed: readonly TaskId[]) =>
    ownConversation.runIfOpen(({ display, tasks }) => {
      const wanted = display.groups.map(([id]) => id).filter((id) => !tasks.has(id) || changed.includes(id));
      const missing = wanted.filter((id) => !requestedTaskIds.has(id));
      if (missing.length === 0) return Effect.void;
      for (const id of missing) requestedTaskIds.add(id);
      return Effect.gen(function* () {
        const result = yield* Effect.result(routing.task.taskDetails(undefined, missing));
        for (const id of missing) requestedTaskIds.delete(id);
        if (Result.isFailure(result)) {
          return Logger.error('Could not load tasks for details of conversation.', result.failure.message);
        }
        yield* ownConversation.update((state) => MessengerStateSyntax.addTasks(state, taskId, result.success));
        for (const task of result.success) if (task.result) yield* Effect.ignore(markTaskSeen(task));
      });
    });

  return {
    task: conversation,
    load: inScope(Effect.andThen(history.loadOlder, loadTasks())),
    setInput: (text) => ownConversation.update((state) => MessengerStateSyntax.setInput(state, text)),
    // Reads the draft before creating the id, which takes a moment on phones. Text typed meanwhile stays in the draft.
    send: ownConversation.runIfOpen(({ draft }) =>
      Effect.flatMap(makeMessageFactory, (make) =>
        ownConversation.update((state) => UnsentMessagesSyntax.queueText(state, draft, make(state))),
      ),
    ),
    sendAgain: (id) =>
      Effect.flatMap(makeMessageFactory, (make) =>
        ownConversation.update((state) => MessengerStateSyntax.sendAgain(state, taskId, id, make(state))),
      ),
    withdraw: (id) =>
      cell.modify((state) => {
        const next = MessengerStateSyntax.updateIfOpen(state, taskId, (chat) =>
          MessengerStateSyntax.withdrawText(chat, id),
        );
        const stays = next.communications.get(taskId)?.pending.some((text) => text.id === id && !text.isAccepted);
        return [next, !stays];
      }),
    markRead: ownConversation.runIfOpen((before) => {
      const messageId = MessengerStateSyntax.messagesOf(before, taskId).at(-1)?.messageId ?? chatTask.firstMessage;
      const restore = ownConversation.update((state) =>
        state.userRead === messageId ? MessengerStateSyntax.setUserRead(state, before.userRead) : state,
      );
      const undo = Effect.andThen(restore, startInScope(scope, loadReads, readsFailureMessage));
      return Effect.andThen(
        ownConversation.update((state) => MessengerStateSyntax.setUserRead(state, messageId)),
        inScope(Effect.tapError(shieldFromInterrupt(routing.messenger.markRead(chatRoom, messageId)), () => undo)),
      );
    }),
    queueMessage: (messageId, localId) => {
      if (chatCompleted) return Effect.void; // newer messages belong to another task
      const recordSent = localId
        ? ownConversation.update((state) => MessengerStateSyntax.markSent(state, localId, messageId))
        : Effect.void;
      return Effect.andThen(recordSent, history.messageAppended(messageId));
    },
    applyRead: (messageId, by) =>
      Effect.flatMap(loggedUser.get, ({ user }) => {
        if (by.__tpe !== 'UserRequestOwner') return advance('otherPartyRead', messageId);
        return by.userId === user ? advance('userRead', messageId) : Effect.void;
      }),
    applyDelivered: (messageId) => advance('otherPartyDeliver', messageId),
    refreshMessage: history.reloadMessage,
    loadReads,
    loadMissed: Effect.andThen(
      startInScope(scope, loadReads, readsFailureMessage),
      chatCompleted
        ? Effect.void
        : history.loadMissed(startInScope(scope, loadTasks(taskId), 'Failed to load tasks of a conversation')),
    ),
  };
};
