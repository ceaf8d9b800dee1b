import type { Source } from '../../core/SourceRef';
import { makeTurns } from '../../core/turns';
import { Effect } from '../../effect';
import type { TaskId, UserId } from '../../messages/shared/Ids';
import type { TaskResultType } from '../../messages/task/TaskResultType';
import { makeOpened } from '../Opened';
import { type MessengerConversationOps, type MessengerServices, makeConversation } from './MessengerConversationOps';
import { type MessengerState, type MessengerTask, noConversations, type WrittenToCustomer } from './MessengerState';
import * as MessengerStateSyntax from './MessengerStateSyntax';

/** The conversations with customers on messengers that the app has open, one for each task. */
export interface MessengerGatewayService {
  readonly source: Source<MessengerState>;
  /** What the user has written and not sent. */
  readonly written: () => ReadonlyMap<TaskId, WrittenToCustomer>;
  /** Gives back what was written before the app ended. */
  readonly giveBack: (written: ReadonlyMap<TaskId, WrittenToCustomer>, userId: UserId) => Effect.Effect<void>;
  readonly conversation: (taskId: TaskId) => Effect.Effect<MessengerConversationOps | undefined>;
  /** The one that is open already, if there is one. */
  readonly openConversation: (task: MessengerTask) => Effect.Effect<MessengerConversationOps>;
  readonly closeConversation: (taskId: TaskId) => Effect.Effect<void>;
  readonly taskClosed: (taskId: TaskId, result: TaskResultType) => Effect.Effect<void>;
  /** For the moment at which somebody else signs in. */
  readonly reset: Effect.Effect<void>;
}

export const makeMessengerGatewayService = (services: MessengerServices): MessengerGatewayService => {
  const conversations = makeOpened<TaskId, MessengerState, MessengerConversationOps>(
    noConversations,
    MessengerStateSyntax.close,
  );
  const { state } = conversations;
  const inTurn = makeTurns<TaskId>(); // also for those that are opened again

  return {
    source: state.source,
    written: () => MessengerStateSyntax.writtenIn(state.now()),
    giveBack: (written, userId) => state.update((held) => MessengerStateSyntax.withWritten(held, written, userId)),
    conversation: (taskId) => Effect.sync(() => conversations.get(taskId)),
    openConversation: (task) =>
      conversations.open(task.taskId, {
        enter: (held) => MessengerStateSyntax.open(held, task.taskId, task.chatCompleted !== undefined),
        make: (scope) => makeConversation(services, state, scope, task, inTurn),
        begin: ({ loadReads }) => loadReads,
      }),
    closeConversation: conversations.close,
    taskClosed: (taskId, { __tpe }) =>
      __tpe === 'ChatCompleted'
        ? state.update((held) => MessengerStateSyntax.changeOpen(held, taskId, MessengerStateSyntax.closeInput))
        : Effect.void,
    reset: conversations.reset,
  };
};
