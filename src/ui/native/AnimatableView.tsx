import { useContext, useEffect, useState } from 'react';
import { Animated, Easing, type ViewProps } from 'react-native';
import { Shown } from '../framework/useSessionState';
import { lasting } from './motion';

interface Props extends ViewProps {
  readonly animation: 'pulse' | 'fadeOut';
  /** In milliseconds. */
  readonly delay?: number;
}

const there = { inputRange: [0, 0.5, 1] };
const animations = {
  pulse: {
    duration: 1000,
    easing: Easing.inOut(Easing.ease),
    style: (at: Animated.Value) => ({
      transform: [{ scale: at.interpolate({ ...there, outputRange: [1, 1.05, 1] }) }],
    }),
  },
  fadeOut: {
    duration: 1200,
    easing: Easing.linear,
    style: (at: Animated.Value) => ({ opacity: at.interpolate({ ...there, outputRange: [1, 0, 1] }) }),
  },
};

/** Repeats an animation while the view is visible: `pulse` grows and shrinks it, `fadeOut` fades it out and in. */
export const AnimatableView = ({ animation, delay = 0, style, ...props }: Props) => {
  const [at] = useState(() => new Animated.Value(0));
  const { duration, easing, style: moving } = animations[animation];
  const shown = useContext(Shown);
  useEffect(() => {
    if (!shown || !lasting(duration)) return;
    const timing = { toValue: 1, duration, easing, useNativeDriver: true, isInteraction: false };
    at.setValue(0); // otherwise phones start each loop where the last animation stopped
    const running = Animated.sequence([Animated.delay(delay), Animated.loop(Animated.timing(at, timing))]);
    running.start();
    return () => running.stop();
  }, [at, delay, duration, easing, shown]);
  return <Animated.View {...props} style={[style, moving(at)]} />;
};
