import { useContext, useEffect, useState } from 'react';
import { Animated, Easing, type ViewProps } from 'react-native';
import { VisibleContext } from '../framework/useSessionState';
import { getAnimationDuration } from './motion';

interface Props extends ViewProps {
  readonly animation: 'pulse' | 'fadeOut';
  /** In milliseconds. */
  readonly delay?: number;
}

const keyframeInput = { inputRange: [0, 0.5, 1] };
const animations = {
  pulse: {
    duration: 1000,
    easing: Easing.inOut(Easing.ease),
    style: (at: Animated.Value) => ({
      transform: [{ scale: at.interpolate({ ...keyframeInput, outputRange: [1, 1.05, 1] }) }],
    }),
  },
  fadeOut: {
    duration: 1200,
    easing: Easing.linear,
    style: (at: Animated.Value) => ({ opacity: at.interpolate({ ...keyframeInput, outputRange: [1, 0, 1] }) }),
  },
};

/** Repeats an animation while the view is visible: `pulse` grows and shrinks it, `fadeOut` fades it out and in. */
export const AnimatableView = ({ animation, delay = 0, style, ...props }: Props) => {
  const [progress] = useState(() => new Animated.Value(0));
  const { duration, easing, style: animatedStyle } = animations[animation];
  const shown = useContext(VisibleContext);
  useEffect(() => {
    if (!shown || !getAnimationDuration(duration)) return;
    const timing = { toValue: 1, duration, easing, useNativeDriver: true, isInteraction: false };
    progress.setValue(0); // otherwise phones start each loop where the last animation stopped
    const running = Animated.sequence([Animated.delay(delay), Animated.loop(Animated.timing(progress, timing))]);
    running.start();
    return () => running.stop();
  }, [progress, delay, duration, easing, shown]);
  return <Animated.View {...props} style={[style, animatedStyle(progress)]} />;
};
