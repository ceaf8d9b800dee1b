import type { CallLegId } from '../../messages/call/CallLegId';
import type { FullCallInfo } from '../../messages/call/FullCallInfo';
import type { CallSessionId } from '../../messages/shared/Ids';

export interface ActiveCall {
  readonly info: FullCallInfo;
  /** When the app received `info`, in Unix milliseconds. The durations in `info` were measured at that time. */
  readonly since: number;
  /** The user's leg of the call. A leg is one party's connection to a call. */
  readonly leg: CallLegId;
}

/** Used as the leg of a call that is still being dialled, until the service assigns the real leg. */
export const placeholderLeg: CallLegId = {
  sessionId: '13814002-1dd2-11b2-8310-df8a08f73ec0' as CallSessionId,
  tag: 'i',
};

export interface CallingState {
  /** The most recently dialled or reported call comes first. */
  readonly calls: readonly ActiveCall[];
  readonly microphoneOn: boolean;
  readonly speakerOn: boolean;
}
export const initialCallingState: CallingState = { calls: [], microphoneOn: true, speakerOn: false };
