import { expect, test } from 'vitest';
import type { CustomerConfigId, CustomerDeviceId, VoiceApplicationId } from '../shared/Ids';
import type { CallLegContext, CustomerCallLegContext, PublicNumber } from './CallLegContext';
import * as CallLegContextSyntax from './CallLegContextSyntax';
import type { SessionDirection } from './SessionDirection';
import * as SessionDirectionSyntax from './SessionDirectionSyntax';

const customer = (tpe: CustomerCallLegContext['tpe']): CustomerCallLegContext => ({
  ccId: 'company' as CustomerConfigId,
  partition: 1,
  tpe,
});
const own = customer({ __tpe: 'Device', deviceId: 'device' as CustomerDeviceId });
const appId = 'app' as VoiceApplicationId;
const number = { e164: '+420777123456' } as PublicNumber;

const otherEnds: [end: string, CallLegContext, publicNumber: PublicNumber | undefined][] = [
  ['a known number', { __tpe: 'PublicCallLegContext', number }, number],
  ['an unknown number', { __tpe: 'PublicCallLegContext' }, undefined],
  [
    'a voice application',
    { __tpe: 'CustomerCallLegContext', ...customer({ __tpe: 'VoiceApplication', appId, publicNumber: number }) },
    number,
  ],
  ['a desk phone', { __tpe: 'CustomerCallLegContext', ...own }, undefined],
];

test.each(otherEnds)('returns the direction and the public number of a call with %s', (_, end, publicNumber) => {
  const calls: SessionDirection[] = [
    { __tpe: 'Originating', from: own, to: end },
    { __tpe: 'Terminating', from: end, to: own },
  ];
  expect(calls.map(SessionDirectionSyntax.isOriginating)).toEqual([true, false]);
  expect(calls.map(SessionDirectionSyntax.otherSide).map(CallLegContextSyntax.publicNumber)).toEqual([
    publicNumber,
    publicNumber,
  ]);
});
