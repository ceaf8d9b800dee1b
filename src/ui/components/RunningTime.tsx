import { type StyleProp, Text, type TextStyle } from 'react-native';
import { formatDuration } from '../labels/formatDuration';
import { useRedrawAt } from '../native/useRedraw';

interface Props {
  /** When it began. */
  readonly since: number;
  readonly style?: StyleProp<TextStyle>;
}

/** How long something has been going on: "09:05", or "01:02:03". It counts by itself. */
export const RunningTime = ({ since, style }: Props) => {
  // By the clock, since phones pause timers.
  const now = Date.now();
  const elapsed = Math.abs(now - since);
  useRedrawAt(now + 1000 - (elapsed % 1000));
  return (
    <Text role="timer" style={style}>
      {formatDuration(elapsed, true).replace(/^00:/, '')}
    </Text>
  );
};
