import { Logger } from '../../core/Logger';
import type { RequestFailure } from '../../core/RequestFailure';
import type { SourceRef } from '../../core/SourceRef';
import type { makeTurns } from '../../core/turns';
import { untilAnswered } from '../../core/untilAnswered';
import { detached, startIn } from '../../core/work';
import { Effect, Exit, Result, type Scope } from '../../effect';
import type { ClientMessengerRoomReads } from '../../messages/communication/ClientMessengerRoomReads';
import type { CommunicationMessageId, TaskId } from '../../messages/shared/Ids';
import type { TaskRequestOwner } from '../../messages/shared/TaskRequestOwner';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import type { MessengerConversationRouting } from '../api/MessengerConversationRouting';
import type { NotificationRouting } from '../api/NotificationRouting';
import type { TaskRouting } from '../api/TaskRouting';
import type { LoggedUserRef } from '../LoggedUser';
import { conversationCell } from './ConversationCell';
import { makeMessageHistory } from './MessageHistory';
import type { MessengerState, MessengerTask, PendingMessage } from './MessengerState';
import * as MessengerStateSyntax from './MessengerStateSyntax';

export interface MessengerServices {
  readonly routing: {
    readonly messenger: MessengerConversationRouting;
    readonly notification: Pick<NotificationRouting, 'markTaskSeen'>;
    readonly task: Pick<TaskRouting, 'taskDetails' | 'seenDetail'>;
  };
  readonly loggedUser: LoggedUserRef;
  readonly nextId: Effect.Effect<string>;
}
/** Sends what is written to a customer one after the other, so that it arrives in its order. */
type InTurn = ReturnType<typeof makeTurns<TaskId>>;

type MessageId = CommunicationMessageId;
const failedReads = 'Failed to load how far a conversation was read';

/** One open conversation. */
export interface MessengerConversationOps {
  /** The next older page, and the tasks that the conversation spans. */
  readonly load: Effect.Effect<void>;
  readonly setInput: (text?: string) => Effect.Effect<void>;
  readonly send: Effect.Effect<void>;
  /** For a message that could not be sent, unless it turns out that it was. */
  readonly sendAgain: (messageId: MessageId) => Effect.Effect<void, RequestFailure>;
  /** For a message that is to be sent no more. Its text returns to the input: yields whether it fits there. */
  readonly remove: (messageId: MessageId) => Effect.Effect<boolean>;
  readonly markRead: Effect.Effect<void, RequestFailure>;
  /** For a message that was appended on the server. The local id tells which of ours it is. */
  readonly queueMessage: (messageId: MessageId, localId?: MessageId) => Effect.Effect<void>;
  readonly applyRead: (messageId: MessageId, by: TaskRequestOwner) => Effect.Effect<void>;
  readonly applyDelivered: (messageId: MessageId) => Effect.Effect<void>;
  /** For a message that changed on the server. */
  readonly refreshMessage: (messageId: MessageId) => Effect.Effect<void>;
  /** How far each side has read. */
  readonly loadReads: Effect.Effect<void>;
  /** For when its changes are pushed from now on: loads those that came before. */
  readonly loadMissed: Effect.Effect<void>;
}

/** Its requests end with the scope, except those that carry what the user did. */
export const makeConversation = (
  { routing, loggedUser, nextId }: MessengerServices,
  cell: SourceRef<MessengerState>,
  scope: Scope.Scope,
  conversation: MessengerTask,
  inTurn: InTurn,
): MessengerConversationOps => {
  const { taskId, chatTask, messengerChat, chatCompleted } = conversation;
  const { chatRoom } = messengerChat;
  const own = conversationCell(cell, taskId);
  const history = makeMessageHistory(routing.messenger, own, scope, conversation);

  const inScope = <E>(work: Effect.Effect<void, E>) => detached(work, scope);

  const readsStored = Effect.flatMap(routing.messenger.getReads(chatRoom), (reads) =>
    own.update((state) => MessengerStateSyntax.applyReads(state, reads)),
  );
  const loadReads = untilAnswered(readsStored, 'Unable to load how far a conversation was read');
  const advance = (mark: keyof ClientMessengerRoomReads, to: MessageId) =>
    own.update((state) => MessengerStateSyntax.advance(state, mark, to));

  const markTaskSeen = ({ id, workspaceId }: ClientUserTask) =>
    Effect.flatMap(routing.task.seenDetail(workspaceId, id), ({ lastNotification }) =>
      lastNotification ? routing.notification.markTaskSeen(id, lastNotification) : Effect.void,
    );
  const asked = new Set<TaskId>();
  /** Those that are not here yet, and those that may have changed. */
  const loadTasks = (...changed: readonly TaskId[]) =>
    own.whileOpen(({ display, tasks }) => {
      const wanted = display.groups.map(([id]) => id).filter((id) => !tasks.has(id) || changed.includes(id));
      const missing = wanted.filter((id) => !asked.has(id));
      if (missing.length === 0) return Effect.void;
      for (const id of missing) asked.add(id);
      return Effect.gen(function* () {
        const answer = yield* Effect.result(routing.task.taskDetails(undefined, missing));
        for (const id of missing) asked.delete(id);
        if (Result.isFailure(answer)) {
          return Logger.error('Could not load tasks for details of conversation.', answer.failure.message);
        }
        yield* own.update((state) => MessengerStateSyntax.addTasks(state, taskId, answer.success));
        for (const task of answer.success) if (task.result) yield* Effect.ignore(markTaskSeen(task));
      });
    });

  /** Its outcome counts even when the conversation has been closed: what could not be sent must not be lost. */
  const deliver = ({ messageId: localId, messageText }: PendingMessage) =>
    Effect.gen(function* () {
      if (!MessengerStateSyntax.isPending(cell.now(), taskId, localId)) return; // its user has removed it, or logged out
      const answer = yield* Effect.exit(
        routing.messenger.sendMessage(chatTask.gwId, {
          context: { __tpe: 'MessengerConversation', chatRoom, messageType: 'Response' },
          ...(messageText !== undefined && { messageText }),
          attachments: new Set(),
          localId,
        }),
      );
      yield* cell.update((state) =>
        MessengerStateSyntax.changeWritten(state, taskId, (written) =>
          Exit.isSuccess(answer)
            ? MessengerStateSyntax.sent(written, localId, answer.value)
            : MessengerStateSyntax.sendFailed(written, localId),
        ),
      );
    });
  const startDelivery = (
    start: (state: MessengerState, own: MessengerStateSyntax.Own) => MessengerStateSyntax.Started,
  ) =>
    Effect.gen(function* () {
      const localId = (yield* nextId) as MessageId;
      const { user: userId, clockDifference } = yield* loggedUser.get;
      if (!userId) return;
      const message = yield* cell.modify((state) =>
        start(state, { localId, userId, vague: clockDifference === undefined }),
      );
      if (message) yield* detached(inTurn(taskId, deliver(message)));
    });

  return {
    load: inScope(Effect.andThen(history.loadOlder, loadTasks())),
    setInput: (text) => own.update((state) => MessengerStateSyntax.setInput(state, text)),
    send: startDelivery((state, own) => MessengerStateSyntax.startSending(state, taskId, own)),
    sendAgain: (id) =>
      Effect.andThen(
        inScope(history.findSent(id)),
        startDelivery((state, own) => MessengerStateSyntax.startAgain(state, taskId, id, own)),
      ),
    remove: (id) =>
      cell.modify((state) => {
        const next = MessengerStateSyntax.changeOpen(state, taskId, (held) => MessengerStateSyntax.takeBack(held, id));
        return [next, next !== state];
      }),
    markRead: own.whileOpen((before) => {
      const messageId = MessengerStateSyntax.messagesOf(before, taskId).at(-1)?.messageId ?? chatTask.firstMessage;
      const restore = own.update((state) =>
        state.userRead === messageId ? MessengerStateSyntax.setUserRead(state, before.userRead) : state,
      );
      const undo = Effect.andThen(restore, startIn(scope, loadReads, failedReads));
      return Effect.andThen(
        own.update((state) => MessengerStateSyntax.setUserRead(state, messageId)),
        inScope(Effect.tapError(detached(routing.messenger.markRead(chatRoom, messageId)), () => undo)),
      );
    }),
    queueMessage: (messageId, localId) => {
      if (chatCompleted) return Effect.void; // it ends with its last message, whatever comes later
      const isHere = localId
        ? own.update((state) => MessengerStateSyntax.sent(state, localId, messageId))
        : Effect.void;
      return Effect.andThen(isHere, history.messageAppended(messageId));
    },
    applyRead: (messageId, by) =>
      Effect.flatMap(loggedUser.get, ({ user }) => {
        if (by.__tpe !== 'UserRequestOwner') return advance('otherPartyRead', messageId);
        return by.userId === user ? advance('userRead', messageId) : Effect.void;
      }),
    applyDelivered: (messageId) => advance('otherPartyDeliver', messageId),
    refreshMessage: history.messageChanged,
    loadReads,
    loadMissed: Effect.andThen(
      startIn(scope, loadReads, failedReads),
      chatCompleted
        ? Effect.void
        : history.loadMissed(startIn(scope, loadTasks(taskId), 'Failed to load tasks of a conversation')),
    ),
  };
};
