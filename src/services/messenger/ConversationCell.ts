import type { SourceRef } from '../../core/SourceRef';
import { Effect } from '../../effect';
import type { TaskId } from '../../messages/shared/Ids';
import type { MessengerCommunicationState, MessengerState } from './MessengerState';
import * as MessengerStateSyntax from './MessengerStateSyntax';

type State = MessengerCommunicationState;

/** Reads and changes the state of one conversation. Does nothing once the conversation is closed. */
export interface ConversationCell {
  readonly update: (by: (state: State) => State) => Effect.Effect<void>;
  readonly runIfOpen: <E>(work: (state: State) => Effect.Effect<unknown, E>) => Effect.Effect<void, E>;
}

export const makeConversationCell = (cell: SourceRef<MessengerState>, taskId: TaskId): ConversationCell => ({
  update: (by) => cell.update((state) => MessengerStateSyntax.updateIfOpen(state, taskId, by)),
  runIfOpen: (work) =>
    Effect.flatMap(cell.get, ({ communications }) => {
      const state = communications.get(taskId);
      return state ? Effect.asVoid(work(state)) : Effect.void;
    }),
});
