import { expect, test } from 'vitest';
import { takeBack, typeInto } from './returnedText';

const returned = { id: 'a', text: 'Lost' };

test.each<[string, string, readonly string[], string]>([
  ['into an empty input', '', [], 'Lost'],
  ['before what was typed since', 'new', [], 'Lost\nnew'],
  ['and can be changed', 'new', ['Last\nnew'], 'Last\nnew'],
  ['and can be deleted', 'new', ['', 'new', 'new!'], 'new!'],
  ['also when letters were typed at that moment', 'new', ['new o', 'new on', 'Lost\nnew one'], 'Lost\nnew one'],
])('a text that could not be sent comes back %s', (_, typed, changes, expected) => {
  expect(changes.reduce(typeInto, takeBack({ text: typed }, returned)).text).toBe(expected);
});

test('letters that a phone tells late do not replace the text that came back', () => {
  const late = typeInto(takeBack({ text: 'new' }, returned), 'new o');
  expect(late.text).toBe('Lost\nnew o');
  expect(typeInto(late, 'new on').text).toBe('Lost\nnew on');
});

test('texts that come back one after the other stand in their order', () => {
  const both = takeBack(takeBack({ text: 'new' }, returned), { id: 'b', text: 'Lost too' });
  expect(both.text).toBe('Lost\nLost too\nnew');
});
