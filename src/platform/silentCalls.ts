import { Effect } from '../effect';
import { raise } from './NativeEvents';
import { openUrl } from './Opening';

interface Call {
  readonly name: string;
  readonly since: number;
  readonly connected?: number;
  readonly held?: number;
}
const calls = new Map<string, Call>();
const legTag = 'i';

const report = (sessionId: string) => {
  const call = calls.get(sessionId);
  if (!call) return;
  const { name, since, connected, held } = call;
  const now = Date.now();
  const seconds = (from: number, to = now) => Math.floor((to - from) / 1000);
  const payload = JSON.stringify({
    sessionId,
    outgoing: true,
    otherPartyName: name,
    ringing: seconds(since, connected),
    released: false,
    connected: connected && seconds(connected),
    held: held && seconds(held),
    skills: [],
    hashTags: [],
  });
  raise('call', { payload, legTag });
};

const change = (sessionId: string, next: (call: Call) => Call) => {
  const call = calls.get(sessionId);
  if (!call) return;
  calls.set(sessionId, next(call));
  report(sessionId);
};

/**
 * Calls without a phone behind them: they ring, are answered after a moment and follow every command, but carry no
 * sound. Their course is reported as the native call module reports it.
 */
export const silentCalls = {
  outgoingCall: (sessionId: string, displayName: string) => {
    calls.set(sessionId, { name: displayName, since: Date.now() });
    setTimeout(() => report(sessionId), 500);
    setTimeout(() => change(sessionId, (call) => ({ ...call, connected: Date.now() })), 3000);
  },
  outgoingGSMCall: (number: string) => Effect.runPromise(Effect.as(openUrl(`tel:${number}`), true)),
  holdCall: (sessionId: string, _tag: string) => change(sessionId, (call) => ({ ...call, held: Date.now() })),
  resumeCall: (sessionId: string, _tag: string) => change(sessionId, ({ held, ...call }) => call),
  speakerOn: (_sessionId: string, _tag: string) => raise('speaker', { speaker: true }),
  speakerOff: (_sessionId: string, _tag: string) => raise('speaker', { speaker: false }),
  micOn: (_sessionId: string, _tag: string) => raise('microphone', { microphone: true }),
  micOff: (_sessionId: string, _tag: string) => raise('microphone', { microphone: false }),
  hangupCall: (sessionId: string, tag: string) => {
    if (calls.delete(sessionId)) raise('hangUpCall', { sessionId, legTag: tag });
  },
  reEmitCallEvents: () => {
    for (const sessionId of calls.keys()) report(sessionId);
  },
};
