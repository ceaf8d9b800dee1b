import type { UserAux } from '../../messages/config/UserAux';
import type { SkillId } from '../../messages/shared/Ids';
import type { QvColor } from '../../messages/shared/QvColor';
import type { WorkspaceConfig } from '../../messages/workspace/WorkspaceConfig';
import type { WorkspaceStatus } from '../../messages/workspace/WorkspaceStatus';
import type { UserStateInfo } from './UserStateInfo';

const none: ReadonlySet<SkillId> = new Set();
type UserFields = Pick<UserStateInfo, 'overriddenSkills' | 'marked'>;

/** `currentStayMs` is how long the user has been in the state. Without it, the limit for a single stay is ignored. */
export const auxInfo = (aux: UserAux, usage: number, userFields: UserFields, currentStayMs?: number): UserStateInfo => {
  const { label: name, iconSetId, limit, leaveLimit } = aux;
  const stayTimeLeft = currentStayMs === undefined || leaveLimit === undefined ? undefined : leaveLimit - currentStayMs;
  const duration = stayTimeLeft ?? (limit === undefined ? usage : limit - usage);
  return { __tpe: 'AuxStateInfo', aux, name, iconSetId, skills: none, duration, ...userFields };
};

export const workspaceInfo = (
  workspace: WorkspaceConfig,
  duration: number,
  userFields: UserFields,
  status: WorkspaceStatus = { __tpe: 'Initializing' },
): UserStateInfo => {
  const { name, iconSetId, skills } = workspace;
  return { __tpe: 'WorkspaceStateInfo', workspace, status, name, iconSetId, skills, duration, ...userFields };
};

export const hasLimit = (info: UserStateInfo): boolean =>
  info.__tpe === 'AuxStateInfo' && (info.aux.limit ?? info.aux.leaveLimit) !== undefined;

export const colour = (info: UserStateInfo): QvColor => {
  if (!hasLimit(info)) return 'green';
  return info.duration < 0 ? 'red' : 'orange';
};
