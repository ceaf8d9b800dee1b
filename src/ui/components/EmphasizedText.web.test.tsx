import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { mount } from '../../../test/mount';
import { EmphasizedText } from './EmphasizedText';

test('a searched text within a web address, or only partly in it, leaves the link whole', async () => {
  mount(<EmphasizedText text="See www.example.com/help now" emphasis="example" />);
  await expect.element(page.getByRole('link', { name: 'www.example.com/help' })).toBeVisible();
  await expect.element(page.getByText('example', { exact: true })).toHaveStyle({ fontWeight: '700' });
  mount(<EmphasizedText text="See www.example.com/help now" emphasis="see www" />);
  await expect.element(page.getByText('See ', { exact: true })).toHaveStyle({ fontWeight: '700' });
  await expect.element(page.getByRole('link', { name: 'www.example.com/help' })).toBeVisible();
});

test.each([
  ['every occurrence, as it is written', 'Invoice: new invoice.', ' INVOICE ', ['Invoice', 'invoice']],
  ['signs that mean something in patterns', 'Is it (a+b)?', '(a+b)?', ['(a+b)?']],
  ['letters that grow when they are made small', 'İİ tea', 'tea', ['tea']],
  ['nothing', 'tea', ' ', []],
])('what was searched for is bold: %s', async (_, text, emphasis, expected) => {
  mount(<EmphasizedText text={text} emphasis={emphasis} />);
  await expect.poll(() => document.body.textContent).toBe(text);
  const bold = [...document.querySelectorAll('*')].filter(
    (element) => element.children.length === 0 && Number(getComputedStyle(element).fontWeight) >= 700,
  );
  expect(bold.map((element) => element.textContent)).toEqual(expected);
});
