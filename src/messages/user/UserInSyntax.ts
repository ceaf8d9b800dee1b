import type { UserAuxId, WorkspaceId } from '../shared/Ids';
import type { UserIn } from './UserIn';

export const isInAux = (where: UserIn, auxId: UserAuxId): boolean => where.__tpe === 'Aux' && where.auxId === auxId;

export const isInWorkspace = (where: UserIn, workspaceId: WorkspaceId): boolean =>
  where.__tpe === 'Workspace' && where.workspaceId === workspaceId;

export const openWorkspaceId = (where: UserIn): WorkspaceId | undefined =>
  where.__tpe === 'Workspace' && where.status?.__tpe === 'Open' ? where.workspaceId : undefined;
