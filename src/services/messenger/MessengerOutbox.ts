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
 * What is written to customers. Unlike others, their service takes a text as often as it is sent. So one that may have been
 * sent before is looked for, among all that was said since it was written, until it can arrive no more. Then it goes once
 * more by itself. After that its user decides.
 */
export const makeMessengerOutbox = (
  { routing, loggedUser, nextId }: MessengerServices,
  state: SourceRef<MessengerState>,
  openChat: (taskId: TaskId) => MessengerTask | undefined,
) => {
  /** What was never sent yet. */
  const fresh = new Set<Id>();
  const conversations = () => MessengerStateSyntax.allOf(state.now());
  const change: Outbox<TaskId, MessengerCommunicationState>['change'] = (taskId, by) =>
    state.update((all) => MessengerStateSyntax.changeWritten(all, taskId, by));

  /** The user may have left it, and the app may have ended since. */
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
    /** Makes a text one that is to be sent. */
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
