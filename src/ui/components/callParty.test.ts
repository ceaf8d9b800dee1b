import { expect, test } from 'vitest';
import type { FullCallInfo } from '../../messages/call/FullCallInfo';
import { blankContact } from '../../messages/contact/ContactSyntax';
import type { ContactId } from '../../messages/shared/Ids';
import { callParty } from './callParty';

const eva = { ...blankContact('eva' as ContactId), tpe: { __tpe: 'Group', name: 'Eva' } } as const;
const number = { otherPartyNumber: '+420123456789' };

test.each([
  [{ ...number, otherPartyName: 'Ann' }, eva, 'Ann'],
  [{ ...number, otherPartyName: '' }, eva, 'Eva'],
  [number, undefined, '+420123456789'],
  [{}, undefined, 'Anonymous'],
])('the other party of %j always has a name', (call, contact, name) => {
  expect(callParty(call as FullCallInfo, contact)).toBe(name);
});
