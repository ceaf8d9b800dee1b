import { instant, optional, type Type, taggedUnion } from '../../core/Codec';
import { UserAuxId, WorkspaceId } from '../shared/Ids';
import { WorkspaceStatus } from '../workspace/WorkspaceStatus';

/** The state that a user is in: working in a workspace, or in an aux state such as lunch. */
export const UserIn = taggedUnion('UserIn', {
  Workspace: { workspaceId: WorkspaceId, since: instant, status: optional(WorkspaceStatus) },
  Aux: { auxId: UserAuxId, since: instant },
});
export type UserIn = Type<typeof UserIn>;
