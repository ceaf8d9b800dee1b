import type { WorkspaceId } from '../shared/Ids';
import type { UserIn } from './UserIn';

export const openWorkspaceId = (userIn: UserIn): WorkspaceId | undefined =>
  userIn.__tpe === 'Workspace' && userIn.status?.__tpe === 'Open' ? userIn.workspaceId : undefined;
