import { expect, test } from 'vitest';
import { read } from '../../../test/read';
import { ClientUserTask } from './ClientUserTask';
import * as ClientUserTaskSyntax from './ClientUserTaskSyntax';

const idOf = (n: number) => `0000000${n}-0000-1000-8000-000000000000`;
const task = (fields: object) =>
  read(ClientUserTask, {
    id: idOf(1),
    label: '',
    owner: { __tpe: 'Anonymous' },
    assignee: { __tpe: 'UnAssigned' },
    due: { due: 5 },
    tpe: { __tpe: 'ManualTask' },
    ...fields,
  });

test('sorts tasks by due time, then by id', () => {
  const [early, late, older, newer] = [
    task({ id: idOf(9), due: { due: 1 } }),
    task({ due: { due: 10 } }),
    task({ id: idOf(2) }),
    task({ id: idOf(3) }),
  ];
  expect([newer, late, older, early].sort(ClientUserTaskSyntax.ordering)).toEqual([early, older, newer, late]);
  expect(ClientUserTaskSyntax.ordering(older, task({ id: idOf(2), label: 'renamed' }))).toBe(0);
});

const number = { e164: '+420123456789', contactId: idOf(1), abId: idOf(2) };
const ownLeg = { ccId: idOf(1), partition: 1, tpe: { __tpe: 'Device', deviceId: idOf(1) } };
const publicLeg = { __tpe: 'PublicCallLegContext', number };
const call = (direction: object) => ({ __tpe: 'CallSessionTask', nodeId: idOf(1), direction });
test.each([
  ['an outgoing call', call({ __tpe: 'Originating', from: ownLeg, to: publicLeg }), true, number],
  ['an incoming call', call({ __tpe: 'Terminating', from: publicLeg, to: ownLeg }), false, number],
  [
    'a call from a hidden number',
    call({ __tpe: 'Terminating', from: { __tpe: 'PublicCallLegContext' }, to: ownLeg }),
    false,
    undefined,
  ],
  ['no call', { __tpe: 'ManualTask' }, false, undefined],
])('returns the direction and the outside party of %s', (_, tpe, outgoing, party) => {
  expect(ClientUserTaskSyntax.isOutgoingCall(task({ tpe }))).toBe(outgoing);
  expect(ClientUserTaskSyntax.callParty(task({ tpe }))).toEqual(party);
});

const ended = { __tpe: 'CallTaskCompleted', terminated: 9, byCaller: true };
test.each([
  ['an answered call', [9, { ...ended, answered: { R: 7 } }], 7],
  ['an unanswered call', [9, { ...ended, answered: { L: { __tpe: 'Busy' } } }], undefined],
  ['a missed call', [9, { __tpe: 'MissedCallCompleted', wasCalledBack: true }], undefined],
  ['an open task', undefined, undefined],
])('returns the time when a call was answered, or undefined: %s', (_, result, at) => {
  expect(ClientUserTaskSyntax.answeredAt(task({ result }))).toBe(at);
});
