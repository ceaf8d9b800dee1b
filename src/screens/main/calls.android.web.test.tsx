import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openServer } from '../../../standin/client';
import { showMainScreen, signInUser } from '../../../test/mainScreen';
import { silenceConsole } from '../../../test/silenceConsole';
import { Effect } from '../../effect';

vi.mock('../../platform/Platform', () => ({ isAndroid: true, isBrowser: true, androidApiLevel: 35 }));
silenceConsole();

test('shows calls on Android without a native call module, and starts each call with the microphone on', async () => {
  const server = await openServer({ fresh: true, sendsInitialState: true });
  const [ann, jana] = [await signInUser('ann', server), await signInUser('jana', server)];
  const { call } = jana.runtime.routing;
  const target = { __tpe: 'UserTarget', userId: ann.user.userId } as const;
  const microphone = page.getByRole('switch', { name: 'Microphone' });
  showMainScreen(ann);
  for (const _ of ['first', 'next']) {
    await Effect.runPromise(call.dial({ target, skills: new Set(), hashTags: [] }));
    await expect.element(microphone).toBeChecked();
    await microphone.click();
    await expect.element(microphone).not.toBeChecked();
    await page.getByRole('button', { name: 'Decline' }).click();
    await expect.element(microphone).not.toBeInTheDocument();
  }
  await server.kill();
});
