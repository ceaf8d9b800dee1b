import Picker from '@react-native-community/datetimepicker';
import { withActions } from '../withActions';
import { applyPickedDate } from './applyPickedDate';

interface Props {
  readonly mode: 'date' | 'time';
  readonly date: number;
  readonly minimumDate?: number;
  readonly onDateChange: (date: number) => void;
}

const Host = ({ mode, date, minimumDate, onDateChange }: Props) => (
  <Picker
    mode={mode}
    display={mode === 'date' ? 'inline' : 'spinner'}
    value={new Date(date)}
    // With an earlier value, iOS would show the minimum as picked. A press on it would then have no effect.
    {...(minimumDate !== undefined && { minimumDate: new Date(Math.min(date, minimumDate)) })}
    onValueChange={(_, picked) => onDateChange(applyPickedDate(mode, date, picked))}
  />
);

/** An inline date or time picker. Picking a date keeps the time, and picking a time keeps the date. */
export const DatePickerIOS = withActions(Host, 'onDateChange');
