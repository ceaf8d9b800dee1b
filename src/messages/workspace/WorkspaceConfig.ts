import { boolean, int32, optional, record, set, type Type, text, withDefault } from '../../core/Codec';
import { SkillId, WorkspaceId } from '../shared/Ids';

/** A workspace, such as sales or support, with its own tasks. A user works in one workspace at a time. */
export const WorkspaceConfig = record('WorkspaceConfig', {
  id: WorkspaceId,
  name: text,
  skills: set(SkillId),
  /** The number of the workspace's icon, see `Icons.byKey`. */
  iconSetId: int32,
  active: boolean,
  /** The skill assigned to calls that a user makes while working in this workspace. */
  outgoingCallSkill: optional(SkillId),
  autoAnswer: withDefault(boolean, false),
});
export type WorkspaceConfig = Type<typeof WorkspaceConfig>;
