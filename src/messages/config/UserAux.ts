import { boolean, duration, int32, optional, record, type Type, text, withDefault } from '../../core/Codec';
import { SkillId, UserAuxId } from '../shared/Ids';

/** An aux (auxiliary) state: a reason for not working in any workspace, such as lunch. */
export const UserAux = record('UserAux', {
  id: UserAuxId,
  label: text,
  /** The number of the state's icon, see `Icons.byKey`. */
  iconSetId: int32,
  /** The total time that a user may spend in this state. */
  limit: optional(duration),
  hardLimit: withDefault(boolean, false),
  /** The maximum length of a single stay in this state. */
  leaveLimit: optional(duration),
  active: withDefault(boolean, true),
  /** The skill assigned to calls that a user makes while in this state. */
  outgoingCallSkill: optional(SkillId),
});
export type UserAux = Type<typeof UserAux>;
