import { Effect } from '../effect';
import { raise } from './NativeEvents';
import { openUrl } from './Opening';

/** The fields of a `FullCallInfo` in JSON that are needed here. Its times are in seconds. */
interface Told {
  readonly sessionId: string;
  readonly outgoing: boolean;
  readonly ringing: number;
  readonly connected?: number;
  readonly released: boolean;
}
interface Call {
  readonly told: Told;
  readonly legTag: string;
  readonly toldAt: number;
  readonly heldAt?: number;
}
const calls = new Map<string, Call>();
/** Calls that were dialled or rang on this device. The service also reports calls of the user's other devices. */
const begunHere = new Set<string>();

const report = ({ told, legTag, toldAt, heldAt }: Call) => {
  const secondsSince = (time: number) => Math.floor((Date.now() - time) / 1000);
  const { ringing, connected } = told;
  const time =
    connected === undefined
      ? { ringing: ringing + secondsSince(toldAt) }
      : { connected: connected + secondsSince(toldAt) };
  const onHold = heldAt !== undefined && { held: secondsSince(heldAt) };
  raise('call', { payload: JSON.stringify({ ...told, ...time, ...onHold }), legTag });
};

const change = (sessionId: string, by: (call: Call) => Call) => {
  const call = calls.get(sessionId);
  if (!call) return;
  const changed = by(call);
  calls.set(sessionId, changed);
  report(changed);
};

/** Ends a call, and returns whether it existed. After the last call, resets the microphone and the speaker. */
const end = (sessionId: string) => {
  const ended = calls.delete(sessionId);
  if (ended && calls.size === 0) {
    raise('microphone', { microphone: true });
    raise('speaker', { speaker: false });
  }
  return ended;
};

export const isFromHere = (sessionId: string) => begunHere.has(sessionId);
export const begin = (sessionId: string) => void begunHere.add(sessionId);

/** Updates a call with the state that the service has pushed. */
export const followCall = (told: Told, legTag: string) => {
  if (!told.outgoing && told.connected === undefined) begin(told.sessionId);
  const call = { ...calls.get(told.sessionId), told, legTag, toldAt: Date.now() };
  if (told.released) end(told.sessionId);
  else calls.set(told.sessionId, call);
  report(call);
};

/**
 * Replaces the native call module where there is none. Calls ring, connect and end as the service reports, and obey all
 * commands, but have no sound. The events are the same as those of the native module.
 */
export const silentCalls = {
  outgoingCall: (sessionId: string, _displayName: string) => begin(sessionId),
  outgoingGSMCall: (number: string) => Effect.runPromise(Effect.as(openUrl(`tel:${number}`), true)),
  holdCall: (sessionId: string, _tag: string) => change(sessionId, (call) => ({ heldAt: Date.now(), ...call })),
  resumeCall: (sessionId: string, _tag: string) => change(sessionId, ({ heldAt, ...call }) => call),
  speakerOn: (_sessionId: string, _tag: string) => raise('speaker', { speaker: true }),
  speakerOff: (_sessionId: string, _tag: string) => raise('speaker', { speaker: false }),
  micOn: (_sessionId: string, _tag: string) => raise('microphone', { microphone: true }),
  micOff: (_sessionId: string, _tag: string) => raise('microphone', { microphone: false }),
  hangupCall: (sessionId: string, tag: string) => {
    if (end(sessionId)) raise('hangUpCall', { sessionId, legTag: tag });
  },
  reEmitCallEvents: () => {
    for (const call of calls.values()) report(call);
  },
};
