import type { SourceRef } from '../../core/SourceRef';
import { Effect } from '../../effect';
import type { TaskId } from '../../messages/shared/Ids';
import type { MessengerCommunicationState, MessengerState } from './MessengerState';
import * as MessengerStateSyntax from './MessengerStateSyntax';

type State = MessengerCommunicationState;

/** The state of one conversation. Once that is closed there is nothing to read or to change. */
export interface ConversationCell {
  readonly change: (by: (state: State) => State) => Effect.Effect<void>;
  readonly whileOpen: (work: (state: State) => Effect.Effect<unknown>) => Effect.Effect<void>;
}

export const conversationCell = (cell: SourceRef<MessengerState>, taskId: TaskId): ConversationCell => ({
  change: (by) => cell.update((state) => MessengerStateSyntax.change(state, taskId, by)),
  whileOpen: (work) =>
    Effect.flatMap(cell.get, ({ communications }) => {
      const state = communications.get(taskId);
      return state ? Effect.asVoid(work(state)) : Effect.void;
    }),
});
