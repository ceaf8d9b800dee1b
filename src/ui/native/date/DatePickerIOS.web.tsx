import { useLayoutEffect, useRef } from 'react';
import { Colors } from '../../style/Colors';
import { Dimensions } from '../../style/Dimensions';
import { FontSize } from '../../style/FontSize';
import { systemFont } from '../../style/systemFont';
import { withActions } from '../withActions';
import { fromFieldValue, getFieldLabel, latestDate, type PickerMode, toFieldValue } from './dateInput';

interface Props {
  readonly mode: PickerMode;
  readonly date: number;
  readonly minimumDate?: number;
  readonly onDateChange: (date: number) => void;
}

const Host = ({ mode, date, minimumDate, onDateChange }: Props) => {
  const input = useRef<HTMLInputElement>(null);
  const fieldValue = toFieldValue(mode, date);
  // The value is set without React's `value` property, which would reset a half-typed date.
  useLayoutEffect(() => {
    input.current!.value = fieldValue;
  }, [fieldValue]);
  const reportDate = (field: HTMLInputElement) => onDateChange(fromFieldValue(mode, date, field));
  /**
   * Called when the user leaves the field or presses Enter. Resets an incomplete date. Reports a date before the
   * minimum, so that the parent can show an error.
   */
  const finishTyping = (field: HTMLInputElement) => {
    if (field.validity.rangeUnderflow) reportDate(field);
    // Firefox drops a half-typed number whenever the value is set, even to the same value.
    else if (field.value !== fieldValue) field.value = fieldValue;
  };
  return (
    <input
      ref={input}
      type={mode}
      required
      aria-label={getFieldLabel(mode)}
      min={minimumDate === undefined ? undefined : toFieldValue(mode, minimumDate)}
      max={latestDate}
      onChange={({ currentTarget }) => {
        // While a year is being typed, the date is far below the minimum and must not be reported.
        if (currentTarget.validity.valid) reportDate(currentTarget);
      }}
      onBlur={({ currentTarget }) => finishTyping(currentTarget)}
      onKeyDown={({ key, currentTarget }) => {
        if (key === 'Enter') finishTyping(currentTarget);
      }}
      style={style}
    />
  );
};

/** An inline date or time picker. Picking a date keeps the time, and picking a time keeps the date. */
export const DatePickerIOS = withActions(Host, 'onDateChange');

const style = {
  minHeight: Dimensions.minTouchSize,
  margin: Dimensions.space8,
  padding: `0 ${Dimensions.space8}px`,
  border: `1px solid ${Colors.grayLight}`,
  borderRadius: Dimensions.space4,
  font: `${FontSize.size16}px ${systemFont}`,
};
