import { expect, test } from 'vitest';
import { isEmail } from './isEmail';
import { normaliseForSearch, searchWords, stripDiacritics } from './LangUtil';

test('searches see neither accents nor capitals nor blanks', () => {
  expect(stripDiacritics('Příliš Žluťoučký kůň')).toBe('Prilis Zlutoucky kun');
  expect(normaliseForSearch(' Jiří  Čapek\t')).toBe('jiricapek');
  expect(searchWords('Jiří   Čapek  ')).toEqual(['jiri', 'capek']);
  expect(searchWords(' jiri')).toEqual(['', 'jiri']);
});

test.each([
  ['ann@example.com', true],
  ['jan.o’hara+x@mail.example.co', true],
  ['ann@example', false],
  ['ann smith@example.com', false],
  ['.ann@example.com', false],
  ["o'hara@example.com", false],
  ['ann@example..com', false],
  ['ann@example.com-', false],
  ['', false],
])('%s as an e-mail address: %s', (text, valid) => expect(isEmail(text)).toBe(valid));
