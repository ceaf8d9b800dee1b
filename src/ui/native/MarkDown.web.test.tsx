import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { mount } from '../../../test/mount';
import { MarkDown } from './MarkDown';

afterEach(() => void vi.restoreAllMocks());
/** However busy the machine is, each look at the clock finds it so many milliseconds later. */
const tick = (step: number) => {
  let now = 0;
  vi.spyOn(Date, 'now').mockImplementation(() => (now += step));
};

test.each([
  ['quotations', '> '.repeat(5000)],
  ['lists', '- '.repeat(5000)],
  ['emphasis', `${'*a **b '.repeat(400)}${'c** d* '.repeat(400)}`],
  ['marks', '*a_'.repeat(30_000)],
  ['brackets and marks', 'a(_'.repeat(40_000)],
])('a text of nothing but %s is shown, and so is what follows it', async (_, text) => {
  tick(2);
  mount(<MarkDown>{`${text}x\n\nKind **regards**`}</MarkDown>);
  await expect.element(page.getByText('regards', { exact: true })).toBeVisible();
});

test('a long honest text keeps its emphasis', async () => {
  tick(0);
  mount(<MarkDown>{'A *word* here. '.repeat(900)}</MarkDown>);
  await expect.element(page.getByText('word', { exact: true }).first()).toBeVisible();
  expect(document.body.textContent).not.toContain('*');
});

test('an address is one link wherever in a long text it stands', async () => {
  const texts = Array.from({ length: 40 }, (_, at) => `${'x'.repeat(at)} ${'long '.repeat(36)}ann.baker@example.com`);
  mount(<MarkDown>{texts.join('\n\n')}</MarkDown>);
  await expect.poll(() => page.getByText('ann.baker@example.com', { exact: true }).elements()).toHaveLength(40);
});

test('a text of very many lines goes on as it was written, whole and with no block torn', async () => {
  const lines = (text: string, count: number) => Array.from({ length: count }, (_, at) => `${text} ${at}`).join('\n');
  const texts = [
    lines('- *item*', 490),
    `~~~\n${lines('log', 2000)}\n~~~`,
    lines('one paragraph', 20),
    lines('- *late*', 2000),
  ];
  mount(<MarkDown>{texts.join('\r\n\r\n')}</MarkDown>);
  await expect.element(page.getByText('- *late* 1999')).toBeVisible();
  expect(page.getByRole('listitem').elements()).toHaveLength(490);
  expect(page.getByText(/^log 0[\s\S]*log 1999$/).elements()).toHaveLength(1);
  expect(page.getByText(/^one paragraph 0[\s\S]*one paragraph 19\s+- \*late\* 0/).elements()).toHaveLength(1);
});

test.each([
  ['nested lists', `${'- '.repeat(49)}x\n`.repeat(499)],
  ['wide tables', `${'|a'.repeat(300)}|\n${'|-'.repeat(300)}|\n${`${'|a'.repeat(300)}|\n`.repeat(400)}`],
])('many lines of %s are no more than a page can hold', async (_, text) => {
  mount(<MarkDown>{`${text}\n\nRegards`}</MarkDown>);
  await expect.element(page.getByText('Regards')).toBeVisible();
  expect(document.querySelectorAll('*').length).toBeLessThan(30_000);
});

test.each([
  ['brackets', `${'['.repeat(19_000)}\n\n`.repeat(60)],
  ['tags without an end', `<!--${'<br'.repeat(100_000)}`],
])('a long text of nothing but %s keeps nobody waiting', async (_, text) => {
  const begun = performance.now();
  mount(<MarkDown>{`${text}Regards`}</MarkDown>);
  await expect.element(page.getByText(/Regards$/)).toBeInTheDocument();
  expect(performance.now() - begun).toBeLessThan(4000);
});

test.each([
  ['a list with room between its items', '- item\n\n'.repeat(9)],
  ['a text of very many lines', 'item\n\n'.repeat(300)],
])('%s is whole, though the time is over in the middle of it', async (_, text) => {
  tick(30);
  mount(<MarkDown>{`Dear Ann,\n\n${text}Regards`}</MarkDown>);
  await expect.element(page.getByText(/Regards/)).toBeVisible();
  expect(document.body.textContent!.split('item')).toHaveLength(text.split('item').length);
});
