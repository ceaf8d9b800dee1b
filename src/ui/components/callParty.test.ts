import { expect, test } from 'vitest';
import type { FullCallInfo } from '../../messages/call/FullCallInfo';
import { callParty } from './callParty';

const number = { otherPartyNumber: '+420123456789' };

test.each([
  [{ ...number, otherPartyName: 'Ann' }, 'Ann'],
  [{ ...number, otherPartyName: '' }, '+420123456789'],
  [{}, 'Anonymous'],
])('the other party of %j always has a name', (call, name) => {
  expect(callParty(call as FullCallInfo)).toBe(name);
});
