import { change, changeIn } from '../../core/change';
import { Logger } from '../../core/Logger';
import type { RequestFailure } from '../../core/RequestFailure';
import { Effect } from '../../effect';
import type { FileId, WorkspaceId } from '../../messages/shared/Ids';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import { diffTask } from '../../messages/task/TaskUtil';
import { type Route, showsSame } from '../../services/navigation/Route';
import type { Session } from '../../session/Session';
import type { TaskFormState } from '../../session/TaskFormState';
import * as TaskFormSyntax from '../../session/TaskFormSyntax';
import * as TaskStateSyntax from '../../session/TaskStateSyntax';
import { orTell } from '../../ui/components/orTell';
import { Labels } from '../../ui/labels/Labels';
import { sendTaskFiles } from './taskFiles';

export type FormRoute = Route<'TaskAdd' | 'TaskEdit'>;

/** The files whose content the service waits for, by their place in the task. */
type Awaited = ReadonlyMap<number, FileId>;

/** Sends the task, then starts with its new files. Yields the task as it was stored. */
const store = (session: Session, route: FormRoute, form: TaskFormState, finished: ClientUserTask) => {
  const { runtime, state } = session;
  const { createTask, editTask, taskDetails } = runtime.routing.task;
  const { taskId } = route;
  const { addressBook, tasks } = state.now();
  const { addressBookId } = addressBook;
  const picked = new Map(form.files.map((file) => [file.content.fileId, file.picked]));

  /** What has come of a request without an answer shows in the task itself. */
  const look = (workspaceId: WorkspaceId | undefined, failure: RequestFailure) =>
    Effect.flatMap(taskDetails(workspaceId, [taskId]), ([task]) =>
      task ? Effect.succeed(task) : Effect.fail(failure),
    );
  const newFiles = (sent: ClientUserTask, stored: ClientUserTask): Awaited =>
    new Map(
      stored.files
        .map(({ fileId }, index) => [index, fileId] as const)
        .filter(([index]) => sent.files[index] && picked.get(sent.files[index].fileId)),
    );
  const upload = (task: ClientUserTask, sent: ClientUserTask, awaited: Awaited) =>
    sendTaskFiles(
      session,
      task,
      [...awaited].flatMap(([index, fileId]) => {
        const file = sent.files[index] && picked.get(sent.files[index].fileId);
        if (!file) Logger.warn(`File at position ${index} not found`);
        return file ? [[fileId, file] as const] : [];
      }),
    );

  const edit = (workspaceId: WorkspaceId | undefined, before: ClientUserTask, sent: ClientUserTask) =>
    Effect.gen(function* () {
      const updates = diffTask(before, sent, addressBookId);
      if (updates.length === 0) return new Map<number, FileId>();
      return yield* Effect.catch(editTask(workspaceId, taskId, updates), (failure) =>
        Effect.gen(function* () {
          const now = failure.reason === 'Unanswered' && (yield* look(workspaceId, failure));
          return now && TaskFormSyntax.isStored(updates, sent, now, addressBookId)
            ? newFiles(sent, now)
            : yield* Effect.fail(failure);
        }),
      );
    });

  return Effect.gen(function* () {
    if (form.edited) {
      const now = TaskStateSyntax.findTask(tasks, taskId) ?? form.edited;
      const sent = TaskFormSyntax.withOthersFiles(form.edited, finished, now);
      const awaited = yield* edit(form.edited.workspaceId, form.edited, sent);
      yield* upload(form.edited, sent, awaited);
      yield* session.openTasks.refresh(taskId);
      return form.edited;
    }
    const workspaceId = yield* runtime.userStates.activeWorkspace;
    const followed = route.__tpe === 'TaskAdd' && route.followUpOf;
    const request = createTask(workspaceId, { task: finished, linked: followed ? [followed.taskId] : [] });
    const created = yield* Effect.catch(request, (failure) =>
      failure.reason === 'Unanswered' || failure.reason === 'Overtaken'
        ? look(workspaceId, failure)
        : Effect.fail(failure),
    );
    // An earlier try may have made it, without what was changed since.
    const later = form.tried && (yield* edit(created.workspaceId, form.tried, finished));
    yield* upload(created, finished, later?.size ? later : newFiles(finished, created));
    return created;
  });
};

/** The task takes the place of the form in which it was made. One that was edited lies below it. */
const leaveForm = ({ runtime, state }: Session, route: FormRoute, { id: taskId, workspaceId }: ClientUserTask) =>
  Effect.suspend(() => {
    const { navigator } = runtime;
    const isForm = (shown: Route) => showsSame(shown, route);
    const shown = state.now().navigationState.at(-1);
    return route.__tpe === 'TaskAdd' && shown && isForm(shown)
      ? navigator.replace(isForm, { __tpe: 'TaskDetail', taskId, ...(workspaceId && { workspaceId }) })
      : navigator.close(isForm);
  });

/** Stores what the form holds. A second press of a new task's form makes no second task. */
export const submitTask = (session: Session, route: FormRoute) =>
  Effect.gen(function* () {
    const { state, userId } = session;
    const { tasks, addressBook, userAuxTeam } = yield* state.get;
    const { taskId } = route;
    const form = tasks.forms.get(taskId);
    if (!form || form.progress) return;
    const changeForm = (
      changes: Partial<Pick<TaskFormState, 'tried'>> & { readonly progress?: TaskFormState['progress'] | undefined },
    ) =>
      state.update((held) =>
        changeIn(held, 'tasks', (now) => TaskStateSyntax.changeForm(now, (open) => change(open, changes), taskId)),
      );

    const { addressBookId } = addressBook;
    const finished = TaskFormSyntax.finishedTask(form, { taskId, userId, addressBookId, users: userAuxTeam.users });
    let stored = finished;
    const request = Effect.map(store(session, route, form, finished), (task) => {
      stored = task;
    });
    const logged = form.edited ? 'Unable to update task' : 'Unable to store task';
    yield* changeForm({ progress: 'Saving' });
    const saved = yield* Effect.ensuring(
      orTell(session, request, Labels.notDone.task, logged),
      changeForm({ progress: undefined }),
    );
    if (!saved) return yield* changeForm({ tried: form.tried ?? finished });
    yield* changeForm({ progress: 'Saved' });
    yield* Effect.yieldNow; // until nobody asks any more whether to leave it
    yield* leaveForm(session, route, stored);
  });
