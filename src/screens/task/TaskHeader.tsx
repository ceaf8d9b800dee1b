import type { ReactNode } from 'react';
import { useContext } from 'react';
import type { TaskId } from '../../messages/shared/Ids';
import * as TaskStateSyntax from '../../session/task/TaskStateSyntax';
import { MainScreenNavBar, NavBarTitle } from '../../ui/components/navBar/MainScreenNavBar';
import { ContextMenu } from '../../ui/components/task/ContextMenu';
import { CurrentSession, useSessionState } from '../../ui/framework/useSessionState';
import { Labels } from '../../ui/labels/Labels';
import { onTaskAction, taskActions } from './taskActions';

interface Props {
  readonly taskId: TaskId;
  readonly children: ReactNode;
}
const useTask = (taskId: TaskId) => useSessionState(({ tasks }) => TaskStateSyntax.findTask(tasks, taskId));

/** The navigation bar of a task and of its comments. `children` are the buttons after the title. */
export const TaskHeader = ({ taskId, children }: Props) => {
  const task = useTask(taskId);
  return (
    <MainScreenNavBar leading="back">
      <NavBarTitle>{task ? Labels.taskTitle(task) : ''}</NavBarTitle>
      {children}
    </MainScreenNavBar>
  );
};

/** The menu with the actions for a task, such as "Edit". */
export const TaskMenu = ({ taskId }: Pick<Props, 'taskId'>) => {
  const session = useContext(CurrentSession);
  const task = useTask(taskId);
  const options = task ? taskActions(task, session.userId) : [];
  return task && options.length > 0 ? (
    <ContextMenu options={options} signal={({ option }) => onTaskAction(session, task)(option)} />
  ) : null;
};
