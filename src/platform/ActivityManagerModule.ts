import { attempt } from './attempt';
import { nativeModule } from './nativeModule';
import { isAndroid } from './Platform';
import { begin, followCall, isFromHere, silentCalls } from './silentCalls';

/**
 * Does and reports all that `silentCalls` does, with sound. So a muted call mutes no later one: the end of the last call
 * turns the microphone on and the speaker off again, and reports both.
 */
const phone = nativeModule<typeof silentCalls>('RNActivityManagerModule');
const calls = phone ?? silentCalls;

/** What takes the service's news of calls where no phone makes them. There a call also has to be ended at the service. */
export const withoutPhone = phone ? undefined : { followCall, begin, isFromHere };
/** On Android the module has screens of its own for its calls. All others are shown by the app. */
export const phoneShowsCalls = phone !== undefined && isAndroid;

/** Shows a call that the service has just dialled. Its course comes back as native events. */
export const outgoingCall = (sessionId: string, displayName: string) =>
  attempt(() => calls.outgoingCall(sessionId, displayName));
/** Hands a number to the phone's own dialler. */
export const outgoingGSMCall = (number: string) => attempt(() => calls.outgoingGSMCall(number));
/** Reports the calls in progress again, for listeners that have just come. */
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
