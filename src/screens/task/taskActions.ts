import { confirmByPush } from '../../core/confirmByPush';
import { Logger } from '../../core/Logger';
import type { RequestFailure } from '../../core/RequestFailure';
import { waitUntil } from '../../core/SourceRef';
import { Effect } from '../../effect';
import type { HashTagId, UserId } from '../../messages/shared/Ids';
import * as TaskRequestOwnerSyntax from '../../messages/shared/TaskRequestOwnerSyntax';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import * as TaskAssigneeSyntax from '../../messages/task/TaskAssigneeSyntax';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import type { MainScreenState } from '../../session/MainScreenState';
import type { Session } from '../../session/Session';
import { findKnownTask } from '../../session/task/OpenTasks';
import { runOrNotify } from '../../ui/components/runOrNotify';
import { type ContextMenuOption, openTaskOnly } from '../../ui/components/task/ContextMenu';
import type { Action } from '../../ui/framework/component';
import { Labels } from '../../ui/labels/Labels';
import { markAllRead } from '../messenger/conversation';
import { openNewTaskForm } from './openTaskForm';

const actionsForType = (
  { tpe }: ClientUserTask,
  assignmentActions: readonly ContextMenuOption[],
): readonly ContextMenuOption[] => {
  switch (tpe.__tpe) {
    case 'CallSessionTask':
      return ['FollowUp'];
    case 'SMSTask':
      return ['FollowUp', ...assignmentActions];
    case 'ChatTask':
      return [
        'FollowUp',
        ...assignmentActions,
        ...(tpe.tpe.__tpe === 'MessengerChat' ? (['MarkAllRead'] as const) : []),
      ];
    case 'MissedCallTask':
      return ['Call', 'FollowUp', ...assignmentActions];
    default:
      return ['FollowUp', 'Edit', ...assignmentActions];
  }
};

/** Returns the actions that the user can take on a task, in the order of the task's menu. */
export const taskActions = (task: ClientUserTask, userId: UserId): readonly ContextMenuOption[] => {
  const assigneeId = TaskAssigneeSyntax.assignedUser(task.assignee);
  const options = actionsForType(task, assigneeId ? (assigneeId === userId ? ['OfferToOthers'] : []) : ['AssignToMe']);
  return task.result ? options.filter((option) => !openTaskOnly.has(option)) : options;
};

const findFullName = ({ userAuxTeam }: MainScreenState, userId: UserId | undefined) => {
  const user = userId && userAuxTeam.users.get(userId);
  return user && UserInfoSyntax.fullName(user);
};

/** Names the task in a notice, because the user may be looking at another task by then. */
const aboutTask = (task: ClientUserTask) => ({ title: Labels.taskTitle(task) });

/**
 * Sends a request that changes a task, and waits until the change is pushed or the task is reloaded. If a colleague has
 * changed the task first, shows the notice from `conflictText` instead of failing.
 */
const sendTaskChange = (
  { state, openTasks, notices, untilOutcomeKnown, runtime }: Session,
  { id: taskId, workspaceId }: ClientUserTask,
  request: Effect.Effect<void, RequestFailure>,
  isChangeDone: (task: ClientUserTask) => boolean,
  conflictText: (task: ClientUserTask) => string | undefined,
) => {
  const refresh = openTasks.refresh(taskId);
  const isDoneInState = (main: MainScreenState) => {
    const task = findKnownTask(main, taskId);
    return task !== undefined && isChangeDone(task);
  };
  const untilDoneInState = waitUntil(state.source, isDoneInState);
  const confirmedRequest = confirmByPush(request, state.source, untilOutcomeKnown, isDoneInState);
  const requestTask = Effect.orElseSucceed(runtime.routing.task.taskDetails(workspaceId, [taskId]), () => []);
  /** Requests the task if necessary, because the state may have dropped it after its screen was closed. */
  const loadLatestTask = Effect.flatMap(refresh, (task) =>
    task ? Effect.succeed(task) : Effect.map(requestTask, ([found]) => found),
  );
  return Effect.catch(Effect.tap(confirmedRequest, Effect.raceFirst(untilDoneInState, refresh)), (failure) =>
    failure.reason === 'Overtaken' || failure.reason === 'Unanswered'
      ? Effect.flatMap(loadLatestTask, (task) => {
          const text = task && failure.reason === 'Overtaken' && conflictText(task);
          if (text) return notices.showNotice(text, aboutTask(task));
          return task && isChangeDone(task) ? Effect.void : Effect.fail(failure);
        })
      : Effect.fail(failure),
  );
};

/** Says that a task is closed and, if known from a notification, who closed it. Undefined for an open task. */
export const closedText = (state: MainScreenState, { id, result }: ClientUserTask): string | undefined => {
  const closing = state.taskNotifications.notifications
    .map(({ tpe }) => tpe)
    .find((tpe) => tpe.taskId === id && tpe.__tpe === 'TaskUpdated' && tpe.update.__tpe === 'CloseTask');
  const by = closing?.__tpe === 'TaskUpdated' ? TaskRequestOwnerSyntax.userId(closing.by) : undefined;
  const name = findFullName(state, by);
  return result && (name ? Labels.task.closedBy(name) : Labels.task.isClosed);
};

/** Closes a task. Resolves with true if the task is closed afterwards, even if a colleague has closed it first. */
export const completeTask = (
  session: Session,
  taskToClose: ClientUserTask,
  hashTags: Iterable<HashTagId> = [],
  logMessage = 'Unable to complete task',
) => {
  const body = {
    hashTags: new Set([...hashTags].map((hashTagId) => ({ __tpe: 'SimpleHashTag', hashTagId }) as const)),
  };
  const request = session.runtime.routing.task.completeTask(taskToClose.workspaceId, taskToClose.id, body);
  return runOrNotify(
    session,
    sendTaskChange(
      session,
      taskToClose,
      request,
      ({ result }) => result !== undefined,
      (task) => closedText(session.state.now(), task),
    ),
    Labels.notDone.closeTask,
    logMessage,
    Logger.warn,
    aboutTask(taskToClose),
  );
};

/** Runs the action that the user chose in the menu of a task. */
export const onTaskAction =
  (session: Session, task: ClientUserTask) =>
  (option: ContextMenuOption): Action => {
    const { id: taskId, tpe } = task;
    const { due } = task.due;
    const { calls, runtime } = session;
    const { navigator, routing, callService } = runtime;
    switch (option) {
      case 'AssignToMe':
        return runOrNotify(
          session,
          sendTaskChange(
            session,
            task,
            routing.task.assign(taskId, due),
            ({ assignee }) => TaskAssigneeSyntax.assignedUser(assignee) === session.userId,
            ({ assignee }) => {
              const holder = TaskAssigneeSyntax.assignedUser(assignee);
              if (!holder || holder === session.userId) return undefined;
              return Labels.task.takenBy(findFullName(session.state.now(), holder) ?? Labels.task.somebodyElse);
            },
          ),
          Labels.notDone.assignTask,
          'Unable to assign or offer task',
          Logger.warn,
          aboutTask(task),
        );
      case 'OfferToOthers':
        return runOrNotify(
          session,
          sendTaskChange(
            session,
            task,
            routing.task.offer(taskId, due),
            ({ assignee }) => assignee.__tpe === 'Offered',
            () => undefined,
          ),
          Labels.notDone.offerTask,
          'Unable to assign or offer task',
          Logger.warn,
          aboutTask(task),
        );
      case 'Edit':
        return navigator.push({ __tpe: 'TaskEdit', taskId });
      case 'FollowUp':
        return openNewTaskForm(navigator, { followUpOf: { taskId, due } });
      case 'Call':
        return tpe.__tpe === 'MissedCallTask'
          ? runOrNotify(
              session,
              calls.dialReliably(
                TaskRequestOwnerSyntax.contactId(task.owner) ?? taskId,
                callService.callBackMissed(taskId, tpe),
              ),
              Labels.notDone.call,
              'Unable to call back',
            )
          : Effect.void;
      case 'MarkAllRead':
        return markAllRead(session, taskId);
      case 'Subscribe':
      case 'Unsubscribe':
        return runOrNotify(
          session,
          routing.task.subscribe(taskId, due, option === 'Subscribe'),
          Labels.notDone.subscribe,
          'Unable to handle subscribe action for task',
          Logger.warn,
        );
    }
  };
