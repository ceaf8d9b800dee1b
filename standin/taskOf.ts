import type { TaskId, WorkspaceId } from '../src/messages/shared/Ids';
import type { ClientUserTask } from '../src/messages/task/ClientUserTask';
import type { UserInfo } from '../src/messages/user/UserInfo';
import type { Company } from './company/company';
import { known, refuse } from './reply';

/**
 * Whether a user may see a task. Tasks of a workspace are only for its members, even if the path names no workspace.
 */
export const maySee = ({ workspaces }: UserInfo, { workspaceId }: ClientUserTask) =>
  !workspaceId || [...workspaces].some((one) => one.workspaceId === workspaceId);

/** Whether a task appears in a workspace. Tasks without a workspace belong to the whole company, and appear in all. */
export const isIn = ({ workspaceId }: ClientUserTask, scope: WorkspaceId | undefined) =>
  !scope || !workspaceId || workspaceId === scope;

interface Asked {
  readonly company: Company;
  readonly person: UserInfo;
  readonly workspaceId?: WorkspaceId;
}
/** Returns the requested task, or refuses the request if the user may not see the task. */
export const taskOf = ({ company, person, workspaceId }: Asked, taskId: TaskId) => {
  const task = known(company.tasks, taskId, 'task');
  if (!maySee(person, task)) return refuse(403, 'The workspace is for others');
  return isIn(task, workspaceId) ? task : refuse(404, 'No such task in this workspace');
};
