import type { WorkspaceId } from '../shared/Ids';
import type { UserIn } from './UserIn';

export const openWorkspaceId = (where: UserIn): WorkspaceId | undefined =>
  where.__tpe === 'Workspace' && where.status?.__tpe === 'Open' ? where.workspaceId : undefined;
