import { expect, test } from 'vitest';
import { mount } from '../../../test/mount';
import { EmphasizedText } from './EmphasizedText';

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
