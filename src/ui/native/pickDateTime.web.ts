import { Effect } from '../../effect';
import { Labels } from '../labels/Labels';
import { type Mode, read, write } from './dateInput';

/** Opens a dialog for a date or a time. Gives `at` with what was picked, or undefined when dismissed. */
export const pickDateTime = (mode: Mode, at: number, minimumDate?: number): Effect.Effect<number | undefined, Error> =>
  Effect.callback((resume) => {
    const input = Object.assign(document.createElement('input'), {
      type: mode,
      required: true,
      value: write(mode, at),
      min: minimumDate === undefined ? '' : write(mode, minimumDate),
      ariaLabel: mode === 'date' ? Labels.dateSelect.date : Labels.task.time,
    });
    const button = (textContent: string, value: string) =>
      Object.assign(document.createElement('button'), { textContent, value, formNoValidate: value === '' });
    const form = Object.assign(document.createElement('form'), { method: 'dialog' });
    form.append(input, button(Labels.navigation.select, 'picked'), button(Labels.task.cancel, ''));
    const dialog = document.createElement('dialog');
    dialog.append(form);
    dialog.onclose = () => {
      dialog.remove();
      resume(Effect.succeed(dialog.returnValue === 'picked' ? read(mode, at, input) : undefined));
    };
    document.body.append(dialog);
    dialog.showModal();
    return Effect.sync(() => dialog.remove());
  });
