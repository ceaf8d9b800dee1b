import { Effect } from '../../../effect';
import { Labels } from '../../labels/Labels';
import { Colors } from '../../style/Colors';
import { Dimensions } from '../../style/Dimensions';
import { FontSize } from '../../style/FontSize';
import { systemFont } from '../../style/systemFont';
import { fromFieldValue, getFieldLabel, latestDate, type PickerMode, toFieldValue } from './dateInput';

const css = `
  dialog { border: 0; border-radius: ${Dimensions.space4}px; padding: ${Dimensions.space16}px }
  dialog::backdrop { background: ${Colors.backdrop} }
  dialog input, dialog button { font: ${FontSize.size16}px ${systemFont}; min-height: ${Dimensions.minTouchSize}px; margin-right: ${Dimensions.space8}px }
  dialog button { border: 0; background: none; color: ${Colors.green} }
`;

/** Opens a date or time dialog. Returns `at` with the picked date or time, or undefined when dismissed. */
export const pickDateTime = (mode: PickerMode, at: number, minimumDate?: number): Effect.Effect<number | undefined> =>
  Effect.callback((resume) => {
    const dialog = document.createElement('dialog');
    dialog.innerHTML = `<style>${css}</style><form method="dialog"><input required><button value="picked"></button>
      <button formnovalidate></button></form>`;
    const input = dialog.querySelector('input')!;
    input.type = mode;
    input.max = latestDate;
    input.ariaLabel = getFieldLabel(mode);
    input.value = toFieldValue(mode, at);
    if (minimumDate !== undefined) input.min = toFieldValue(mode, minimumDate);
    const [pick, cancel] = dialog.querySelectorAll('button');
    pick!.textContent = Labels.navigation.select;
    cancel!.textContent = Labels.task.cancel;
    dialog.onclose = () => {
      dialog.remove();
      resume(Effect.succeed(dialog.returnValue === 'picked' ? fromFieldValue(mode, at, input) : undefined));
    };
    document.body.append(dialog);
    dialog.showModal();
    return Effect.sync(() => dialog.remove());
  });
