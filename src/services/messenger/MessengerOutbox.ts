import { getRequestExpiry, pollUntilFound } from '../../core/confirmByPolling';
import { type Id, timestampMillis } from '../../core/Id';
import type { RequestFailure } from '../../core/RequestFailure';
import { retryUntilAnswered } from '../../core/retryUntilSettled';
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

const conversationNotFound: RequestFailure = { reason: 'Overtaken', message: 'There is no such conversation any more' };
const messageNotFound: RequestFailure = {
  reason: 'Broken',
  message: 'It went twice without an answer, and is not there',
};

/**
 * Sends texts to customers. Unlike for other messages, the server does not discard duplicates. So if a response was
 * lost, the conversation is searched for the text until it can no longer arrive. Then the text is resent once. If that
 * response is lost too, and the text is not found, the user decides whether to resend it.
 */
export const makeMessengerOutbox = (
  { routing, loggedUser, nextId }: MessengerServices,
  state: SourceRef<MessengerState>,
  openChat: (taskId: TaskId) => MessengerTask | undefined,
) => {
  /** The ids of texts that were never sent, and so need not be searched for first. */
  const neverSentIds = new Set<Id>();
  const conversations = () => MessengerStateSyntax.getAllConversations(state.now());
  const change: Outbox<TaskId, MessengerCommunicationState>['change'] = (taskId, by) =>
    state.update((all) => MessengerStateSyntax.updateUnsentTexts(all, taskId, by));

  /** The conversation of a task. Loads the task if the user has closed the conversation or restarted the app. */
  const loadMessengerTask = (taskId: TaskId) =>
    Effect.suspend(() => {
      const open = openChat(taskId);
      if (open) return Effect.succeed(open);
      return Effect.flatMap(routing.task.taskDetails(undefined, [taskId]), ([task]) => {
        const chat = task && toMessengerTask(task);
        return chat ? Effect.succeed(chat) : Effect.fail(conversationNotFound);
      });
    });
  const sendMessage = ({ taskId, chatTask, messengerChat }: MessengerTask, { id, content }: PendingMessage) =>
    Effect.gen(function* () {
      const mark = (until?: number) =>
        change(taskId, (written) => UnsentMessagesSyntax.changePending(written, id, { mayArriveUntil: until }));
      yield* mark(yield* getRequestExpiry);
      const request = routing.messenger.sendMessage(chatTask.gwId, {
        context: { __tpe: 'MessengerConversation', chatRoom: messengerChat.chatRoom, messageType: 'Response' },
        messageText: UnsentMessagesSyntax.textOf({ content }),
        attachments: new Set(),
        localId: id as CommunicationMessageId,
      });
      const sentAs = yield* Effect.tapError(request, ({ reason }) => (reason === 'Unanswered' ? Effect.void : mark()));
      yield* change(taskId, (written) => MessengerStateSyntax.markSent(written, id, sentAs));
    });
  const findSentMessages = (taskId: TaskId, copy: PendingMessage) =>
    Effect.flatMap(loadMessengerTask(taskId), ({ messengerChat: { chatRoom } }) =>
      loadPagesUntil(
        (from) => routing.messenger.queryMessages(chatRoom, from),
        (page) =>
          change(taskId, (written) => MessengerStateSyntax.matchStoredMessages(written, page, loggedUser.now().user)),
        (page) =>
          page.some(({ messageId }) => timestampMillis(messageId) < UnsentMessagesSyntax.earliestArrivalTime(copy)),
      ),
    );
  const outbox: Outbox<TaskId, MessengerCommunicationState> = {
    source: state.source,
    getAll: conversations,
    change,
    findSentMessages,
    onRefusal: UnsentMessagesSyntax.markRefused,
    send: (taskId, copy) =>
      Effect.gen(function* () {
        const { id } = copy;
        const chat = yield* loadMessengerTask(taskId);
        const findUnsentMessage = () => {
          const { pending = [] } = conversations().get(taskId) ?? {};
          return pending.find((one) => one.id === id && !one.isAccepted);
        };
        const checkIfSent = Effect.map(findSentMessages(taskId, copy), () => !findUnsentMessage() || undefined);
        const search = retryUntilAnswered(checkIfSent, 'Unable to look for a message to a customer');
        const sendOrFind = Effect.catch(Effect.as(sendMessage(chat, copy), true), (failure) =>
          failure.reason === 'Unanswered' ? pollUntilFound(search) : Effect.fail(failure),
        );
        if (!neverSentIds.delete(id) && (yield* pollUntilFound(search, findUnsentMessage()?.mayArriveUntil ?? 0)))
          return;
        if (!((yield* sendOrFind) || (yield* sendOrFind))) yield* Effect.fail(messageNotFound);
      }),
  };
  return {
    outbox,
    /** Creates the function that turns a text into a pending message of a conversation. */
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
