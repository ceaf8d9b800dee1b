import { getRequestExpiry, pollUntilFound } from '../../core/confirmByPolling';
import { type Id, timestampMillis } from '../../core/Id';
import type { RequestFailure } from '../../core/RequestFailure';
import { retryUntilFinal } from '../../core/retryUntilSettled';
import type { SourceRef } from '../../core/SourceRef';
import { Effect } from '../../effect';
import type { CommunicationMessageId, TaskId } from '../../messages/shared/Ids';
import type { Outbox } from '../outbox/sendPendingMessages';
import * as UnsentMessagesSyntax from '../outbox/UnsentMessagesSyntax';
import { loadPagesUntil } from './MessageHistory';
import type { MessengerServices } from './MessengerConversationOps';
import type { MessengerCommunicationState, MessengerState, MessengerTask, PendingMessage } from './MessengerState';
import * as MessengerStateSyntax from './MessengerStateSyntax';
import { toMessengerTask } from './toMessengerTask';

const conversationNotFound: RequestFailure = { reason: 'Overtaken', message: 'The conversation no longer exists' };
const messageNotFound: RequestFailure = {
  reason: 'Broken',
  message: 'Sent twice without a response, and not found in the conversation',
};

/**
 * Sends messages to customers. Unlike for other messages, the server does not discard duplicates. So after a lost
 * response, the app searches the conversation for the message until the request can no longer arrive. If the message is
 * not found, the app resends it once. If that fails in the same way, the user decides whether to resend it.
 */
export const makeMessengerOutbox = (
  { routing, loggedUser, nextId }: MessengerServices,
  state: SourceRef<MessengerState>,
  findOpenChat: (taskId: TaskId) => MessengerTask | undefined,
) => {
  /** Ids of messages that were never sent. Any others may have arrived, so the app searches for them first. */
  const neverSentIds = new Set<Id>();
  const conversations = () => MessengerStateSyntax.getAllConversations(state.now());
  const change: Outbox<TaskId, MessengerCommunicationState>['change'] = (taskId, by) =>
    state.update((all) => MessengerStateSyntax.updateUnsentTexts(all, taskId, by));

  /** Returns the messenger data of a task. Loads the task from the server if its conversation is not open. */
  const loadMessengerTask = (taskId: TaskId) =>
    Effect.suspend(() => {
      const open = findOpenChat(taskId);
      if (open) return Effect.succeed(open);
      return Effect.flatMap(routing.task.taskDetails(undefined, [taskId]), ([task]) => {
        const chat = task && toMessengerTask(task);
        return chat ? Effect.succeed(chat) : Effect.fail(conversationNotFound);
      });
    });
  const sendMessage = ({ taskId, chatTask, messengerChat }: MessengerTask, { id, content }: PendingMessage) =>
    Effect.gen(function* () {
      const setExpiry = (until?: number) =>
        change(taskId, (conversation) =>
          UnsentMessagesSyntax.changePending(conversation, id, { mayArriveUntil: until }),
        );
      yield* setExpiry(yield* getRequestExpiry);
      const request = routing.messenger.sendMessage(chatTask.gwId, {
        context: { __tpe: 'MessengerConversation', chatRoom: messengerChat.chatRoom, messageType: 'Response' },
        messageText: UnsentMessagesSyntax.textOf({ content }),
        attachments: new Set(),
        localId: id as CommunicationMessageId,
      });
      const serverId = yield* Effect.tapError(request, ({ reason }) =>
        reason === 'Unanswered' ? Effect.void : setExpiry(),
      );
      yield* change(taskId, (conversation) => MessengerStateSyntax.markSent(conversation, id, serverId));
    });
  const confirmSentMessages = (taskId: TaskId, message: PendingMessage) =>
    Effect.flatMap(loadMessengerTask(taskId), ({ messengerChat: { chatRoom } }) =>
      loadPagesUntil(
        (from) => routing.messenger.queryMessages(chatRoom, from),
        (page) =>
          change(taskId, (conversation) =>
            MessengerStateSyntax.matchLoadedMessages(conversation, page, loggedUser.now().user),
          ),
        (page) =>
          page.some(({ messageId }) => timestampMillis(messageId) < UnsentMessagesSyntax.earliestArrivalTime(message)),
      ),
    );
  const outbox: Outbox<TaskId, MessengerCommunicationState> = {
    source: state.source,
    getAll: conversations,
    change,
    confirmSentMessages,
    onRefusal: UnsentMessagesSyntax.markRefused,
    send: (taskId, message) =>
      Effect.gen(function* () {
        const { id } = message;
        const chat = yield* loadMessengerTask(taskId);
        const findUnsentMessage = () => {
          const { pending = [] } = conversations().get(taskId) ?? {};
          return pending.find((one) => one.id === id && !one.isAccepted);
        };
        const checkIfSent = Effect.map(confirmSentMessages(taskId, message), () => !findUnsentMessage() || undefined);
        const search = retryUntilFinal(checkIfSent, 'Unable to check whether a message to a customer has arrived');
        const sendOrFind = Effect.catch(Effect.as(sendMessage(chat, message), true), (failure) =>
          failure.reason === 'Unanswered' ? pollUntilFound(search) : Effect.fail(failure),
        );
        const wasTried = !neverSentIds.delete(id);
        const isSent =
          (wasTried && (yield* pollUntilFound(search, findUnsentMessage()?.mayArriveUntil ?? 0))) ||
          (yield* sendOrFind) ||
          (yield* sendOrFind);
        if (!isSent) yield* Effect.fail(messageNotFound);
      }),
  };
  return {
    outbox,
    /** Creates the id of a new message, and returns a function that makes the pending message from its text. */
    makeMessageFactory: Effect.map(Effect.all([nextId, loggedUser.get]), ([id, { serverClockAheadMs }]) => {
      neverSentIds.add(id);
      return (conversation: MessengerCommunicationState) =>
        (text: string): PendingMessage => ({
          id,
          content: UnsentMessagesSyntax.toTextContent(text),
          others: MessengerStateSyntax.findEarlierMessages(conversation, text),
          ...(serverClockAheadMs === undefined && { vague: true }),
        });
    }),
  };
};
export type MessengerOutbox = ReturnType<typeof makeMessengerOutbox>;
