import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { mount } from '../../../test/mount';
import { Effect } from '../../effect';
import type { SkillInfo } from '../../messages/config/SkillInfo';
import type { SkillId } from '../../messages/shared/Ids';
import { SkillSelectorScreen } from './SkillSelectorScreen';

const [orders, billing] = ['orders', 'billing'] as string[] as [SkillId, SkillId];
const skills = [
  { id: orders, label: 'Orders', shape: 'circle', colorScheme: 1 },
  { id: billing, label: 'Billing', shape: 'square', colorScheme: 2 },
] as unknown as readonly SkillInfo[];

const events: unknown[] = [];
const show = (selected?: readonly SkillId[]) => {
  events.length = 0;
  mount(
    <SkillSelectorScreen
      skills={skills}
      {...(selected && { selected: new Set(selected) })}
      confirmLabel="Select"
      signal={(event) => Effect.sync(() => void events.push(event))}
    />,
  );
};
const confirm = page.getByRole('button', { name: 'Select' });

test('of several skills each press tells the whole new choice', async () => {
  show([orders]);
  await expect.element(page.getByRole('checkbox', { name: 'Orders' })).toBeChecked();
  await page.getByRole('checkbox', { name: 'Billing' }).click();
  await page.getByRole('checkbox', { name: 'Orders' }).click();
  await confirm.click();
  expect(events).toEqual([
    { __tpe: 'SkillSelectedMultiple', skillIds: new Set([orders, billing]) },
    { __tpe: 'SkillSelectedMultiple', skillIds: new Set() },
    { __tpe: 'SkillSelectedConfirmed' },
  ]);
});

test('a single skill needs no confirmation', async () => {
  show();
  await page.getByRole('button', { name: 'Billing' }).click();
  expect(events).toEqual([{ __tpe: 'SkillSelectedSingle', skillId: billing }]);
  await expect.element(confirm).not.toBeInTheDocument();
});
