import { makeSourceRef, type Source } from '../../core/SourceRef';
import { startIn } from '../../core/work';
import { Effect, Exit, Scope } from '../../effect';
import type { TaskId } from '../../messages/shared/Ids';
import type { TaskResultType } from '../../messages/task/TaskResultType';
import { type MessengerConversationOps, type MessengerServices, makeConversation } from './MessengerConversationOps';
import { type MessengerState, type MessengerTask, noConversations } from './MessengerState';
import * as MessengerStateSyntax from './MessengerStateSyntax';

/** The conversations with customers on messengers that the app has open, one for each task. */
export interface MessengerGatewayService {
  readonly source: Source<MessengerState>;
  readonly conversation: (taskId: TaskId) => Effect.Effect<MessengerConversationOps | undefined>;
  /** The one that is open already, if there is one. */
  readonly openConversation: (task: MessengerTask) => Effect.Effect<MessengerConversationOps>;
  readonly closeConversation: (taskId: TaskId) => Effect.Effect<void>;
  readonly taskClosed: (taskId: TaskId, result: TaskResultType) => Effect.Effect<void>;
  /** For a new push connection: loads what came while there was none. */
  readonly refresh: Effect.Effect<void>;
  /** For the moment at which somebody else signs in. */
  readonly reset: Effect.Effect<void>;
}

interface Open {
  readonly ops: MessengerConversationOps;
  readonly scope: Scope.Closeable;
}

export const makeMessengerGatewayService = (services: MessengerServices): MessengerGatewayService => {
  const state = makeSourceRef(noConversations);
  const conversations = new Map<TaskId, Open>();
  const start = (work: Effect.Effect<void>, { scope }: Open) => startIn(scope, work, 'Failed to load a conversation');
  const end = ({ scope }: Open) => Scope.close(scope, Exit.void);

  return {
    source: state.source,
    conversation: (taskId) => Effect.sync(() => conversations.get(taskId)?.ops),
    openConversation: (task) =>
      Effect.suspend(() => {
        const { taskId, chatCompleted } = task;
        const held = conversations.get(taskId);
        if (held) return Effect.succeed(held.ops);
        const scope = Scope.makeUnsafe('parallel');
        const open = { scope, ops: makeConversation(services, state, scope, task) };
        conversations.set(taskId, open);
        return state
          .update((before) => MessengerStateSyntax.open(before, taskId, chatCompleted !== undefined))
          .pipe(Effect.andThen(start(open.ops.loadReads, open)), Effect.as(open.ops));
      }),
    closeConversation: (taskId) =>
      Effect.suspend(() => {
        const open = conversations.get(taskId);
        conversations.delete(taskId);
        const gone = state.update((held) => MessengerStateSyntax.close(held, taskId));
        return open ? Effect.andThen(gone, end(open)) : gone;
      }),
    taskClosed: (taskId, { __tpe }) =>
      __tpe === 'ChatCompleted'
        ? state.update((held) => MessengerStateSyntax.change(held, taskId, MessengerStateSyntax.closeInput))
        : Effect.void,
    refresh: Effect.suspend(() =>
      Effect.forEach([...conversations.values()], (open) => start(open.ops.refresh, open), { discard: true }),
    ),
    reset: Effect.suspend(() => {
      const open = [...conversations.values()];
      conversations.clear();
      return Effect.andThen(state.set(noConversations), Effect.forEach(open, end, { discard: true }));
    }),
  };
};
