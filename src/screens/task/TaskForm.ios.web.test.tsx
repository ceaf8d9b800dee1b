import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openServer } from '../../../standin/client';
import { showMainScreen, signInUser } from '../../../test/mainScreen';
import { silenceConsole } from '../../../test/silenceConsole';

vi.mock('../../platform/Platform', () => ({ isAndroid: false, isBrowser: false, androidApiLevel: 0 }));
silenceConsole();

const press = (name: string) => page.getByRole('button', { name }).first().click();

test('saves a task with the last word as iOS corrects it when the button is pressed', async () => {
  const server = await openServer({ fresh: true, sendsInitialState: true });
  showMainScreen(await signInUser('ann', server));
  await press('Menu');
  await press('Tasks');
  await press('Add new task');
  const name = page.getByRole('textbox', { name: 'Task Name' });
  await name.fill('Water teh');
  const field = name.element() as HTMLTextAreaElement;
  field.addEventListener('blur', () => {
    setTimeout(() => {
      field.setRangeText('the', 6, 9);
      field.dispatchEvent(new InputEvent('input', { bubbles: true }));
    }, 10);
  });
  await press('Submit');
  await expect.element(page.getByRole('heading', { name: 'Water the' })).toBeVisible();
  await server.kill();
});
