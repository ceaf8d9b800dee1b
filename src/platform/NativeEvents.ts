import { DeviceEventEmitter, NativeEventEmitter } from 'react-native';
import { Effect } from '../effect';
import type { NativeEvent, NativeEventPayloads } from './NativeEventPayloads';
import { nativeModule } from './nativeModule';

// On iOS, events are sent by a native module that must be told about each listener. Android has no such module.
const nativeEmitter = nativeModule<ConstructorParameters<typeof NativeEventEmitter>[0]>('RNEventEmitter');
const emitter = (
  nativeEmitter ? new NativeEventEmitter(nativeEmitter) : DeviceEventEmitter
) as typeof DeviceEventEmitter;

/** Handles a native event. Returns an effect that removes the handler. */
export const listen = <Event extends NativeEvent>(
  event: Event,
  handler: (payload: NativeEventPayloads[Event]) => void,
): Effect.Effect<Effect.Effect<void>> =>
  Effect.sync(() => {
    const subscription = emitter.addListener(event, handler);
    return Effect.sync(() => subscription.remove());
  });

/** Raises a native event from JavaScript. Used when the native module that normally raises it is missing. */
export const raise = <Event extends NativeEvent>(event: Event, payload: NativeEventPayloads[Event]): void => {
  DeviceEventEmitter.emit(event, payload);
};
