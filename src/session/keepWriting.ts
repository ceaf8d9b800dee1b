import { change } from '../core/change';
import { Effect, Scope } from '../effect';
import type { UserId } from '../messages/shared/Ids';
import type { MobileRuntime } from '../services/MobileRuntime';
import * as ChatStateSyntax from './ChatStateSyntax';
import * as CommentsStateSyntax from './CommentsStateSyntax';
import type { MainScreenState } from './MainScreenState';
import type { SessionContext } from './SessionContext';

interface Writing {
  readonly userId: UserId;
  readonly chats: MainScreenState['messaging']['chats'];
  readonly comments: MainScreenState['tasks']['comments'];
}
const waiting = new WeakMap<MobileRuntime, Writing>();

const leftOf = <K, V>(all: ReadonlyMap<K, V>, left: (one: V) => V | undefined): ReadonlyMap<K, V> =>
  new Map(
    [...all].flatMap(([key, one]) => {
      const held = left(one);
      return held ? [[key, held] as const] : [];
    }),
  );

/** What a user has written to colleagues and not sent waits for them while they are offline. */
export const keepWriting = ({ runtime, userId, state }: SessionContext, scope: Scope.Scope) =>
  Scope.addFinalizer(
    scope,
    Effect.sync(() => {
      const { messaging, tasks } = state.now();
      waiting.set(runtime, {
        userId,
        chats: leftOf(messaging.chats, ChatStateSyntax.left),
        // Comments that are on their way arrive without us.
        comments: leftOf(tasks.comments, (held) => CommentsStateSyntax.left(change(held, { sending: [] }))),
      });
    }),
  );

/** Gives back what was kept, if it is by this user. */
export const withWriting = (state: MainScreenState, runtime: MobileRuntime, userId: UserId): MainScreenState => {
  const writing = waiting.get(runtime);
  waiting.delete(runtime);
  if (writing?.userId !== userId) return state;
  const { chats, comments } = writing;
  return change(state, {
    messaging: change(state.messaging, { chats }),
    tasks: change(state.tasks, { comments }),
  });
};
