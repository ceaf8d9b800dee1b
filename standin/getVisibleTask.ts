import type { TaskId, WorkspaceId } from '../src/messages/shared/Ids';
import type { ClientUserTask } from '../src/messages/task/ClientUserTask';
import type { UserInfo } from '../src/messages/user/UserInfo';
import type { Company } from './company/company';
import { getOrRefuse, refuse } from './reply';

/** Whether a user may see a task. Only members of a workspace see its tasks, even if the request names no workspace. */
export const canSeeTask = ({ workspaces }: UserInfo, { workspaceId }: ClientUserTask) =>
  !workspaceId || [...workspaces].some((one) => one.workspaceId === workspaceId);

/** Whether a task appears in a workspace. Tasks of the whole company have no workspace and appear in every one. */
export const isInWorkspace = ({ workspaceId }: ClientUserTask, scope: WorkspaceId | undefined) =>
  !scope || !workspaceId || workspaceId === scope;

interface TaskRequest {
  readonly company: Company;
  readonly person: UserInfo;
  readonly workspaceId?: WorkspaceId;
}
/** Returns a task. Refuses the request if the user may not see the task, or if it is not in the requested workspace. */
export const getVisibleTask = ({ company, person, workspaceId }: TaskRequest, taskId: TaskId) => {
  const task = getOrRefuse(company.tasks, taskId, 'task');
  if (!canSeeTask(person, task)) return refuse(403, 'You are not a member of the workspace');
  return isInWorkspace(task, workspaceId) ? task : refuse(404, 'No such task in this workspace');
};
