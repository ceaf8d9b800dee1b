import { expect, test, vi } from 'vitest';
import { isEnter, type KeyPress } from './isEnter';

const enter = { key: 'Enter', nativeEvent: { keyCode: 13 } };
test.each<[string, boolean, KeyPress, pointer?: string]>([
  ['Enter', true, enter],
  ["Enter in a phone's browser", false, enter, 'coarse'],
  ['another key', false, { key: 'a', nativeEvent: { keyCode: 65 } }],
  ['Shift and Enter', false, { key: 'Enter', shiftKey: true, nativeEvent: { keyCode: 13 } }],
  ['Enter that ends a letter being composed', false, { key: 'Enter', nativeEvent: { isComposing: true } }],
  ['the same where only its code tells so', false, { key: 'Enter', nativeEvent: { keyCode: 229 } }],
  ['the button for a new line on a phone', false, { nativeEvent: {} }],
])('an input of several lines is left by Enter alone: %s', (_, expected, event, pointer = 'fine') => {
  vi.stubGlobal('matchMedia', (query: string) => ({ matches: query === `(pointer: ${pointer})` }));
  expect(isEnter(event)).toBe(expected);
});
