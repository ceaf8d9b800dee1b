import { type ComponentProps, type ReactNode, useRef, useState } from 'react';
import { type GestureResponderEvent, Pressable, type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { Effect } from '../../effect';
import type { Action } from '../framework/component';
import { withActions } from './withActions';

const Host = withActions(Pressable, 'onPress', 'onLongPress');

type Props = Omit<ComponentProps<typeof Host>, 'style' | 'children'> & {
  readonly style?: StyleProp<ViewStyle>;
  /** While the action of a press runs, further ones do nothing: for all that sends a request. */
  readonly oneAtATime?: boolean;
  /** What has a text shows a small loader beside it while it is busy. */
  readonly children?: ReactNode | ((busy: boolean) => ReactNode);
};

/** Quicker actions need no loader, which would only flash. */
const patience = 300;

/** Follows actions, and tells whether one takes so long that the user has to see it. */
export const useBusy = () => {
  const [busy, setBusy] = useState(false);
  const follow = (action: Action) =>
    Effect.suspend(() => {
      const timer = setTimeout(() => setBusy(true), patience);
      const end = Effect.sync(() => {
        clearTimeout(timer);
        setBusy(false);
      });
      return Effect.ensuring(action, end);
    });
  return [busy, follow] as const;
};

/** All that can be pressed: tinted while it is pressed or busy, and faded while it is disabled. */
export const TouchableOpacity = ({ oneAtATime = false, onPress, style, children, ...props }: Props) => {
  const [pressed, setPressed] = useState(false);
  const [isWorking, follow] = useBusy();
  const busy = props['aria-busy'] ?? isWorking;
  const running = useRef(false);
  const pressOnce = (event: GestureResponderEvent) => {
    if (!onPress || running.current) return Effect.void;
    running.current = true;
    const end = Effect.sync(() => {
      running.current = false;
    });
    return follow(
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
      onPressIn={() => setPressed(true)}
      onPressOut={() => setPressed(false)}
      onPress={oneAtATime ? pressOnce : onPress}
      style={[styles.touchable, style, (pressed || busy) && styles.pressed, props.disabled && styles.disabled]}
    >
      {typeof children === 'function' ? children(busy) : children}
    </Host>
  );
};

const styles = StyleSheet.create({
  touchable: { outlineOffset: -2 }, // lists and bars would cut off the mark of the focus
  pressed: { boxShadow: 'inset 0 0 0 999px rgba(128, 128, 128, 0.3)' }, // above any background, below the content
  disabled: { opacity: 0.5 },
});
