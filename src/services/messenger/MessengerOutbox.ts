import { type Id, timestampMillis } from '../../core/Id';
import type { RequestFailure } from '../../core/RequestFailure';
import type { SourceRef } from '../../core/SourceRef';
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

/**
 * What is written to customers. Unlike others, their service takes a text as often as it is sent. So one that may have been
 * sent before is looked for first, among all that was said since it was written.
 */
export const makeMessengerOutbox = (
  { routing, loggedUser, nextId }: MessengerServices,
  state: SourceRef<MessengerState>,
  openChat: (taskId: TaskId) => MessengerTask | undefined,
) => {
  /** What was never sent yet. */
  const fresh = new Set<Id>();
  const held = () => MessengerStateSyntax.allOf(state.now());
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
  const post = (taskId: TaskId, { id, content }: PendingMessage) =>
    Effect.gen(function* () {
      const { chatTask, messengerChat } = yield* chatOf(taskId);
      const sentAs = yield* routing.messenger.sendMessage(chatTask.gwId, {
        context: { __tpe: 'MessengerConversation', chatRoom: messengerChat.chatRoom, messageType: 'Response' },
        messageText: WrittenSyntax.textOf({ content }),
        attachments: new Set(),
        localId: id as CommunicationMessageId,
      });
      yield* change(taskId, (written) => MessengerStateSyntax.sent(written, id, sentAs));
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
    held,
    change,
    look,
    refused: WrittenSyntax.stays,
    send: (taskId, copy) =>
      Effect.suspend(() => {
        if (fresh.delete(copy.id)) return post(taskId, copy);
        const isWaiting = () => WrittenSyntax.next(held().get(taskId))?.id === copy.id;
        const unlessFound = Effect.suspend(() => (isWaiting() ? post(taskId, copy) : Effect.void));
        return Effect.andThen(look(taskId, copy), unlessFound);
      }),
  };
  return {
    outbox,
    /** Makes a text one that is to be sent. */
    newCopy: Effect.map(Effect.all([nextId, loggedUser.get]), ([id, { clockDifference }]) => {
      fresh.add(id);
      return (content: string): PendingMessage => ({
        id,
        content: WrittenSyntax.messageOf(content),
        ...(clockDifference === undefined && { vague: true }),
      });
    }),
  };
};
export type MessengerOutbox = ReturnType<typeof makeMessengerOutbox>;
