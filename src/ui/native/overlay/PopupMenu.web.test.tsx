import { Text, View } from 'react-native';
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { mount } from '../../../../test/mount';
import { Deferred, Effect } from '../../../effect';
import { PopupMenu } from './PopupMenu';

const chosen: number[] = [];
const button = page.getByRole('button', { name: 'More options' });
const menu = page.getByRole('menu');
/** Runs as part of the action of the selected option. */
let work: Effect.Effect<void> = Effect.void;

beforeEach(async () => {
  chosen.length = 0;
  work = Effect.void;
  mount(
    <View style={{ flex: 1, justifyContent: 'flex-end', alignItems: 'flex-end' }}>
      <PopupMenu
        aria-label="More options"
        options={['Call', 'Edit', 'Subscribe']}
        onSelect={(index) =>
          Effect.andThen(
            Effect.sync(() => chosen.push(index)),
            work,
          )
        }
      >
        <Text>...</Text>
      </PopupMenu>
    </View>,
  );
  await expect.element(button).toBeVisible();
});

test('selects a pressed option and closes the menu', async () => {
  await button.click();
  await expect.element(menu).toBeInViewport({ ratio: 1 });
  const edit = page.getByRole('menuitem', { name: 'Edit' });
  const place = edit.element().getBoundingClientRect().top;
  await edit.click();
  // The menu does not move while it fades out.
  for (const fading of edit.elements()) expect(fading.getBoundingClientRect().top).toBe(place);
  await expect.element(menu).not.toBeInTheDocument();
  expect(chosen).toEqual([1]);
});

test.each([
  ['Enter', '{Enter}'],
  ['Space', ' '],
])('opens the menu and selects an option with %s, then returns the focus to the button', async (_, press) => {
  await userEvent.tab();
  await userEvent.keyboard(press);
  await expect.element(page.getByRole('menuitem', { name: 'Call' })).toHaveFocus();
  await userEvent.keyboard('{ArrowUp}');
  await expect.element(page.getByRole('menuitem', { name: 'Subscribe' })).toHaveFocus();
  await userEvent.keyboard(`{ArrowDown}{ArrowDown}${press}`);
  await expect.element(button).toHaveFocus();
  expect(chosen).toEqual([1]);
});

test.each([
  ['Escape', () => userEvent.keyboard('{Escape}')],
  ['a press outside', () => page.getByLabelText('Close').click({ position: { x: 9, y: 9 } })],
])('%s closes the menu without selecting an option', async (_, leave) => {
  await button.click();
  await expect.element(menu).toBeVisible();
  await leave();
  await expect.element(menu).not.toBeInTheDocument();
  expect(chosen).toEqual([]);
});

test('marks the button as busy while the action of the selected option runs', async () => {
  const done = Deferred.makeUnsafe<void>();
  work = Deferred.await(done);
  await button.click();
  await page.getByRole('menuitem', { name: 'Edit' }).click();
  await expect.element(button).toHaveAttribute('aria-busy', 'true');
  await Effect.runPromise(Deferred.succeed(done, undefined));
  await expect.element(button).toHaveAttribute('aria-busy', 'false');
});
