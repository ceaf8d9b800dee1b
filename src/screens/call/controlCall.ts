import { Effect } from '../../effect';
import { holdCall, micOff, micOn, resumeCall, speakerOff, speakerOn } from '../../platform/ActivityManagerModule';
import type { Session } from '../../session/Session';
import type { CallControl } from '../../ui/components/ActiveCallItem';
import { orTell } from '../../ui/components/orTell';
import { Labels } from '../../ui/labels/Labels';

/** Does with a call what the user wants. */
export const controlCall = ({ calls, notices, runtime }: Session, [control, leg]: CallControl) => {
  const { sessionId, tag } = leg;
  const { hangUp, hold, resume, speaker, microphone } = Labels.notDone;
  const [work, notDone] = {
    HangUp: [calls.hangUp(leg), hangUp] as const,
    Hold: [holdCall(sessionId, tag), hold] as const,
    Resume: [resumeCall(sessionId, tag), resume] as const,
    Transfer: [
      Effect.andThen(holdCall(sessionId, tag), runtime.navigator.push({ __tpe: 'CallTransfer', sessionId })),
      hold,
    ] as const,
    SpeakerOn: [speakerOn(sessionId, tag), speaker] as const,
    SpeakerOff: [speakerOff(sessionId, tag), speaker] as const,
    MicrophoneOn: [micOn(sessionId, tag), microphone] as const,
    MicrophoneOff: [micOff(sessionId, tag), microphone] as const,
  }[control];
  return orTell({ notices }, work, notDone, `Failed to control a call: ${control}`);
};
