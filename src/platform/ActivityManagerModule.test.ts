import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Effect } from '../effect';
import * as Calls from './ActivityManagerModule';
import { listen } from './NativeEvents';

const run = Effect.runPromise;
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('without a phone, a call rings, is answered, held, resumed and hung up', async () => {
  const seen: unknown[] = [];
  const stop = await run(
    listen('call', ({ payload, legTag }) => {
      const { sessionId, otherPartyName, ringing, connected, held } = JSON.parse(payload);
      expect([sessionId, otherPartyName, legTag]).toEqual(['s1', 'Ann', 'i']);
      seen.push({ ringing, connected, held });
    }),
  );
  const ended = vi.fn();
  await run(listen('hangUpCall', ended));

  await run(Calls.outgoingCall('s1', 'Ann'));
  expect(seen).toEqual([]); // whoever dialled has to note the call first
  await vi.advanceTimersByTimeAsync(5000);
  await run(Calls.holdCall('s1', 'i'));
  await vi.advanceTimersByTimeAsync(4000);
  await run(Calls.reEmitCallEvents);
  await run(Calls.resumeCall('s1', 'i'));
  expect(seen).toEqual([
    { ringing: 0 },
    { ringing: 3, connected: 0 },
    { ringing: 3, connected: 2, held: 0 },
    { ringing: 3, connected: 6, held: 4 },
    { ringing: 3, connected: 6 },
  ]);

  await run(Calls.hangupCall('s1', 'i'));
  expect(ended).toHaveBeenCalledWith({ sessionId: 's1', legTag: 'i' });
  await run(stop);
  await run(Calls.outgoingCall('s2', 'Bob'));
  await vi.advanceTimersByTimeAsync(5000);
  expect(seen).toHaveLength(5);
});

test('the microphone and the speaker report their new state', async () => {
  const heard = vi.fn();
  await run(listen('microphone', heard));
  await run(listen('speaker', heard));
  await run(Calls.micOff('s1', 'i'));
  await run(Calls.speakerOn('s1', 'i'));
  expect(heard.mock.calls).toEqual([[{ microphone: false }], [{ speaker: true }]]);
});
