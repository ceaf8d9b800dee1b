import { expect, test } from 'vitest';
import type { FullCallInfo } from './FullCallInfo';
import * as FullCallInfoSyntax from './FullCallInfoSyntax';

test.each([
  [{ ringing: 0 }, false],
  [{ ringing: 5 }, true],
  [{ ringing: 0, connected: 0 }, true],
  [{ ringing: 5, connected: 3, held: 0 }, false],
])('tells whether the call %j is in progress: %s', (counters, expected) => {
  expect(FullCallInfoSyntax.isInProgress(counters as FullCallInfo)).toBe(expected);
});
