import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { mount } from '../../../test/mount';
import { Effect } from '../../effect';
import { Icons } from '../style/Icons';
import { IconTabBar } from './IconTabBar';

test('numbers only the enabled tabs, and never selects a disabled tab', async () => {
  const pressed: number[] = [];
  const show = (selectedIndex: number) =>
    mount(
      <IconTabBar
        tabs={[
          { icon: Icons.chat, label: 'Chat', disabled: true },
          { icon: Icons.info, label: 'Details' },
          { icon: Icons.notes, label: 'Notes' },
        ]}
        selectedIndex={selectedIndex}
        signal={(index) => Effect.sync(() => void pressed.push(index))}
      />,
    );
  show(1);
  await expect.element(page.getByRole('tab', { selected: true })).toHaveAccessibleName('Notes');
  for (const name of ['Chat', 'Details', 'Notes']) await page.getByRole('tab', { name }).click({ force: true });
  expect(pressed).toEqual([0, 1]);
  show(-1);
  await expect.element(page.getByRole('tab', { name: 'Notes', selected: false })).toBeVisible();
  await expect.element(page.getByRole('tab', { selected: true })).not.toBeInTheDocument();
});
