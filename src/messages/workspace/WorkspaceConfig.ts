import { boolean, int32, optional, record, set, type Type, text, withDefault } from '../../core/Codec';
import { SkillId, WorkspaceId } from '../shared/Ids';

export const WorkspaceConfig = record('WorkspaceConfig', {
  id: WorkspaceId,
  name: text,
  skills: set(SkillId),
  /** The number of its icon. */
  iconSetId: int32,
  active: boolean,
  /** The skill of the calls that a user makes while working here. */
  outgoingCallSkill: optional(SkillId),
  autoAnswer: withDefault(boolean, false),
});
export type WorkspaceConfig = Type<typeof WorkspaceConfig>;
