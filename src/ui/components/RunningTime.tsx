import { useEffect, useReducer } from 'react';
import { type StyleProp, Text, type TextStyle } from 'react-native';
import { formatDuration } from '../labels/formatDuration';

interface Props {
  /** When it began. */
  readonly since: number;
  readonly style?: StyleProp<TextStyle>;
}

/** How long something has been going on: "09:05", or "01:02:03". It counts by itself. */
export const RunningTime = ({ since, style }: Props) => {
  const [, tick] = useReducer((ticks: number) => ticks + 1, 0);
  // By the clock, since phones pause timers.
  const elapsed = Math.abs(Date.now() - since);
  useEffect(() => {
    const timer = setTimeout(tick, 1000 - (elapsed % 1000));
    return () => clearTimeout(timer);
  });
  return (
    <Text role="timer" style={style}>
      {formatDuration(elapsed, true).replace(/^00:/, '')}
    </Text>
  );
};
