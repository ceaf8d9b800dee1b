import { Effect } from '../effect';
import { raise } from './NativeEvents';
import { openUrl } from './Opening';

/** The fields of a `FullCallInfo` in JSON that are needed here. `ringing` and `connected` are durations in seconds. */
interface ReportedCall {
  readonly sessionId: string;
  readonly ringing: number;
  readonly connected?: number;
  readonly released: boolean;
}
interface Call {
  readonly reported: ReportedCall;
  readonly legTag: string;
  readonly reportedAt: number;
  readonly heldAt?: number;
}
const calls = new Map<string, Call>();

const raiseCallEvent = ({ reported, legTag, reportedAt, heldAt }: Call) => {
  const secondsSince = (time: number) => Math.floor((Date.now() - time) / 1000);
  const { ringing, connected } = reported;
  const time =
    connected === undefined
      ? { ringing: ringing + secondsSince(reportedAt) }
      : { connected: connected + secondsSince(reportedAt) };
  const onHold = heldAt !== undefined && { held: secondsSince(heldAt) };
  raise('call', { payload: JSON.stringify({ ...reported, ...time, ...onHold }), legTag });
};

const changeCall = (sessionId: string, by: (call: Call) => Call) => {
  const call = calls.get(sessionId);
  if (!call) return;
  const changed = by(call);
  calls.set(sessionId, changed);
  raiseCallEvent(changed);
};

/** Ends a call, and returns whether it existed. After the last call, resets the microphone and the speaker. */
const endCall = (sessionId: string) => {
  const ended = calls.delete(sessionId);
  if (ended && calls.size === 0) {
    raise('microphone', { microphone: true });
    raise('speaker', { speaker: false });
  }
  return ended;
};

/** Updates a call with the state that the service has pushed. */
export const updateCall = (reported: ReportedCall, legTag: string) => {
  const call = { ...calls.get(reported.sessionId), reported, legTag, reportedAt: Date.now() };
  if (reported.released) endCall(reported.sessionId);
  else calls.set(reported.sessionId, call);
  raiseCallEvent(call);
};

/**
 * Simulates the native call module if it is missing. Calls follow the service's reports, and can be held, muted and
 * ended, but have no sound. Raises the same events as the native module.
 */
export const fallbackCalls = {
  outgoingCall: (_sessionId: string, _displayName: string) => {},
  outgoingGSMCall: (number: string) => Effect.runPromise(Effect.as(openUrl(`tel:${number}`), true)),
  holdCall: (sessionId: string, _tag: string) => changeCall(sessionId, (call) => ({ heldAt: Date.now(), ...call })),
  resumeCall: (sessionId: string, _tag: string) => changeCall(sessionId, ({ heldAt, ...call }) => call),
  speakerOn: (_sessionId: string, _tag: string) => raise('speaker', { speaker: true }),
  speakerOff: (_sessionId: string, _tag: string) => raise('speaker', { speaker: false }),
  micOn: (_sessionId: string, _tag: string) => raise('microphone', { microphone: true }),
  micOff: (_sessionId: string, _tag: string) => raise('microphone', { microphone: false }),
  hangupCall: (sessionId: string, tag: string) => {
    if (endCall(sessionId)) raise('hangUpCall', { sessionId, legTag: tag });
  },
  reEmitCallEvents: () => {
    for (const call of calls.values()) raiseCallEvent(call);
  },
};
