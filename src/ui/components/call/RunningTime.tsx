import { type StyleProp, Text, type TextStyle } from 'react-native';
import { formatDuration } from '../../labels/formatDuration';
import { useRerenderAt } from '../../native/useRerender';

interface Props {
  /** The start time, in Unix milliseconds. */
  readonly since: number;
  readonly style?: StyleProp<TextStyle>;
}

/** A running clock that shows the time elapsed since `since`: "09:05", or "01:02:03" after an hour. */
export const RunningTime = ({ since, style }: Props) => {
  // Computed from the current time instead of counted, because phones pause timers.
  const now = Date.now();
  const elapsed = Math.abs(now - since);
  useRerenderAt(now + 1000 - (elapsed % 1000));
  return (
    <Text role="timer" style={style}>
      {formatDuration(elapsed, true).replace(/^00:/, '')}
    </Text>
  );
};
