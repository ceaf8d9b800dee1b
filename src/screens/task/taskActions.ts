import { Logger } from '../../core/Logger';
import type { RequestFailure } from '../../core/RequestFailure';
import { Effect } from '../../effect';
import type { HashTagId, TaskId, UserId } from '../../messages/shared/Ids';
import * as TaskRequestOwnerSyntax from '../../messages/shared/TaskRequestOwnerSyntax';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import * as TaskAssigneeSyntax from '../../messages/task/TaskAssigneeSyntax';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import type { MainScreenState } from '../../session/MainScreenState';
import type { Session } from '../../session/Session';
import { type ContextMenuOption, openTaskOnly } from '../../ui/components/ContextMenu';
import { orTell } from '../../ui/components/orTell';
import type { Action } from '../../ui/framework/component';
import { Labels } from '../../ui/labels/Labels';
import { markAllRead } from '../messenger/conversation';
import { newTask } from './openTaskForm';

const offered = ({ tpe }: ClientUserTask, handOver: readonly ContextMenuOption[]): readonly ContextMenuOption[] => {
  switch (tpe.__tpe) {
    case 'CallSessionTask':
      return ['FollowUp'];
    case 'SMSTask':
      return ['FollowUp', ...handOver];
    case 'ChatTask':
      return ['FollowUp', ...handOver, ...(tpe.tpe.__tpe === 'MessengerChat' ? (['MarkAllRead'] as const) : [])];
    case 'MissedCallTask':
      return ['Call', 'FollowUp', ...handOver];
    default:
      return ['FollowUp', 'Edit', ...handOver];
  }
};

/** What a user can do with a task now, in the order of its menu. */
export const taskActions = (task: ClientUserTask, userId: UserId): readonly ContextMenuOption[] => {
  const holder = TaskAssigneeSyntax.assignedUser(task.assignee);
  const options = offered(task, holder ? (holder === userId ? ['OfferToOthers'] : []) : ['AssignToMe']);
  return task.result ? options.filter((option) => !openTaskOnly.has(option)) : options;
};

const nameOf = ({ userAuxTeam }: MainScreenState, userId: UserId | undefined) => {
  const user = userId && userAuxTeam.users.get(userId);
  return user ? UserInfoSyntax.fullName(user) : Labels.task.somebodyElse;
};

/**
 * Lets the task show what has come of a request. If it was refused because somebody else was quicker, the user is told
 * who that was, and nothing is left to do. Nor is there if it was done already, for which `quicker` yields no words.
 */
const settle = (
  session: Session,
  taskId: TaskId,
  request: Effect.Effect<void, RequestFailure>,
  quicker: (task: ClientUserTask) => string | undefined,
) => {
  const refresh = session.openTasks.refresh(taskId);
  return Effect.catch(Effect.tap(request, refresh), (failure) =>
    failure.reason === 'Overtaken'
      ? Effect.flatMap(refresh, (task) => {
          const text = task && quicker(task);
          if (text === undefined) return Effect.fail(failure);
          return text === '' ? Effect.void : session.notices.tell(text);
        })
      : Effect.fail(failure),
  );
};

/** Says who has closed a task, which stands only in the notification about it. */
export const closedText = (state: MainScreenState, { id, result }: ClientUserTask): string | undefined => {
  const closing = state.taskNotifications.notifications
    .map(({ tpe }) => tpe)
    .find((tpe) => tpe.taskId === id && tpe.__tpe === 'TaskUpdated' && tpe.update.__tpe === 'CloseTask');
  const by = closing?.__tpe === 'TaskUpdated' ? TaskRequestOwnerSyntax.userId(closing.by) : undefined;
  return result && Labels.task.closedBy(nameOf(state, by));
};

/** Yields whether the task is closed now, whoever has done it. */
export const completeTask = (
  session: Session,
  { id, workspaceId }: ClientUserTask,
  hashTags: Iterable<HashTagId> = [],
  logged = 'Unable to complete task',
) => {
  const body = {
    hashTags: new Set([...hashTags].map((hashTagId) => ({ __tpe: 'SimpleHashTag', hashTagId }) as const)),
  };
  const request = session.runtime.routing.task.completeTask(workspaceId, id, body);
  return orTell(
    session,
    settle(session, id, request, (task) => closedText(session.state.now(), task)),
    Labels.notDone.closeTask,
    logged,
    Logger.warn,
  );
};

/** Carries out what was chosen in the menu of a task. */
export const onTaskAction =
  (session: Session, task: ClientUserTask) =>
  (option: ContextMenuOption): Action => {
    const { id: taskId, tpe } = task;
    const { due } = task.due;
    const { calls, runtime } = session;
    const { navigator, routing, callService } = runtime;
    switch (option) {
      case 'AssignToMe':
        return orTell(
          session,
          settle(session, taskId, routing.task.assign(taskId, due), ({ assignee }) => {
            const holder = TaskAssigneeSyntax.assignedUser(assignee);
            if (holder === session.userId) return '';
            return holder && Labels.task.takenBy(nameOf(session.state.now(), holder));
          }),
          Labels.notDone.assignTask,
          'Unable to assign or offer task',
          Logger.warn,
        );
      case 'OfferToOthers':
        return orTell(
          session,
          settle(session, taskId, routing.task.offer(taskId, due), ({ assignee }) =>
            assignee.__tpe === 'Offered' ? '' : undefined,
          ),
          Labels.notDone.offerTask,
          'Unable to assign or offer task',
          Logger.warn,
        );
      case 'Edit':
        return navigator.push({ __tpe: 'TaskEdit', taskId });
      case 'FollowUp':
        return newTask(navigator, { followUpOf: { taskId, due } });
      case 'Call':
        return tpe.__tpe === 'MissedCallTask'
          ? orTell(
              session,
              calls.orBegun(callService.callBackMissed(taskId, tpe)),
              Labels.notDone.call,
              'Unable to call back',
            )
          : Effect.void;
      case 'MarkAllRead':
        return markAllRead(session, taskId);
      case 'Subscribe':
      case 'Unsubscribe':
        return orTell(
          session,
          routing.task.subscribe(taskId, due, option === 'Subscribe'),
          Labels.notDone.subscribe,
          'Unable to handle subscribe action for task',
          Logger.warn,
        );
    }
  };
