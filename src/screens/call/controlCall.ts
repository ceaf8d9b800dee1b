import { Effect } from '../../effect';
import { holdCall, micOff, micOn, resumeCall, speakerOff, speakerOn } from '../../platform/ActivityManagerModule';
import type { Session } from '../../session/Session';
import type { CallControl } from '../../ui/components/call/ActiveCallItem';
import { runOrNotify } from '../../ui/components/runOrNotify';
import { Labels } from '../../ui/labels/Labels';

/** Runs the action that the user has chosen for a call, and notifies them if it fails. */
export const controlCall = ({ calls, notices, runtime }: Session, [control, leg]: CallControl) => {
  const { sessionId, tag } = leg;
  const { hangUp, hold, resume, speaker, microphone } = Labels.notDone;
  const controls = {
    HangUp: [calls.hangUp(leg), hangUp],
    Hold: [holdCall(sessionId, tag), hold],
    Resume: [resumeCall(sessionId, tag), resume],
    Transfer: [
      Effect.andThen(holdCall(sessionId, tag), runtime.navigator.push({ __tpe: 'CallTransfer', sessionId })),
      hold,
    ],
    SpeakerOn: [speakerOn(sessionId, tag), speaker],
    SpeakerOff: [speakerOff(sessionId, tag), speaker],
    MicrophoneOn: [micOn(sessionId, tag), microphone],
    MicrophoneOff: [micOff(sessionId, tag), microphone],
  } as const;
  const [work, notDone] = controls[control];
  return runOrNotify({ notices }, work, notDone, `Failed to control a call: ${control}`);
};
