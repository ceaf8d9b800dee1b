import { attempt } from './attempt';
import { fallbackCalls, updateCall } from './fallbackCalls';
import { nativeModule } from './nativeModule';
import { isAndroid } from './Platform';

/**
 * The native call module. It must behave like `fallbackCalls`, but with sound. After the last call, it must turn the
 * microphone on and the speaker off, and raise an event for each. Otherwise the next call would start muted.
 */
const nativeCalls = nativeModule<typeof fallbackCalls>('RNActivityManagerModule');
const calls = nativeCalls ?? fallbackCalls;

/** Without a native call module, tracks calls through push messages. The app must then ask the service to end calls. */
export const fallbackCallTracker = nativeCalls ? undefined : { updateCall };
/** Whether the native module has its own call screens, as on Android. Otherwise the app shows calls itself. */
export const hasNativeCallScreen = nativeCalls !== undefined && isAndroid;

/** Shows a call that the service has just dialled. Its progress is reported by native events. */
export const outgoingCall = (sessionId: string, displayName: string) =>
  attempt(() => calls.outgoingCall(sessionId, displayName));
/** Opens the phone's own dialler with a number. */
export const outgoingGSMCall = (number: string) => attempt(() => calls.outgoingGSMCall(number));
/** Raises an event for each current call again, so that newly added listeners receive it. */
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
