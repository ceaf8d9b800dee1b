import { type Id, timestampMillis } from '../../core/Id';
import { mayArriveUntil, untilFound } from '../../core/orFound';
import type { RequestFailure } from '../../core/RequestFailure';
import type { SourceRef } from '../../core/SourceRef';
import { insist } from '../../core/untilAnswered';
import { Effect } from '../../effect';
import type { CommunicationMessageId, TaskId } from '../../messages/shared/Ids';
import type { Outbox } from '../outbox/sendWaiting';
import * as WrittenSyntax from '../outbox/WrittenSyntax';
import { readBack } from './MessageHistory';
import type { MessengerServices } from './MessengerConversationOps';
import type { MessengerCommunicationState, MessengerState, MessengerTask, PendingMessage } from './MessengerState';
import * as MessengerStateSyntax from './MessengerStateSyntax';
import { messengerTask } from './messengerTask';

const gone: RequestFailure = { reason: 'Overtaken', message: 'There is no such conversation any more' };
const lost: RequestFailure = { reason: 'Broken', message: 'It went twice without an answer, and is not there' };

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
  const fresh = new Set<Id>();
  const conversations = () => MessengerStateSyntax.allOf(state.now());
  const change: Outbox<TaskId, MessengerCommunicationState>['change'] = (taskId, by) =>
    state.update((all) => MessengerStateSyntax.changeWritten(all, taskId, by));

  /** The conversation of a task. Loads the task if the user has closed the conversation or restarted the app. */
  const chatOf = (taskId: TaskId) =>
    Effect.suspend(() => {
      const open = openChat(taskId);
      if (open) return Effect.succeed(open);
      return Effect.flatMap(routing.task.taskDetails(undefined, [taskId]), ([task]) => {
        const chat = task && messengerTask(task);
        return chat ? Effect.succeed(chat) : Effect.fail(gone);
      });
    });
  const post = ({ taskId, chatTask, messengerChat }: MessengerTask, { id, content }: PendingMessage) =>
    Effect.gen(function* () {
      const mark = (until?: number) =>
        change(taskId, (written) => WrittenSyntax.changeCopy(written, id, { mayArriveUntil: until }));
      yield* mark(yield* mayArriveUntil);
      const request = routing.messenger.sendMessage(chatTask.gwId, {
        context: { __tpe: 'MessengerConversation', chatRoom: messengerChat.chatRoom, messageType: 'Response' },
        messageText: WrittenSyntax.textOf({ content }),
        attachments: new Set(),
        localId: id as CommunicationMessageId,
      });
      const sentAs = yield* Effect.tapError(request, ({ reason }) => (reason === 'Unanswered' ? Effect.void : mark()));
      yield* change(taskId, (written) => MessengerStateSyntax.markSent(written, id, sentAs));
    });
  const look = (taskId: TaskId, copy: PendingMessage) =>
    Effect.flatMap(chatOf(taskId), ({ messengerChat: { chatRoom } }) =>
      readBack(
        (from) => routing.messenger.queryMessages(chatRoom, from),
        (page) => change(taskId, (written) => MessengerStateSyntax.recognise(written, page, loggedUser.now().user)),
        (page) => page.some(({ messageId }) => timestampMillis(messageId) < WrittenSyntax.writtenAt(copy)),
      ),
    );
  const outbox: Outbox<TaskId, MessengerCommunicationState> = {
    source: state.source,
    all: conversations,
    change,
    look,
    refused: WrittenSyntax.keepWithReason,
    send: (taskId, copy) =>
      Effect.gen(function* () {
        const { id } = copy;
        const chat = yield* chatOf(taskId);
        const waiting = () => {
          const { pending = [] } = conversations().get(taskId) ?? {};
          return pending.find((one) => one.id === id && !one.taken);
        };
        const isThere = Effect.map(look(taskId, copy), () => !waiting() || undefined);
        const search = insist(isThere, 'Unable to look for a message to a customer');
        const attempt = Effect.catch(Effect.as(post(chat, copy), true), (failure) =>
          failure.reason === 'Unanswered' ? untilFound(search) : Effect.fail(failure),
        );
        if (!fresh.delete(id) && (yield* untilFound(search, waiting()?.mayArriveUntil ?? 0))) return;
        if (!((yield* attempt) || (yield* attempt))) yield* Effect.fail(lost);
      }),
  };
  return {
    outbox,
    /** Creates the function that turns a text into a pending message of a conversation. */
    newCopy: Effect.map(Effect.all([nextId, loggedUser.get]), ([id, { clockDifference }]) => {
      fresh.add(id);
      return (conversation: MessengerCommunicationState) =>
        (text: string): PendingMessage => ({
          id,
          content: WrittenSyntax.messageOf(text),
          others: MessengerStateSyntax.saidBefore(conversation, text),
          ...(clockDifference === undefined && { vague: true }),
        });
    }),
  };
};
export type MessengerOutbox = ReturnType<typeof makeMessengerOutbox>;
