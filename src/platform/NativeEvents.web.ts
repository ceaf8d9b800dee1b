import { Effect } from '../effect';
import type { NativeEvent, NativeEventPayloads } from './NativeEventPayloads';

const events = new EventTarget();

/** Handles an event. Returns an effect that removes the handler. */
export const listen = <Event extends NativeEvent>(
  event: Event,
  handler: (payload: NativeEventPayloads[Event]) => void,
): Effect.Effect<Effect.Effect<void>> =>
  Effect.sync(() => {
    const listener = (raised: unknown) => handler((raised as CustomEvent<NativeEventPayloads[Event]>).detail);
    events.addEventListener(event, listener);
    return Effect.sync(() => events.removeEventListener(event, listener));
  });

/** Raises an event that a native module would raise on a phone. */
export const raise = <Event extends NativeEvent>(event: Event, payload: NativeEventPayloads[Event]): void => {
  events.dispatchEvent(new CustomEvent(event, { detail: payload }));
};
