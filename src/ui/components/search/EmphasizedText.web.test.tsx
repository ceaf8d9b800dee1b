import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { mount } from '../../../../test/mount';
import { EmphasizedText } from './EmphasizedText';

test('keeps a link whole if the searched text is inside it or overlaps it', async () => {
  mount(<EmphasizedText text="See www.example.com/help now" emphasis="example" />);
  await expect.element(page.getByRole('link', { name: 'www.example.com/help' })).toBeVisible();
  await expect.element(page.getByText('example', { exact: true })).toHaveStyle({ fontWeight: '700' });
  mount(<EmphasizedText text="See www.example.com/help now" emphasis="see www" />);
  await expect.element(page.getByText('See ', { exact: true })).toHaveStyle({ fontWeight: '700' });
  await expect.element(page.getByRole('link', { name: 'www.example.com/help' })).toBeVisible();
});

test.each([
  ['every occurrence, ignoring case', 'Invoice: new invoice.', ' INVOICE ', ['Invoice', 'invoice']],
  ['special characters of regular expressions', 'Is it (a+b)?', '(a+b)?', ['(a+b)?']],
  ['a word after letters that get longer in lower case', 'İİ tea', 'tea', ['tea']],
  ['nothing if the searched text is blank', 'tea', ' ', []],
])('makes the searched text bold: %s', async (_, text, emphasis, expected) => {
  mount(<EmphasizedText text={text} emphasis={emphasis} />);
  await expect.poll(() => document.body.textContent).toBe(text);
  const bold = [...document.querySelectorAll('*')].filter(
    (element) => element.children.length === 0 && Number(getComputedStyle(element).fontWeight) >= 700,
  );
  expect(bold.map((element) => element.textContent)).toEqual(expected);
});
