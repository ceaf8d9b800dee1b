import { DateTimePickerAndroid } from '@react-native-community/datetimepicker';
import { Effect } from '../../../effect';
import { applyPickedDate } from './applyPickedDate';

/** Opens Android's date or time dialog. Returns `at` with the picked date or time, or undefined when dismissed. */
export const pickDateTime = (
  mode: 'date' | 'time',
  at: number,
  minimumDate?: number,
): Effect.Effect<number | undefined> =>
  Effect.callback((resume) => {
    DateTimePickerAndroid.open({
      mode,
      value: new Date(at),
      is24Hour: true,
      ...(minimumDate !== undefined && { minimumDate: new Date(minimumDate) }),
      onValueChange: (_, picked) => resume(Effect.succeed(applyPickedDate(mode, at, picked))),
      onDismiss: () => resume(Effect.succeed(undefined)),
      onError: (reason) => resume(Effect.die(reason)),
    });
    return Effect.promise(() => DateTimePickerAndroid.dismiss(mode));
  });
