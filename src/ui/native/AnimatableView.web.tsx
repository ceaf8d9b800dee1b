import { useContext } from 'react';
import { StyleSheet, View, type ViewProps } from 'react-native';
import { VisibleContext } from '../framework/useSessionState';
import { getAnimationDuration } from './motion';

interface Props extends ViewProps {
  readonly animation: 'pulse' | 'fadeOut';
  /** In milliseconds. */
  readonly delay?: number;
}

/** Repeats an animation while the view is visible. Uses CSS, because animating in JavaScript slows down the page. */
export const AnimatableView = ({ animation, delay = 0, style, ...props }: Props) => {
  const isAnimated = useContext(VisibleContext) && getAnimationDuration(1) > 0;
  return (
    <View {...props} style={[style, isAnimated && styles[animation], { animationDelay: `${delay}ms` } as object]} />
  );
};

const forever = { animationIterationCount: 'infinite' };
const styles = StyleSheet.create({
  pulse: {
    ...forever,
    animationDuration: '1s',
    animationTimingFunction: 'ease-in-out',
    animationKeyframes: { '50%': { transform: 'scale(1.05)' } },
  } as object,
  fadeOut: {
    ...forever,
    animationDuration: '600ms',
    animationTimingFunction: 'linear',
    animationDirection: 'alternate',
    animationKeyframes: { from: { opacity: 1 }, to: { opacity: 0 } },
  } as object,
});
