import { useState } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { mount } from '../../../../test/mount';
import { Effect } from '../../../effect';
import type { SkillInfo } from '../../../messages/config/SkillInfo';
import type { SkillId } from '../../../messages/shared/Ids';
import { SelectorScreen, type SelectorScreenData, type SelectorScreenEvent } from './SelectorScreen';
import { SkillSelectorScreen } from './SkillSelectorScreen';

const [orders, billing] = ['orders', 'billing'] as string[] as [SkillId, SkillId];
const items = [
  { id: orders, label: 'Orders', shape: 'circle', colorScheme: 1 },
  { id: billing, label: 'Billing', shape: 'square', colorScheme: 2 },
] as unknown as readonly SkillInfo[];

const events: unknown[] = [];
const recordEvent = (event: unknown) => Effect.sync(() => void events.push(event));
const show = (choice: Partial<SelectorScreenData<SkillId, SkillInfo>>) => {
  events.length = 0;
  mount(<SkillSelectorScreen items={items} confirmLabel="Select" {...choice} signal={recordEvent} />);
};
const confirm = page.getByRole('button', { name: 'Select' });

test('sends the complete new selection with each press if several items can be selected', async () => {
  show({ selected: new Set([orders]), requireSelection: true });
  await expect.element(page.getByRole('checkbox', { name: 'Orders' })).toBeChecked();
  await expect.element(page.getByText('Choose at least one')).not.toBeInTheDocument();
  await page.getByRole('checkbox', { name: 'Billing' }).click();
  await page.getByRole('checkbox', { name: 'Orders' }).click();
  await confirm.click();
  expect(events).toEqual([
    { __tpe: 'SelectedMultiple', keys: new Set([orders, billing]) },
    { __tpe: 'SelectedMultiple', keys: new Set() },
    { __tpe: 'SelectedConfirmed' },
  ]);
});

const Chooser = () => {
  const [selected, setSelected] = useState<ReadonlySet<SkillId>>(new Set());
  const choose = (event: SelectorScreenEvent<SkillId>) =>
    Effect.andThen(
      recordEvent(event),
      Effect.sync(() => event.__tpe === 'SelectedMultiple' && setSelected(event.keys)),
    );
  return <SkillSelectorScreen items={items} selected={selected} signal={choose} />;
};
test('adds a pressed item to the latest selection', async () => {
  mount(<Chooser />);
  await page.getByRole('checkbox', { name: 'Orders' }).click();
  await page.getByRole('checkbox', { name: 'Billing' }).click();
  expect(events.at(-1)).toEqual({ __tpe: 'SelectedMultiple', keys: new Set([orders, billing]) });
});

test('confirms an empty selection, unless `requireSelection` is set', async () => {
  show({ selected: new Set() });
  await expect.element(confirm).toBeEnabled();
  show({ selected: new Set(), requireSelection: true });
  await expect.element(confirm).toBeDisabled();
});

test('sends a single selection without confirmation, and has a row that selects no item', async () => {
  show({ emptyLabel: 'Any skill', selectedKey: billing });
  const texts = () =>
    page
      .getByRole('radio')
      .elements()
      .map(({ textContent }) => textContent);
  await expect.poll(texts).toEqual([expect.stringMatching(/^Any skill/), expect.stringMatching(/^Billing/), 'Orders']);
  await expect.element(page.getByRole('radio', { name: 'Billing' })).toBeChecked();
  await page.getByRole('radio', { name: 'Orders' }).click();
  await page.getByRole('radio', { name: 'Any skill' }).click();
  expect(events).toEqual([{ __tpe: 'SelectedSingle', key: orders }, { __tpe: 'SelectedEmpty' }]);
  await expect.element(confirm).not.toBeInTheDocument();
});

test('compares keys by value', async () => {
  const Accounts = SelectorScreen<readonly [string, string], readonly [string, string]>({
    key: (account) => account,
    text: ([, address]) => address,
  });
  const [help, info] = [['a', 'help@example.com'] as const, ['a', 'info@example.com'] as const];
  mount(<Accounts items={[info, help]} selectedKey={['a', 'info@example.com']} signal={recordEvent} />);
  await expect.element(page.getByRole('radio', { name: info[1] })).toBeChecked();
  await expect.element(page.getByRole('radio', { name: help[1] })).not.toBeChecked();
});

test('opens a long list at the selected item', async () => {
  const Numbers = SelectorScreen<string, string>({ key: (number) => number, text: (number) => number });
  const numbers = Array.from({ length: 200 }, (_, n) => String(1000 + n));
  mount(<Numbers items={numbers} selectedKey="1100" signal={recordEvent} />);
  await expect.element(page.getByRole('radio', { name: '1100' })).toBeInViewport();
});
