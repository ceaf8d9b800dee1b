import { expect, test } from 'vitest';
import type { ClientUserTask } from '../../../messages/task/ClientUserTask';
import { Icons } from '../../style/Icons';
import { getListedTaskIcon, taskIcon } from './taskIcon';

const answered = [2, { __tpe: 'CallTaskCompleted', answered: { R: 1 } }];
const unanswered = [2, { __tpe: 'CallTaskCompleted', answered: { L: { __tpe: 'Busy' } } }];
const call = (direction: string, result?: readonly unknown[]) =>
  ({ tpe: { __tpe: 'CallSessionTask', direction: { __tpe: direction } }, result }) as unknown as ClientUserTask;
const missed = { tpe: { __tpe: 'MissedCallTask' } } as ClientUserTask;

test.each([
  ['an incoming call that is still ringing', call('Terminating'), Icons.callMissed, Icons.callIncoming],
  ['an outgoing call that is still ringing', call('Originating'), Icons.callUnanswered, Icons.callOutgoing],
  ['an unanswered incoming call', call('Terminating', unanswered), Icons.callMissed, Icons.callMissed],
  ['an unanswered outgoing call', call('Originating', unanswered), Icons.callUnanswered, Icons.callUnanswered],
  ['an incoming call that was answered', call('Terminating', answered), Icons.callIncoming, Icons.callIncoming],
  ['a missed call', missed, Icons.callMissed, Icons.callTask],
])('returns the icons of %s for notifications and for lists of tasks', (_, task, inNotification, inList) => {
  expect([taskIcon(task), getListedTaskIcon(task)]).toEqual([inNotification, inList]);
});
