import { change } from '../core/change';
import { Effect, Scope } from '../effect';
import type { UserId } from '../messages/shared/Ids';
import type { MobileRuntime } from '../services/MobileRuntime';
import * as ChatStateSyntax from './ChatStateSyntax';
import * as CommentsStateSyntax from './CommentsStateSyntax';
import type { MainScreenState } from './MainScreenState';
import type { SessionContext } from './SessionContext';

const waiting = new WeakMap<MobileRuntime, SessionContext>();

const leftOf = <K, V>(all: ReadonlyMap<K, V>, left: (one: V) => V | undefined): ReadonlyMap<K, V> =>
  new Map(
    [...all].flatMap(([key, one]) => {
      const held = left(one);
      return held ? [[key, held] as const] : [];
    }),
  );

/** What a user has written to colleagues and not sent waits for them while they are offline. */
export const keepWriting = (context: SessionContext, scope: Scope.Scope) =>
  Scope.addFinalizer(
    scope,
    Effect.sync(() => waiting.set(context.runtime, context)),
  );

/** Gives back what was kept, if it is by this user. */
export const withWriting = (state: MainScreenState, runtime: MobileRuntime, userId: UserId): MainScreenState => {
  const before = waiting.get(runtime);
  waiting.delete(runtime);
  if (before?.userId !== userId) return state;
  const { messaging, tasks } = before.state.now(); // where a comment that could not be sent has come back meanwhile
  const chats = leftOf(messaging.chats, ChatStateSyntax.left);
  // What is still on its way arrives without us.
  const comments = leftOf(tasks.comments, (held) => CommentsStateSyntax.left(change(held, { sending: [] })));
  return change(state, {
    messaging: change(state.messaging, { chats }),
    tasks: change(state.tasks, { comments }),
  });
};
