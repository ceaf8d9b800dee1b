import type { ReactNode } from 'react';
import { useContext } from 'react';
import type { TaskId } from '../../messages/shared/Ids';
import * as TaskStateSyntax from '../../session/task/TaskStateSyntax';
import { ContextMenu } from '../../ui/components/ContextMenu';
import { MainScreenNavBar, NavBarTitle } from '../../ui/components/MainScreenNavBar';
import { CurrentSession, useSessionState } from '../../ui/framework/useSessionState';
import { Labels } from '../../ui/labels/Labels';
import { onTaskAction, taskActions } from './taskActions';

interface Props {
  readonly taskId: TaskId;
  readonly children: ReactNode;
}
const useTask = (taskId: TaskId) => useSessionState(({ tasks }) => TaskStateSyntax.findTask(tasks, taskId));

/** The title of a task, and what stands behind it. */
export const TaskHeader = ({ taskId, children }: Props) => {
  const task = useTask(taskId);
  return (
    <MainScreenNavBar leading="back">
      <NavBarTitle>{task ? Labels.taskTitle(task) : ''}</NavBarTitle>
      {children}
    </MainScreenNavBar>
  );
};

/** What can be done with a task. */
export const TaskMenu = ({ taskId }: Pick<Props, 'taskId'>) => {
  const session = useContext(CurrentSession);
  const task = useTask(taskId);
  const options = task ? taskActions(task, session.userId) : [];
  return task && options.length > 0 ? (
    <ContextMenu options={options} signal={({ option }) => onTaskAction(session, task)(option)} />
  ) : null;
};
