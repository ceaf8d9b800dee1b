import { useLayoutEffect, useRef } from 'react';
import { Colors } from '../style/Colors';
import { Dimensions } from '../style/Dimensions';
import { FontSize } from '../style/FontSize';
import { systemFont } from '../style/systemFont';
import { fieldName, latestDate, type Mode, read, write } from './dateInput';
import { withActions } from './withActions';

interface Props {
  readonly mode: Mode;
  readonly date: number;
  readonly minimumDate?: number;
  readonly onDateChange: (date: number) => void;
}

const Host = ({ mode, date, minimumDate, onDateChange }: Props) => {
  const input = useRef<HTMLInputElement>(null);
  const shown = write(mode, date);
  // Not React's `value`: it would take back a date that is half typed.
  useLayoutEffect(() => {
    input.current!.value = shown;
  }, [shown]);
  return (
    <input
      ref={input}
      type={mode}
      aria-label={fieldName(mode)}
      min={minimumDate === undefined ? undefined : write(mode, minimumDate)}
      max={latestDate}
      onChange={({ currentTarget }) => {
        const picked = read(mode, date, currentTarget);
        if (picked !== undefined) onDateChange(picked);
      }}
      // A day that has passed is taken once it is typed to its end: the form says what is wrong with it.
      onBlur={({ currentTarget }) => {
        const typed = read(mode, date, currentTarget, true);
        if (typed === undefined) currentTarget.value = shown;
        else if (write(mode, typed) !== shown) onDateChange(typed);
      }}
      style={style}
    />
  );
};

/** Picks a date or a time in place. What it does not show stays as in `date`. */
export const DatePickerIOS = withActions(Host, 'onDateChange');

const style = {
  minHeight: Dimensions.target,
  margin: Dimensions.space8,
  padding: `0 ${Dimensions.space8}px`,
  border: `1px solid ${Colors.grayLight}`,
  borderRadius: Dimensions.space4,
  font: `${FontSize.size16}px ${systemFont}`,
};
