import { expect, test } from 'vitest';
import type { FullCallInfo } from '../../../messages/call/FullCallInfo';
import { getCallPartyName } from './getCallPartyName';

const number = { otherPartyNumber: '+420123456789' };

test.each([
  [{ ...number, otherPartyName: 'Ann' }, 'Ann'],
  [{ ...number, otherPartyName: '' }, '+420123456789'],
  [{}, 'Anonymous'],
])('returns a name for the other party of %j', (call, name) => {
  expect(getCallPartyName(call as FullCallInfo)).toBe(name);
});
