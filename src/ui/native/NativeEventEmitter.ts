import { run } from '../../core/work';
import { Effect } from '../../effect';
import type { NativeEvent, NativeEventPayloads } from '../../platform/NativeEventPayloads';
import { listen } from '../../platform/NativeEvents';
import type { Action } from '../framework/component';

/** Runs an action for each such event, and goes on when one fails. The inner effect removes the listener. */
export const addListener = <Event extends NativeEvent>(
  event: Event,
  handler: (payload: NativeEventPayloads[Event]) => Action,
): Effect.Effect<Effect.Effect<void>> =>
  listen(
    event,
    (payload) =>
      void run(
        Effect.suspend(() => handler(payload)),
        `Problem in Event Emitter listener for type: ${event}`,
      ),
  );
