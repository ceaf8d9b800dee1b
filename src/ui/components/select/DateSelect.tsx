import { Keyboard, StyleSheet, Text, View } from 'react-native';
import { endOfDay, isEndOfDay, startOfDay } from '../../../core/DateTimeUtil';
import { Effect } from '../../../effect';
import { isAndroid } from '../../../platform/Platform';
import type { Action } from '../../framework/component';
import { StateAndSignal } from '../../framework/kinds';
import { Labels } from '../../labels/Labels';
import { DatePickerIOS } from '../../native/date/DatePickerIOS';
import { pickDateTime } from '../../native/date/pickDateTime';
import { TouchableOpacity } from '../../native/TouchableOpacity';
import { Colors } from '../../style/Colors';
import { Dimensions } from '../../style/Dimensions';
import { FontSize } from '../../style/FontSize';
import { Icons } from '../../style/Icons';
import { FieldError } from '../form/FieldError';
import { Icon } from '../Icon';

export interface DateSelect {
  /** In Unix milliseconds. The last millisecond of a day means that no time is set. */
  readonly date: number;
  /** False if `date` is in the past. */
  readonly valid: boolean;
}
type Mode = 'date' | 'time';

/** Form fields for a date, which cannot be before today, and an optional time. Sends the date in Unix milliseconds. */
export const DateSelect = StateAndSignal<DateSelect, number>()({
  displayName: 'DateSelect',
  /** `open` is the picker that is currently shown in the form. Unused on Android, where pickers are dialogs. */
  initialState: (): { readonly open?: Mode } => ({}),
  render: ({ props: { date, valid }, state: { open }, send, modifyState }) => {
    const { dateSelect, task, dateTimeFormat } = Labels;
    const hasTime = open === 'time' || !isEndOfDay(date);
    const minimumDate = startOfDay(Date.now());

    /** Handlers for picked values. A picked 23:59 becomes 23:59:00, because 23:59:59.999 means that no time is set. */
    const pickHandlers = { date: send, time: (at: number) => send(isEndOfDay(at) ? at - 59_999 : at) };
    const setShownPicker = (picker?: Mode) => modifyState(() => (picker ? { open: picker } : {}));
    /** Opens a dialog on Android, and otherwise opens or closes a picker in the form. */
    const togglePicker = (mode: Mode): Action =>
      isAndroid
        ? Effect.flatMap(pickDateTime(mode, date, mode === 'date' ? minimumDate : undefined), (picked) =>
            picked === undefined ? Effect.void : pickHandlers[mode](picked),
          )
        : Effect.andThen(
            Effect.sync(() => Keyboard.dismiss()), // it would cover the picker
            setShownPicker(open === mode ? undefined : mode),
          );
    const getButtonProps = (mode: Mode) => ({
      ...(!isAndroid && { 'aria-expanded': open === mode }),
      ignoreWhileBusy: isAndroid,
      onPress: () => togglePicker(mode),
      style: styles.button,
    });

    return (
      <View>
        <View style={[styles.row, !valid && styles.invalid]}>
          <TouchableOpacity {...getButtonProps('date')}>
            <Text style={styles.text}>
              {dateSelect.date}: {dateTimeFormat.formatDate(date)}
            </Text>
          </TouchableOpacity>
        </View>
        {open === 'date' && (
          <DatePickerIOS mode="date" date={date} minimumDate={minimumDate} onDateChange={pickHandlers.date} />
        )}
        <View tabIndex={-1} style={[styles.row, !valid && styles.invalid]}>
          <TouchableOpacity {...getButtonProps('time')}>
            <Text style={styles.text}>
              {hasTime ? `${task.time}: ${dateTimeFormat.formatTime(date).replace(/^0/, '')}` : dateSelect.addTime}
            </Text>
            {!hasTime && <Icon glyph={Icons.addInline} style={styles.icon} />}
          </TouchableOpacity>
          {hasTime && (
            <TouchableOpacity
              aria-label={task.removeTime}
              onPress={() => Effect.andThen(setShownPicker(), send(endOfDay(date)))}
              style={styles.remove}
            >
              {isAndroid && <Text style={styles.text}>{task.removeTime}</Text>}
              <Icon glyph={Icons.close} style={styles.icon} />
            </TouchableOpacity>
          )}
        </View>
        {open === 'time' && <DatePickerIOS mode="time" date={date} onDateChange={pickHandlers.time} />}
        <FieldError>{!valid && dateSelect.passed}</FieldError>
      </View>
    );
  },
});

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    borderBottomWidth: Dimensions.space1,
    borderBottomColor: isAndroid ? Colors.gray : Colors.grayUltraLight,
  },
  invalid: { borderBottomColor: Colors.red },
  button: {
    flex: 1,
    minHeight: Dimensions.space48,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
  },
  text: { color: Colors.grayBlack, fontSize: FontSize.size14 },
  icon: { color: Colors.grayDark, fontSize: FontSize.size20 },
  remove: {
    minWidth: Dimensions.minTouchSize,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'flex-end',
    gap: Dimensions.space8,
  },
});
