import type { GestureResponderEvent } from 'react-native';

/** The two taps of a double tap are less than this time (ms) and distance (points) apart. */
const maxDelay = 400;
const maxDistance = 24;

interface Press {
  readonly currentTarget: unknown;
  readonly nativeEvent: Pick<GestureResponderEvent['nativeEvent'], 'pageX' | 'pageY' | 'timestamp'>;
}

let last: (Press & { readonly name: string | undefined }) | undefined;

/**
 * Returns whether a press is the second tap of a double tap whose first tap has put another button in the same place.
 * It could otherwise call a contact, or send an unfinished e-mail. A button of the same name still works: a double tap
 * on "Back" goes back twice. Only for phones: browsers use `ignoreStrayClicks`.
 */
export const isStrayTap = ({ currentTarget, nativeEvent }: Press, name?: string) => {
  const before = last?.nativeEvent;
  const isStray =
    before !== undefined &&
    nativeEvent.timestamp - before.timestamp < maxDelay &&
    Math.hypot(nativeEvent.pageX - before.pageX, nativeEvent.pageY - before.pageY) < maxDistance &&
    currentTarget !== last?.currentTarget &&
    (name === undefined || name !== last?.name);
  if (!isStray) last = { currentTarget, nativeEvent, name };
  return isStray;
};
