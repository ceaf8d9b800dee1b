import { family, instant, optional, type Type } from '../../core/Codec';
import { UserAuxId, WorkspaceId } from '../shared/Ids';
import { WorkspaceStatus } from '../workspace/WorkspaceStatus';

/** Where a user is: at work in a workspace, or in an aux state. */
export const UserIn = family('UserIn', {
  Workspace: { workspaceId: WorkspaceId, since: instant, status: optional(WorkspaceStatus) },
  Aux: { auxId: UserAuxId, since: instant },
});
export type UserIn = Type<typeof UserIn>;
