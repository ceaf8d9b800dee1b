import { attempt } from './attempt';
import { nativeModule } from './nativeModule';
import { isAndroid } from './Platform';
import { begin, followCall, isFromHere, silentCalls } from './silentCalls';

/**
 * The native call module. It must behave like `silentCalls`, but with sound. After the last call, it must also turn the
 * microphone on and the speaker off again, and report both, so that muting a call does not mute the next.
 */
const phone = nativeModule<typeof silentCalls>('RNActivityManagerModule');
const calls = phone ?? silentCalls;

/** Handles the service's call events if no native module does. Calls must then also be ended at the service. */
export const withoutPhone = phone ? undefined : { followCall, begin, isFromHere };
/** Whether the native module shows calls in its own screens, as it does on Android. Otherwise the app shows them. */
export const phoneShowsCalls = phone !== undefined && isAndroid;

/** Shows a call that the service has just dialled. Its progress is reported by native events. */
export const outgoingCall = (sessionId: string, displayName: string) =>
  attempt(() => calls.outgoingCall(sessionId, displayName));
/** Opens the phone's own dialler with a number. */
export const outgoingGSMCall = (number: string) => attempt(() => calls.outgoingGSMCall(number));
/** Raises the events of all current calls again, for listeners that have just been added. */
export const reEmitCallEvents = attempt(() => calls.reEmitCallEvents());

type LegOperation = 'holdCall' | 'resumeCall' | 'speakerOn' | 'speakerOff' | 'micOn' | 'micOff' | 'hangupCall';
const ofLeg = (operation: LegOperation) => (sessionId: string, tag: string) =>
  attempt(() => calls[operation](sessionId, tag));

export const holdCall = ofLeg('holdCall');
export const resumeCall = ofLeg('resumeCall');
export const speakerOn = ofLeg('speakerOn');
export const speakerOff = ofLeg('speakerOff');
export const micOn = ofLeg('micOn');
export const micOff = ofLeg('micOff');
export const hangupCall = ofLeg('hangupCall');
