import { attempt } from './attempt';
import { fallbackCalls, isLocalCall, markLocalCall, updateCall } from './fallbackCalls';
import { nativeModule } from './nativeModule';
import { isAndroid } from './Platform';

/**
 * The native call module. It must behave like `fallbackCalls`, but with sound. After the last call, it must also turn the
 * microphone on and the speaker off again, and report both, so that muting a call does not mute the next.
 */
const nativeCalls = nativeModule<typeof fallbackCalls>('RNActivityManagerModule');
const calls = nativeCalls ?? fallbackCalls;

/** Handles the service's call events if no native module does. Calls must then also be ended at the service. */
export const fallbackCallTracker = nativeCalls
  ? undefined
  : { followCall: updateCall, begin: markLocalCall, isFromHere: isLocalCall };
/** Whether the native module shows calls in its own screens, as it does on Android. Otherwise the app shows them. */
export const hasNativeCallScreen = nativeCalls !== undefined && isAndroid;

/** Shows a call that the service has just dialled. Its progress is reported by native events. */
export const outgoingCall = (sessionId: string, displayName: string) =>
  attempt(() => calls.outgoingCall(sessionId, displayName));
/** Opens the phone's own dialler with a number. */
export const outgoingGSMCall = (number: string) => attempt(() => calls.outgoingGSMCall(number));
/** Raises the events of all current calls again, for listeners that have just been added. */
export const reEmitCallEvents = attempt(() => calls.reEmitCallEvents());

type LegOperation = 'holdCall' | 'resumeCall' | 'speakerOn' | 'speakerOff' | 'micOn' | 'micOff' | 'hangupCall';
const makeLegOperation = (operation: LegOperation) => (sessionId: string, tag: string) =>
  attempt(() => calls[operation](sessionId, tag));

export const holdCall = makeLegOperation('holdCall');
export const resumeCall = makeLegOperation('resumeCall');
export const speakerOn = makeLegOperation('speakerOn');
export const speakerOff = makeLegOperation('speakerOff');
export const micOn = makeLegOperation('micOn');
export const micOff = makeLegOperation('micOff');
export const hangupCall = makeLegOperation('hangupCall');
