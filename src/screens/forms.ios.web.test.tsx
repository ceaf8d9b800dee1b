import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openServer } from '../../standin/client';
import { showMainScreen, signInUser } from '../../test/mainScreen';
import { silenceConsole } from '../../test/silenceConsole';

vi.mock('../platform/Platform', () => ({ isAndroid: false, isBrowser: false, androidApiLevel: 0 }));
silenceConsole();

const press = (name: string) => page.getByRole('button', { name }).last().click();

test.each([
  ['a task', ['Tasks', 'Add new task'], 'Task Name', 'Water teh', 'Water the', 'Submit'],
  ['a profile', ['User management', 'Tomáš Král'], 'Last name', 'Novka', 'Novák', 'Save changes'],
])('saves %s with the last word as iOS corrects it', async (_, path, label, typed, corrected, save) => {
  const server = await openServer({ fresh: true, sendsInitialState: true });
  showMainScreen(await signInUser('ann', server));
  await press('Menu');
  for (const name of path) await press(name);
  const input = page.getByRole('textbox', { name: label });
  await input.fill(typed);
  const field = input.element() as HTMLInputElement;
  field.addEventListener('blur', () => {
    setTimeout(() => {
      field.setRangeText(corrected, 0, typed.length);
      field.dispatchEvent(new InputEvent('input', { bubbles: true }));
    }, 10);
  });
  await press(save);
  await expect.element(page.getByText(new RegExp(`${corrected}$`)).last()).toBeVisible();
  await server.kill();
});
