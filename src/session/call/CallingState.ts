import type { CallLegId } from '../../messages/call/CallLegId';
import type { FullCallInfo } from '../../messages/call/FullCallInfo';
import type { CallSessionId } from '../../messages/shared/Ids';

export interface ActiveCall {
  readonly info: FullCallInfo;
  /** When the app last received news of the call, in Unix milliseconds. The durations in `info` date from then. */
  readonly since: number;
  readonly leg: CallLegId;
}

/** The leg of a call that is being dialled, until the service has assigned the real one. */
export const placeholderLeg: CallLegId = {
  sessionId: '13814002-1dd2-11b2-8310-df8a08f73ec0' as CallSessionId,
  tag: 'i',
};

export interface CallingState {
  /** The most recently changed call comes first. */
  readonly calls: readonly ActiveCall[];
  readonly microphoneOn: boolean;
  readonly speakerOn: boolean;
}
export const initialCallingState: CallingState = { calls: [], microphoneOn: true, speakerOn: false };
