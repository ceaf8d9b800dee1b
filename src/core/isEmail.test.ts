import { expect, test } from 'vitest';
import { isEmail } from './isEmail';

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
])('accepts "%s" as an e-mail address: %s', (text, valid) => expect(isEmail(text)).toBe(valid));
