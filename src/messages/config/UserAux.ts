import { boolean, duration, int32, optional, record, type Type, text, withDefault } from '../../core/Codec';
import { SkillId, UserAuxId } from '../shared/Ids';

/** What a user can be doing instead of working in a workspace, such as having lunch. */
export const UserAux = record('UserAux', {
  id: UserAuxId,
  label: text,
  /** The number of its icon. */
  iconSetId: int32,
  /** The time allowed in total. */
  limit: optional(duration),
  hardLimit: withDefault(boolean, false),
  /** The time allowed at one go. */
  leaveLimit: optional(duration),
  active: withDefault(boolean, true),
  /** The skill of the calls that a user makes meanwhile. */
  outgoingCallSkill: optional(SkillId),
});
export type UserAux = Type<typeof UserAux>;
