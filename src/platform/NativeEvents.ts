import { DeviceEventEmitter, NativeEventEmitter } from 'react-native';
import { Effect } from '../effect';
import type { NativeEvent, NativeEventPayloads } from './NativeEventPayloads';
import { nativeModule } from './nativeModule';

// iOS sends only the events for which its module counts a listener. Android has no such module.
const counter = nativeModule<ConstructorParameters<typeof NativeEventEmitter>[0]>('RNEventEmitter');
const emitter = counter ? new NativeEventEmitter(counter) : DeviceEventEmitter;

/** The inner effect removes the listener. */
export const listen = <Event extends NativeEvent>(
  event: Event,
  handler: (payload: NativeEventPayloads[Event]) => void,
): Effect.Effect<Effect.Effect<void>> =>
  Effect.sync(() => {
    const subscription = emitter.addListener(event, handler);
    return Effect.sync(() => subscription.remove());
  });

/** Reports an event in place of a native module that is not there. */
export const raise = <Event extends NativeEvent>(event: Event, payload: NativeEventPayloads[Event]): void => {
  DeviceEventEmitter.emit(event, payload);
};
