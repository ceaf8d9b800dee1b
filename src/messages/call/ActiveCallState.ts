import {
  boolean,
  int32,
  int64,
  optional,
  record,
  set,
  type Type,
  taggedUnion,
  text,
  tuple,
  withDefault,
} from '../../core/Codec';
import { CallSessionId, SkillId, UserId } from '../shared/Ids';
import { CallEndPoint } from './CallEndPoint';
import { FullCallInfo } from './FullCallInfo';

/** Whether a user is on the phone. */
export const UserOffHook = record('UserOffHook', { userId: UserId, offHook: boolean });
export type UserOffHook = Type<typeof UserOffHook>;

/** Pushed when the app connects, when a call changes, and when users start or end their calls. */
export const ActiveCallState = taggedUnion('ActiveCallState', {
  SimpleCall: {
    sessionId: CallSessionId,
    ringing: int32,
    connected: optional(int32),
    held: optional(tuple(int32, boolean)),
    outgoing: boolean,
    skills: set(SkillId),
    otherParty: CallEndPoint,
    transferredTo: optional(CallEndPoint),
    remoteTransfer: withDefault(boolean, false),
    transferredFrom: optional(CallEndPoint),
    released: boolean,
    externalId: optional(text),
  },
  UserOffHook,
  ActiveCallInfo: {
    sessionId: CallSessionId,
    localParty: CallEndPoint,
    localPartyLeg: text,
    otherParty: CallEndPoint,
    outgoing: boolean,
    ringing: int64,
    connected: optional(int64),
    held: optional(int64),
    released: boolean,
    skills: set(SkillId),
    transferredFrom: optional(CallEndPoint),
    transferredTo: optional(CallEndPoint),
    remoteTransfer: boolean,
    externalId: optional(text),
  },
  /** All users who are in a call on their mobile phone. */
  MobileOffHooks: { offHookUsers: set(UserId) },
  InitialUsersOfHook: { offHook: set(UserId) },
  FullCallInfo,
});
export type ActiveCallState = Type<typeof ActiveCallState>;
