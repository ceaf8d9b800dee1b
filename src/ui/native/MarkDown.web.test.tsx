import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { mount } from '../../../test/mount';
import { MarkDown } from './MarkDown';

test.each([
  ['quotations', '> '.repeat(5000)],
  ['lists', '- '.repeat(5000)],
  ['emphasis', `${'*a **b '.repeat(400)}${'c** d* '.repeat(400)}`],
  ['marks', '*a_'.repeat(30_000)],
])('a text of nothing but %s is shown, and so is what follows it', async (_, text) => {
  mount(<MarkDown>{`${text}x\n\nKind **regards**`}</MarkDown>);
  await expect.element(page.getByText('regards', { exact: true })).toBeVisible();
});

test('a long honest text keeps its emphasis', async () => {
  mount(<MarkDown>{'A *word* here. '.repeat(900)}</MarkDown>);
  await expect.element(page.getByText('word', { exact: true }).first()).toBeVisible();
  expect(document.body.textContent).not.toContain('*');
});

test('an address is one link wherever in a long text it stands', async () => {
  const texts = Array.from({ length: 40 }, (_, at) => `${'x'.repeat(at)} ${'long '.repeat(36)}ann.baker@example.com`);
  mount(<MarkDown>{texts.join('\n\n')}</MarkDown>);
  await expect.poll(() => page.getByText('ann.baker@example.com', { exact: true }).elements()).toHaveLength(40);
});
