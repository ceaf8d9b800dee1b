import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { mount } from '../../../test/mount';
import { Deferred, Effect } from '../../effect';
import { Button } from './Button';

test('a button takes the next press only when the action of the last one has ended, however it ended', async () => {
  let presses = 0;
  const answer = Effect.runSync(Deferred.make<void>());
  const send = () =>
    Effect.andThen(
      Effect.sync(() => presses++),
      Deferred.await(answer),
    );
  mount(<Button title="Send" onPress={send} />);
  const button = page.getByRole('button', { name: 'Send' });
  await button.dblClick();
  await button.click();
  expect(presses).toBe(1);
  await expect.element(page.getByRole('progressbar')).toBeVisible();
  Effect.runSync(Deferred.die(answer, 'No connection'));
  await expect.element(page.getByRole('progressbar')).not.toBeInTheDocument();
  await userEvent.keyboard('{Enter}');
  expect(presses).toBe(2);
});
