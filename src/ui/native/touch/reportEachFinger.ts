import { dispatchNativeEvent, RawEventEmitter, type TouchEvent } from 'react-native/react-private-interface';
import { isAndroid } from '../../../platform/Platform';

/**
 * React Native counts the fingers on the screen by their events. If several fingers touch or leave a view at the same
 * moment, iPhones send only one event for them. React Native would then count a finger that is gone, and after any
 * typing ignore the first press on a button. This adds the missing events.
 */
const reportOtherFingers = ({ eventName, nativeEvent: { target, changedTouches } }: TouchEvent) => {
  const type = eventName === 'topTouchStart' ? eventName : 'topTouchEnd';
  const [, ...others] = changedTouches.filter((finger) => finger.target === target);
  for (const _ of others) dispatchNativeEvent(null, type, { changedTouches: [], touches: changedTouches });
};

if (!isAndroid)
  for (const type of ['topTouchStart', 'topTouchEnd', 'topTouchCancel'])
    RawEventEmitter.addListener(type, reportOtherFingers);
