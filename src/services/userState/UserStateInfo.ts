import type { UserAux } from '../../messages/config/UserAux';
import type { SkillId } from '../../messages/shared/Ids';
import type { WorkspaceConfig } from '../../messages/workspace/WorkspaceConfig';
import type { WorkspaceStatus } from '../../messages/workspace/WorkspaceStatus';

interface StateInfoFields {
  readonly name: string;
  readonly iconSetId: number;
  readonly skills: ReadonlySet<SkillId>;
  /** In milliseconds: the time left if a limit applies (negative once exceeded), otherwise the time spent. */
  readonly duration: number;
  /** Skills that were set for this user and replace `skills`. */
  readonly overriddenSkills?: ReadonlySet<SkillId>;
  /** Calls cannot be transferred to marked users. So far, the app only removes marks and never sets any. */
  readonly marked: boolean;
}

/** A state that a user is in or can choose, as screens show it. */
export type UserStateInfo =
  | (StateInfoFields & { readonly __tpe: 'AuxStateInfo'; readonly aux: UserAux })
  | (StateInfoFields & {
      readonly __tpe: 'WorkspaceStateInfo';
      readonly workspace: WorkspaceConfig;
      readonly status: WorkspaceStatus;
    });
