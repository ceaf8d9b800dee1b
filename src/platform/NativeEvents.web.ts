import { Effect } from '../effect';
import type { NativeEvent, NativeEventPayloads } from './NativeEventPayloads';

const events = new EventTarget();

/** The inner effect removes the listener. */
export const listen = <Event extends NativeEvent>(
  event: Event,
  handler: (payload: NativeEventPayloads[Event]) => void,
): Effect.Effect<Effect.Effect<void>> =>
  Effect.sync(() => {
    const listener = (raised: unknown) => handler((raised as CustomEvent<NativeEventPayloads[Event]>).detail);
    events.addEventListener(event, listener);
    return Effect.sync(() => events.removeEventListener(event, listener));
  });

/** Reports an event in place of the native module that a browser does not have. */
export const raise = <Event extends NativeEvent>(event: Event, payload: NativeEventPayloads[Event]): void => {
  events.dispatchEvent(new CustomEvent(event, { detail: payload }));
};
