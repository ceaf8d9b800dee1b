import { useEffect, useState } from 'react';
import { Animated, Easing, StyleSheet, View } from 'react-native';
import { isBrowser } from '../../platform/Platform';
import { Pure } from '../framework/kinds';
import { Colors } from '../style/Colors';
import { Dimensions } from '../style/Dimensions';

export interface QvLoader {
  /** The diameter of a dot. */
  readonly size: number;
  readonly colour: string;
}

const fade = (opacity: Animated.Value, toValue: number) =>
  Animated.timing(opacity, { toValue, duration: 600, easing: Easing.linear, useNativeDriver: !isBrowser });

const Dot = ({ size, colour, delay }: QvLoader & { readonly delay: number }) => {
  const [opacity] = useState(() => new Animated.Value(1));
  useEffect(() => {
    const blinking = Animated.loop(Animated.sequence([fade(opacity, 0), fade(opacity, 1)]));
    const start = setTimeout(blinking.start, delay);
    return () => {
      clearTimeout(start);
      blinking.stop();
    };
  }, [opacity, delay]);
  const round = { width: size, height: size, borderRadius: Math.floor(size / 2), backgroundColor: colour };
  return <Animated.View style={[styles.dot, round, { opacity }]} />;
};

/** Three blinking dots, shown while the app waits for the server. */
export const QvLoader = Object.assign(
  Pure<QvLoader>()({
    displayName: 'QvLoader',
    render: ({ props }) => (
      <View role="progressbar" style={styles.row}>
        {[0, 240, 480].map((delay) => (
          <Dot key={delay} {...props} delay={delay} />
        ))}
      </View>
    ),
  }),
  {
    small: { size: 8, colour: Colors.gray },
    blue: { size: 16, colour: Colors.blue },
    white: { size: 16, colour: Colors.white },
    largeWhite: { size: 32, colour: Colors.white },
  },
);

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center' },
  dot: { margin: Dimensions.space4 },
});
