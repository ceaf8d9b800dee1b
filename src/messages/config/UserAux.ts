import { boolean, duration, int32, optional, record, type Type, text, withDefault } from '../../core/Codec';
import { SkillId, UserAuxId } from '../shared/Ids';

/** An aux (auxiliary) state: something that a user does instead of working in a workspace, such as having lunch. */
export const UserAux = record('UserAux', {
  id: UserAuxId,
  label: text,
  /** The number of the state's icon. */
  iconSetId: int32,
  /** The total time that a user may spend in this state. */
  limit: optional(duration),
  hardLimit: withDefault(boolean, false),
  /** The time that a single stay in this state may take. */
  leaveLimit: optional(duration),
  active: withDefault(boolean, true),
  /** The skill for calls that a user makes while in this state. */
  outgoingCallSkill: optional(SkillId),
});
export type UserAux = Type<typeof UserAux>;
