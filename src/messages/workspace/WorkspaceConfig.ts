import { boolean, int32, optional, record, set, type Type, text, withDefault } from '../../core/Codec';
import { SkillId, WorkspaceId } from '../shared/Ids';

/** A workspace of the company, such as sales or support, in which users work on its tasks. */
export const WorkspaceConfig = record('WorkspaceConfig', {
  id: WorkspaceId,
  name: text,
  skills: set(SkillId),
  /** The number of the workspace's icon. */
  iconSetId: int32,
  active: boolean,
  /** The skill for calls that a user makes while working in this workspace. */
  outgoingCallSkill: optional(SkillId),
  autoAnswer: withDefault(boolean, false),
});
export type WorkspaceConfig = Type<typeof WorkspaceConfig>;
