import { expect, test } from 'vitest';
import type { Member } from '../../core/Codec';
import type { HashTag } from '../shared/HashTag';
import type { CommunicationMessageId, HashTagId } from '../shared/Ids';
import * as CallTaskCompletedSyntax from './CallTaskCompletedSyntax';
import type { TaskResultType } from './TaskResultType';
import * as TaskResultTypeSyntax from './TaskResultTypeSyntax';

const none = new Set<HashTag>();
const some = new Set<HashTag>([{ __tpe: 'SimpleHashTag', hashTagId: 'a' as HashTagId }]);
const completed = (hashTag: ReadonlySet<HashTag>) => ({ __tpe: 'Completed', cancelled: false, hashTag }) as const;
const call: Member<typeof TaskResultType, 'CallTaskCompleted'> = {
  __tpe: 'CallTaskCompleted',
  answered: { L: { __tpe: 'Busy' } },
  terminated: 70_000,
  byCaller: false,
};
const lastMessage = 'm' as CommunicationMessageId;

const results: readonly [string, TaskResultType, ReadonlySet<HashTag> | undefined][] = [
  ['a task', completed(some), some],
  ['a task without hashtags', completed(none), undefined],
  ['a chat without hashtags', { __tpe: 'ChatCompleted', lastMessage, hashTags: none }, none],
  ['a call that a user has closed', { ...call, closedManually: completed(some) }, some],
  ['a call that a user has closed without hashtags', { ...call, closedManually: completed(none) }, undefined],
  ['a call that ended by itself', call, undefined],
  ['a missed call', { __tpe: 'MissedCallCompleted', wasCalledBack: true }, undefined],
];
test.each(results)('returns the closing hashtags of %s', (_, result, hashTags) => {
  expect(TaskResultTypeSyntax.hashTags(result)).toBe(hashTags);
});

test.each([
  ['from the first ring', { ringing: 10_000, answered: { R: 20_000 } }, 60_000],
  ['from the answer', { answered: { R: 20_000 } }, 50_000],
  ['as 0 if the call was neither ringing nor answered', {}, 0],
])('measures the duration of a call %s', (_, times, duration) => {
  expect(CallTaskCompletedSyntax.duration({ ...call, ...times })).toBe(duration);
});
