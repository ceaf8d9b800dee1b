import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Effect } from '../effect';
import * as Calls from './ActivityManagerModule';
import { listen } from './NativeEvents';

const run = Effect.runPromise;
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('without a native module, follows the call events of the service, and holds, resumes and ends calls', async () => {
  const seen: unknown[] = [];
  const stop = await run(
    listen('call', ({ payload, legTag }) => {
      const { sessionId, otherPartyName, outgoing: _, ...course } = JSON.parse(payload);
      expect([sessionId, otherPartyName, legTag]).toEqual(['s1', 'Ann', 'i']);
      seen.push(course);
    }),
  );
  const ended = vi.fn();
  await run(listen('hangUpCall', ended));
  const tell = (course: { readonly connected?: number; readonly released?: boolean }) => {
    const call = { sessionId: 's1', otherPartyName: 'Ann', outgoing: true, ringing: 1, released: false, ...course };
    Calls.fallbackCallTracker!.updateCall(call, 'i');
  };

  tell({});
  await vi.advanceTimersByTimeAsync(2000);
  await run(Calls.reEmitCallEvents);
  tell({ connected: 0 });
  await vi.advanceTimersByTimeAsync(2000);
  await run(Calls.holdCall('s1', 'i'));
  await vi.advanceTimersByTimeAsync(4000);
  tell({ connected: 6 });
  await run(Calls.resumeCall('s1', 'i'));
  await run(Calls.hangupCall('s1', 'i'));
  expect(ended).toHaveBeenCalledExactlyOnceWith({ sessionId: 's1', legTag: 'i' });
  tell({ connected: 6, released: true });
  await run(Calls.reEmitCallEvents);
  const goesOn = { released: false };
  expect(seen).toEqual([
    { ringing: 1, ...goesOn },
    { ringing: 3, ...goesOn },
    { ringing: 1, connected: 0, ...goesOn },
    { ringing: 1, connected: 2, held: 0, ...goesOn },
    { ringing: 1, connected: 6, held: 4, ...goesOn },
    { ringing: 1, connected: 6, ...goesOn },
    { ringing: 1, connected: 6, released: true },
  ]);
  await run(stop);
});

test('reports when the microphone or the speaker is turned on or off', async () => {
  const heard = vi.fn();
  await run(listen('microphone', heard));
  await run(listen('speaker', heard));
  await run(Calls.micOff('s1', 'i'));
  await run(Calls.speakerOn('s1', 'i'));
  expect(heard.mock.calls).toEqual([[{ microphone: false }], [{ speaker: true }]]);
});
