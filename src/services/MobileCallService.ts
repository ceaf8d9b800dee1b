import type { Member } from '../core/Codec';
import type { RequestFailure } from '../core/RequestFailure';
import { Effect } from '../effect';
import type { DialTarget } from '../messages/call/DialRequest';
import type { WebRTCMediaSource } from '../messages/call/WebRTCMediaSource';
import type { E164, TaskId } from '../messages/shared/Ids';
import type { TaskType } from '../messages/task/TaskType';
import * as ActivityManager from '../platform/ActivityManagerModule';
import { isAndroid } from '../platform/Platform';
import type { CallRouting } from './api/CallRouting';
import type { LoggedUserRef } from './LoggedUser';
import type { UserStateService } from './userState/UserStateService';

/** Starts calls, either through the service or, if the user prefers it, with the phone's own dialler. */
export const makeMobileCallService = (
  loggedUser: LoggedUserRef,
  routing: Pick<CallRouting, 'dial' | 'callBackMissed'>,
  { outgoingCallSkill }: Pick<UserStateService, 'outgoingCallSkill'>,
) => {
  /** The push address of this phone. Calls through the service need the address, and fail while it is unknown. */
  const mediaSource = Effect.flatMap(
    loggedUser.get,
    ({ appId }): Effect.Effect<WebRTCMediaSource, RequestFailure> =>
      appId
        ? Effect.succeed(appId)
        : Effect.fail({ reason: 'NotArrived', message: 'The service cannot reach this phone yet' }),
  );

  /** Starts a call through the service. Returns the call's id, or undefined if the user has signed out by then. */
  const dial = (target: DialTarget, displayName: string) =>
    Effect.gen(function* () {
      const { user } = yield* loggedUser.get;
      const request = { target, skills: yield* outgoingCallSkill, hashTags: [], mediaSource: yield* mediaSource };
      const sessionId = yield* routing.dial(request);
      const now = yield* loggedUser.get;
      if (now.user !== user || !now.appId) return undefined;
      yield* ActivityManager.outgoingCall(sessionId, displayName);
      return sessionId;
    });
  /** Whether phone numbers are called with the phone's own dialler. */
  const usesDialler = Effect.map(loggedUser.get, ({ gsmMode }) => isAndroid && gsmMode);
  /**
   * Calls a number in the phone's own dialler if the user prefers it, otherwise with `byService`. Resolves with whether
   * the phone already shows the call. If not, the call appears once the service pushes it.
   */
  const callPreferred = <E>(number: string | undefined, byService: Effect.Effect<boolean, E>) =>
    Effect.gen(function* () {
      if (!(yield* usesDialler)) return yield* byService;
      if (number === undefined) return yield* Effect.fail({ message: 'Cannot call non E164 target when in GSM mode' });
      yield* ActivityManager.outgoingGSMCall(number);
      return true;
    });

  return {
    dial,
    usesDialler,
    callNumber: (number: E164) =>
      callPreferred(number, Effect.as(dial({ __tpe: 'E164NumberTarget', number }, number), true)),
    callBackMissed: (taskId: TaskId, { number }: Member<typeof TaskType, 'MissedCallTask'>) => {
      const request = Effect.flatMap(mediaSource, (source) => routing.callBackMissed(taskId, source));
      return callPreferred(number, Effect.as(request, false));
    },
  };
};
export type MobileCallService = ReturnType<typeof makeMobileCallService>;
