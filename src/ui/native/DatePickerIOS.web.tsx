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
  const take = (field: HTMLInputElement) => onDateChange(read(mode, date, field));
  /** A day that has passed is taken too, for its owner to say so. Of half a date nothing is left. */
  const finish = (field: HTMLInputElement) => {
    if (field.validity.rangeUnderflow) take(field);
    else if (field.value !== shown) field.value = shown; // else Firefox forgets a digit that it waits with
  };
  return (
    <input
      ref={input}
      type={mode}
      required
      aria-label={fieldName(mode)}
      min={minimumDate === undefined ? undefined : write(mode, minimumDate)}
      max={latestDate}
      onChange={({ currentTarget }) => {
        // While a year is typed, it is long past.
        if (currentTarget.validity.valid) take(currentTarget);
      }}
      onBlur={({ currentTarget }) => finish(currentTarget)}
      onKeyDown={({ key, currentTarget }) => {
        if (key === 'Enter') finish(currentTarget);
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
