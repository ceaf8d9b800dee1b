import Picker from '@react-native-community/datetimepicker';
import { withActions } from './withActions';
import { withPicked } from './withPicked';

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
    {...(minimumDate !== undefined && { minimumDate: new Date(minimumDate) })}
    onValueChange={(_, picked) => onDateChange(withPicked(mode, date, picked))}
  />
);

/** Picks a date or a time in place. What it does not show stays as in `date`. */
export const DatePickerIOS = withActions(Host, 'onDateChange');
