import { type ComponentProps, useState } from 'react';
import { type GestureResponderEvent, TouchableOpacity as HostTouchable, StyleSheet } from 'react-native';
import { Effect } from '../../effect';
import { withActions } from './withActions';

const Host = withActions(HostTouchable, 'onPress', 'onLongPress');

type Props = ComponentProps<typeof Host> & {
  /** While the action of a press runs, further ones do nothing: for all that sends a request. */
  readonly oneAtATime?: boolean;
};

export const TouchableOpacity = ({ oneAtATime = false, onPress, style, ...props }: Props) => {
  const [busy, setBusy] = useState(false);
  const pressOnce = (event: GestureResponderEvent) => {
    if (!onPress || busy) return Effect.void;
    setBusy(true);
    return Effect.ensuring(
      Effect.suspend(() => onPress(event)),
      Effect.sync(() => setBusy(false)),
    );
  };
  return (
    <Host
      role="button"
      aria-busy={busy}
      {...props}
      onPress={oneAtATime ? pressOnce : onPress}
      style={[styles.touchable, style, busy && styles.busy]}
    />
  );
};

const styles = StyleSheet.create({
  touchable: { outlineOffset: -2 }, // lists and bars would cut off the mark of the focus
  busy: { opacity: 0.5 },
});
