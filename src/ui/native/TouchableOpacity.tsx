import { type ComponentProps, type ReactNode, useRef, useState } from 'react';
import { type GestureResponderEvent, Pressable, type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { Effect } from '../../effect';
import type { Action } from '../framework/component';
import { withActions } from './withActions';

const Host = withActions(Pressable, 'onPress', 'onLongPress');

type Props = Omit<ComponentProps<typeof Host>, 'style' | 'children'> & {
  readonly style?: StyleProp<ViewStyle>;
  /** Ignores presses while the action of the last press is running. Needed for everything that sends a request. */
  readonly ignoreWhileBusy?: boolean;
  /** The content, or a function that renders it. While `busy` is true, the function can show a small loader. */
  readonly children?: ReactNode | ((busy: boolean) => ReactNode);
};

/** How long an action must run before a loader is shown, in milliseconds. Otherwise, the loader would only flash. */
const loaderDelayMs = 300;

/** Returns whether a tracked action has run for long enough to show a loader, and a function to track an action. */
export const useBusy = () => {
  const [busy, setBusy] = useState(false);
  const trackAction = (action: Action) =>
    Effect.suspend(() => {
      const timer = setTimeout(() => setBusy(true), loaderDelayMs);
      const end = Effect.sync(() => {
        clearTimeout(timer);
        setBusy(false);
      });
      return Effect.ensuring(action, end);
    });
  return [busy, trackAction] as const;
};

/** The base of buttons, menu items and rows. Tinted while it is pressed or busy, faded while it is disabled. */
export const TouchableOpacity = ({ ignoreWhileBusy = false, onPress, style, children, ...props }: Props) => {
  const [pressed, setPressed] = useState(false);
  const [isWorking, trackAction] = useBusy();
  const busy = props['aria-busy'] ?? isWorking;
  const running = useRef(false);
  const pressOnce = (event: GestureResponderEvent) => {
    if (!onPress || running.current) return Effect.void;
    running.current = true;
    const end = Effect.sync(() => {
      running.current = false;
    });
    return trackAction(
      Effect.ensuring(
        Effect.suspend(() => onPress(event)),
        end,
      ),
    );
  };
  return (
    <Host
      role="button"
      {...props}
      aria-busy={busy}
      // Without a delay, a row would flash when the user begins to scroll on it. Browsers have a delay of their own.
      unstable_pressDelay={100}
      onPressIn={() => setPressed(true)}
      onPressOut={() => setPressed(false)}
      onPress={ignoreWhileBusy ? pressOnce : onPress}
      style={[styles.touchable, style, (pressed || busy) && styles.pressed, props.disabled && styles.disabled]}
    >
      {typeof children === 'function' ? children(busy) : children}
    </Host>
  );
};

const styles = StyleSheet.create({
  touchable: { outlineOffset: -2 }, // keeps the focus outline inside the view, because lists and bars clip overflow
  pressed: { boxShadow: 'inset 0 0 0 999px rgba(128, 128, 128, 0.3)' }, // covers the background, but not the content
  disabled: { opacity: 0.5 },
});
