import { expect, test, vi } from 'vitest';
import { isSubmittingEnter, type KeyPress } from './isSubmittingEnter';

const enter = { key: 'Enter', nativeEvent: { keyCode: 13 } };
test.each<[string, boolean, KeyPress, pointer?: string]>([
  ['Enter', true, enter],
  ["Enter in a phone's browser", false, enter, 'coarse'],
  ['another key', false, { key: 'a', nativeEvent: { keyCode: 65 } }],
  ['Shift+Enter', false, { key: 'Enter', shiftKey: true, nativeEvent: { keyCode: 13 } }],
  ['Enter that confirms a composed character', false, { key: 'Enter', nativeEvent: { isComposing: true } }],
  [
    'Enter that confirms a composed character, known only by its key code',
    false,
    { key: 'Enter', nativeEvent: { keyCode: 229 } },
  ],
  ['the key for a new line on a phone', false, { nativeEvent: {} }],
])('recognises Enter that submits a multiline input: %s', (_, expected, event, pointer = 'fine') => {
  vi.stubGlobal('matchMedia', (query: string) => ({ matches: query === `(pointer: ${pointer})` }));
  expect(isSubmittingEnter(event)).toBe(expected);
});
