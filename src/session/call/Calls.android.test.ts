import * as TestClock from 'effect/testing/TestClock';
import { expect, test, vi } from 'vitest';
import type { RequestFailure } from '../../core/RequestFailure';
import { makeSourceRef } from '../../core/SourceRef';
import { Effect } from '../../effect';
import type { CallSessionId, CustomerConfigId, UserId } from '../../messages/shared/Ids';
import type { Route } from '../../services/navigation/Route';
import { initialMainScreenState } from '../MainScreenState';
import type { SessionContext } from '../SessionContext';
import { makeCalls } from './Calls';
import type { CallPush } from './toFullCallInfo';

vi.mock('../../platform/Platform', () => ({ isAndroid: true, isBrowser: false }));
vi.mock('../../platform/nativeModule', () => ({
  nativeModule: (name: string) => (name === 'RNActivityManagerModule' ? {} : undefined),
}));

const call = { __tpe: 'CallTransfer', sessionId: 'call' as CallSessionId } as const;

test('beside a native call screen, reports a failed transfer, and closes the transfer screen when the call ends', async () => {
  const refusal: RequestFailure = { reason: 'Refused', message: 'The colleague is busy' };
  const closed: boolean[] = [];
  const calls = makeCalls({
    userId: 'ann',
    runtime: {
      routing: { call: { transfer: () => Effect.fail(refusal) } },
      navigator: { close: (isOf: (route: Route) => boolean) => Effect.sync(() => closed.push(isOf(call))) },
    },
    state: makeSourceRef(initialMainScreenState('firm' as CustomerConfigId, 0)),
  } as unknown as SessionContext);
  const transfer = calls.transfer(call.sessionId, { __tpe: 'UserEndPoint', userId: 'eva' as UserId });
  expect(await Effect.runPromise(Effect.flip(transfer))).toBe(refusal);

  const report = (userId: string, released: boolean) => {
    const localParty = { __tpe: 'UserEndPoint', userId };
    return Effect.runPromise(calls.applyPush({ sessionId: call.sessionId, localParty, released } as CallPush));
  };
  await report('ann', false);
  await report('eva', true); // the same call has also rung at Eva's
  expect(closed).toEqual([]);
  await report('ann', true);
  expect(closed).toEqual([true]);
  expect(await Effect.runPromise(transfer)).toBe(false); // not reported as a failure, because the call has ended
});

test('beside a native call screen, reports no failure if the app does not notice that a missed caller is called back', () => {
  const calls = makeCalls({
    runtime: {},
    state: makeSourceRef(initialMainScreenState('firm' as CustomerConfigId, 0)),
    untilDialTimeout: Effect.void,
    run: () => Effect.void,
  } as unknown as SessionContext);
  const callBack = calls.dialReliably('customer', Effect.succeed(false));
  const passTime = TestClock.adjust('1 minute');
  return Effect.runPromise(
    Effect.all([callBack, passTime], { concurrency: 2 }).pipe(Effect.provide(TestClock.layer())),
  );
});
