import type { TaskId, WorkspaceId } from '../src/messages/shared/Ids';
import type { ClientUserTask } from '../src/messages/task/ClientUserTask';
import type { UserInfo } from '../src/messages/user/UserInfo';
import type { Company } from './company/company';
import { known, refuse } from './reply';

/** The tasks of a workspace are for its members, in whatever way somebody comes by them. */
export const maySee = ({ workspaces }: UserInfo, { workspaceId }: ClientUserTask) =>
  !workspaceId || [...workspaces].some((one) => one.workspaceId === workspaceId);

/** A workspace has its own tasks and those of the whole company. */
export const isIn = ({ workspaceId }: ClientUserTask, scope: WorkspaceId | undefined) =>
  !scope || !workspaceId || workspaceId === scope;

interface Asked {
  readonly company: Company;
  readonly person: UserInfo;
  readonly workspaceId?: WorkspaceId;
}
/** The task that a request names, if it is for who asks. */
export const taskOf = ({ company, person, workspaceId }: Asked, taskId: TaskId) => {
  const task = known(company.tasks, taskId, 'task');
  if (!maySee(person, task)) return refuse(403, 'The workspace is for others');
  return isIn(task, workspaceId) ? task : refuse(404, 'No such task in this workspace');
};
