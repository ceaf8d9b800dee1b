import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { mount } from '../../../../test/mount';
import { MarkDown } from './MarkDown';

afterEach(() => void vi.restoreAllMocks());
/** Advances `Date.now` by `step` milliseconds with each call, so that the speed of the machine does not matter. */
const tick = (step: number) => {
  let now = 0;
  vi.spyOn(Date, 'now').mockImplementation(() => (now += step));
};

test.each([
  ['nested quotes', '> '.repeat(5000)],
  ['nested lists', '- '.repeat(5000)],
  ['nested emphasis', `${'*a **b '.repeat(400)}${'c** d* '.repeat(400)}`],
  ['emphasis marks', '*a_'.repeat(30_000)],
  ['brackets and emphasis marks', 'a(_'.repeat(40_000)],
])('formats the text after a long run of %s', async (_, text) => {
  tick(2);
  mount(<MarkDown>{`${text}x\n\nKind **regards**`}</MarkDown>);
  await expect.element(page.getByText('regards', { exact: true })).toBeVisible();
});

test('formats a long ordinary text completely', async () => {
  tick(0);
  mount(<MarkDown>{'A *word* here. '.repeat(900)}</MarkDown>);
  await expect.element(page.getByText('word', { exact: true }).first()).toBeVisible();
  expect(document.body.textContent).not.toContain('*');
});

test('recognises an e-mail address anywhere in a long text', async () => {
  const texts = Array.from({ length: 40 }, (_, at) => `${'x'.repeat(at)} ${'long '.repeat(36)}ann.baker@example.com`);
  mount(<MarkDown>{texts.join('\n\n')}</MarkDown>);
  await expect.poll(() => page.getByText('ann.baker@example.com', { exact: true }).elements()).toHaveLength(40);
});

test('shows all lines beyond the limit unformatted, and splits neither a code block nor a paragraph', async () => {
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
])('limits the number of elements for many lines of %s', async (_, text) => {
  mount(<MarkDown>{`${text}\n\nRegards`}</MarkDown>);
  await expect.element(page.getByText('Regards')).toBeVisible();
  expect(document.querySelectorAll('*').length).toBeLessThan(30_000);
});

test.each([
  ['brackets', `${'['.repeat(19_000)}\n\n`.repeat(60)],
  ['unclosed tags', `<!--${'<br'.repeat(100_000)}`],
])('quickly renders a long text full of %s', async (_, text) => {
  const begun = performance.now();
  mount(<MarkDown>{`${text}Regards`}</MarkDown>);
  await expect.element(page.getByText(/Regards$/)).toBeInTheDocument();
  expect(performance.now() - begun).toBeLessThan(4000);
});

test.each([
  ['a list with empty lines between its items', '- item\n\n'.repeat(9)],
  ['a text with very many lines', 'item\n\n'.repeat(300)],
])('shows all of %s even if parsing runs out of time in the middle', async (_, text) => {
  tick(30);
  mount(<MarkDown>{`Dear Ann,\n\n${text}Regards`}</MarkDown>);
  await expect.element(page.getByText(/Regards/)).toBeVisible();
  expect(document.body.textContent!.split('item')).toHaveLength(text.split('item').length);
});
