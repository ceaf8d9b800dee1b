import type { UserAux } from '../../messages/config/UserAux';
import type { SkillId } from '../../messages/shared/Ids';
import type { WorkspaceConfig } from '../../messages/workspace/WorkspaceConfig';
import type { WorkspaceStatus } from '../../messages/workspace/WorkspaceStatus';

interface Common {
  readonly name: string;
  readonly iconSetId: number;
  readonly skills: ReadonlySet<SkillId>;
  /** The time left where it is limited, below zero once that is exceeded; otherwise the time spent. */
  readonly duration: number;
  /** The skills that count for the user in place of these. */
  readonly overriddenSkills?: ReadonlySet<SkillId>;
  readonly marked: boolean;
}

/** One state that a user is in, or could be in, as screens show it. */
export type UserStateInfo =
  | (Common & { readonly __tpe: 'AuxStateInfo'; readonly aux: UserAux })
  | (Common & {
      readonly __tpe: 'WorkspaceStateInfo';
      readonly workspace: WorkspaceConfig;
      readonly status: WorkspaceStatus;
    });
