import type { Source } from '../../core/SourceRef';
import { Effect } from '../../effect';
import type { TaskId } from '../../messages/shared/Ids';
import type { TaskResultType } from '../../messages/task/TaskResultType';
import { makeOpenItems } from '../OpenItems';
import { type MessengerConversationOps, type MessengerServices, makeConversation } from './MessengerConversationOps';
import { type MessengerOutbox, makeMessengerOutbox } from './MessengerOutbox';
import { type MessengerState, type MessengerTask, noConversations, type UnsentToCustomer } from './MessengerState';
import * as MessengerStateSyntax from './MessengerStateSyntax';

/** Manages the open messenger conversations with customers. Each is opened from one of the tasks that it spans. */
export interface MessengerGatewayService {
  readonly source: Source<MessengerState>;
  readonly outbox: MessengerOutbox['outbox'];
  /** The drafts and unsent messages of all conversations. */
  readonly getUnsentTexts: () => ReadonlyMap<TaskId, UnsentToCustomer>;
  /** Returns the conversation of a task if it is open. */
  readonly conversation: (taskId: TaskId) => Effect.Effect<MessengerConversationOps | undefined>;
  /** Opens the conversation of a task, or returns it if it is already open. */
  readonly openConversation: (task: MessengerTask) => Effect.Effect<MessengerConversationOps>;
  readonly closeConversation: (taskId: TaskId) => Effect.Effect<void>;
  /** Call this when a task is closed. If its chat was completed, the open conversation no longer accepts messages. */
  readonly taskClosed: (taskId: TaskId, result: TaskResultType) => Effect.Effect<void>;
  /** Closes all conversations. Call this when the user logs out or a different user signs in. */
  readonly reset: Effect.Effect<void>;
}

export const makeMessengerGatewayService = (services: MessengerServices): MessengerGatewayService => {
  const conversations = makeOpenItems<TaskId, MessengerState, MessengerConversationOps>(
    noConversations,
    MessengerStateSyntax.closeConversation,
  );
  const { state } = conversations;
  const { outbox, makeMessageFactory } = makeMessengerOutbox(
    services,
    state,
    (taskId) => conversations.get(taskId)?.task,
  );

  return {
    source: state.source,
    outbox,
    getUnsentTexts: () => MessengerStateSyntax.collectUnsentTexts(state.now()),
    conversation: (taskId) => Effect.sync(() => conversations.get(taskId)),
    openConversation: (task) =>
      conversations.open(task.taskId, {
        addToState: (all) => MessengerStateSyntax.openConversation(all, task.taskId, task.chatCompleted !== undefined),
        makeOperations: (scope) => makeConversation({ ...services, makeMessageFactory }, state, scope, task),
        keepUpToDate: ({ loadReads }) => loadReads,
      }),
    closeConversation: conversations.close,
    taskClosed: (taskId, { __tpe }) =>
      __tpe === 'ChatCompleted'
        ? state.update((all) => MessengerStateSyntax.updateIfOpen(all, taskId, MessengerStateSyntax.closeInput))
        : Effect.void,
    reset: conversations.reset,
  };
};
