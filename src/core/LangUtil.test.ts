import { expect, test } from 'vitest';
import { normaliseForSearch, searchWords, stripDiacritics } from './LangUtil';

test('ignores accents, capitals and spaces in searches', () => {
  expect(stripDiacritics('Příliš Žluťoučký kůň')).toBe('Prilis Zlutoucky kun');
  expect(normaliseForSearch(' Jiří  Čapek\t')).toBe('jiricapek');
  expect(searchWords('Jiří   Čapek  ')).toEqual(['jiri', 'capek']);
  expect(searchWords(' jiri')).toEqual(['', 'jiri']);
});
