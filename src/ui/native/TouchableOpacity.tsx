import { type ComponentProps, type ReactNode, useRef, useState } from 'react';
import { type GestureResponderEvent, Pressable, type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { Effect } from '../../effect';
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

/** All that can be pressed: tinted while it is pressed or busy, and faded while it is disabled. */
export const TouchableOpacity = ({ oneAtATime = false, onPress, style, children, ...props }: Props) => {
  const [pressed, setPressed] = useState(false);
  const [busy, setBusy] = useState(false);
  const running = useRef(false);
  const pressOnce = (event: GestureResponderEvent) => {
    if (!onPress || running.current) return Effect.void;
    running.current = true;
    const timer = setTimeout(() => setBusy(true), patience);
    return Effect.ensuring(
      Effect.suspend(() => onPress(event)),
      Effect.sync(() => {
        clearTimeout(timer);
        running.current = false;
        setBusy(false);
      }),
    );
  };
  return (
    <Host
      role="button"
      aria-busy={busy}
      {...props}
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
