import { change } from '../../core/change';
import { confirmByPolling } from '../../core/confirmByPolling';
import { isDeepEqual } from '../../core/isDeepEqual';
import { Logger } from '../../core/Logger';
import type { RequestFailure } from '../../core/RequestFailure';
import { catchAndLogFailure } from '../../core/work';
import { Effect, Result } from '../../effect';
import type { FileId } from '../../messages/shared/Ids';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import { diffTask } from '../../messages/task/TaskUtil';
import type { PickedFile } from '../../platform/PickedFile';
import { matchesRoute, type Route } from '../../services/navigation/Route';
import * as MainScreenStateSyntax from '../../session/MainScreenStateSyntax';
import type { Session } from '../../session/Session';
import type { TaskFormState } from '../../session/task/TaskFormState';
import * as TaskFormSyntax from '../../session/task/TaskFormSyntax';
import * as TaskStateSyntax from '../../session/task/TaskStateSyntax';
import { notifyFailure } from '../../ui/components/runOrNotify';
import { Labels } from '../../ui/labels/Labels';
import { type ExpectedUploads, uploadTaskFiles } from './taskFiles';

type FormRoute = Route<'TaskAdd' | 'TaskEdit'>;

type PickedFiles = ReadonlyMap<FileId, PickedFile>;

const signedOut: RequestFailure = { reason: 'SignedOut', message: 'The user has signed out' };

/** Finds the files to upload by their position, because the server gives new ids to files that it does not have yet. */
const findNewFiles = (picked: PickedFiles, sent: ClientUserTask, { files }: ClientUserTask): ExpectedUploads =>
  new Map(
    files
      .map(({ fileId }, position) => [position, fileId] as const)
      .filter(([position]) => sent.files[position] && picked.has(sent.files[position].fileId)),
  );

/** Requests the current version of a task from the server. */
const requestStoredTask = ({ runtime }: Session, { id, workspaceId }: ClientUserTask) =>
  Effect.map(runtime.routing.task.taskDetails(workspaceId, [id]), ([task]) => task);

/**
 * Sends the differences between a task and all its earlier versions, because the server may have stored any of them.
 * Resolves with the files to upload.
 */
const sendChanges = (
  session: Session,
  versions: readonly ClientUserTask[],
  after: ClientUserTask,
  picked: PickedFiles,
) =>
  Effect.suspend(() => {
    const { addressBookId } = session.state.now().addressBook;
    const differences = versions.flatMap((before) => diffTask(before, after, addressBookId));
    const updates = [...new Map(differences.map((update) => [update.__tpe, update])).values()];
    if (updates.length === 0) return Effect.succeed<ExpectedUploads>(new Map());
    return confirmByPolling<ExpectedUploads>(
      session.runtime.routing.task.editTask(after.workspaceId, after.id, updates),
      Effect.map(requestStoredTask(session, after), (now) =>
        now && TaskFormSyntax.isEditStored(updates, after, now, addressBookId)
          ? findNewFiles(picked, after, now)
          : undefined,
      ),
    );
  });

const saveEditedTask = (
  session: Session,
  originalTask: ClientUserTask,
  editedTask: ClientUserTask,
  picked: PickedFiles,
  tried: readonly ClientUserTask[],
) =>
  Effect.gen(function* () {
    const findTaskNow = () => TaskStateSyntax.findTask(session.state.now().tasks, originalTask.id) ?? originalTask;
    const now = findTaskNow();
    const sent = TaskFormSyntax.mergeFilesOfOthers(originalTask, editedTask, now, tried);
    const expectedUploads = yield* sendChanges(session, [originalTask, ...tried], sent, picked);
    const saved = { ...originalTask, label: sent.label, files: sent.files };
    yield* uploadTaskFiles(session, saved, expectedUploads, picked);
    // Once the new version has been pushed, a response could be older.
    if (findTaskNow() === now) yield* session.openTasks.refresh(originalTask.id);
    return saved;
  });

const createTask = (
  session: Session,
  route: FormRoute,
  taskToSave: ClientUserTask,
  picked: PickedFiles,
  tried: readonly ClientUserTask[],
) =>
  Effect.gen(function* () {
    const { httpService, routing, userStates } = session.runtime;
    const workspaceId = yield* userStates.activeWorkspace;
    const linked = route.__tpe === 'TaskAdd' && route.followUpOf ? [route.followUpOf.taskId] : [];
    // Searches all workspaces, because an earlier attempt may have created the task in another one.
    const findStoredTask = requestStoredTask(session, taskToSave);
    const request = Effect.catch(routing.task.createTask(workspaceId, { task: taskToSave, linked }), (failure) =>
      Effect.flatMap(failure.reason === 'Overtaken' ? findStoredTask : Effect.undefined, (task) =>
        task ? Effect.succeed(task) : Effect.fail(failure),
      ),
    );
    // Repeating the request is safe: the server creates a task only once per id. Fails if the user has signed out.
    const retryCreation = Effect.gen(function* () {
      const now = yield* httpService.credentials;
      if (now?.userId !== session.userId) return yield* Effect.fail(signedOut);
      return (yield* findStoredTask) ?? (yield* request);
    });
    const created = yield* confirmByPolling(request, retryCreation);
    // An earlier attempt may have created the task with other content.
    const after = change(taskToSave, { workspaceId: created.workspaceId });
    const changed = yield* sendChanges(session, tried, after, picked);
    const expectedUploads = changed.size > 0 ? changed : findNewFiles(picked, taskToSave, created);
    yield* uploadTaskFiles(session, { ...created, files: taskToSave.files }, expectedUploads, picked);
    return created;
  });

/**
 * Closes a saved form. A new task's screen replaces the form; after an edit, the user returns to the previous screen.
 * If the user has already left the form, shows a notice that opens the task, which the visible list may not contain.
 */
const leaveForm = ({ runtime, state, notices }: Session, route: FormRoute, task: ClientUserTask) =>
  Effect.gen(function* () {
    const { navigator } = runtime;
    const { id: taskId, workspaceId } = task;
    const tasks = state.part('tasks');
    const isForm = matchesRoute(route);
    const detail = { __tpe: 'TaskDetail', taskId, ...(workspaceId && { workspaceId }) } as const;
    const close = navigator.close(isForm);
    const show = Effect.gen(function* () {
      // Lets the task's screen show the task at once, before it is loaded from the server.
      yield* tasks.update((taskState) => TaskStateSyntax.openTask(taskState, taskId, { task }));
      if (yield* navigator.replace(isForm, detail)) return true;
      yield* tasks.update((taskState) => TaskStateSyntax.closeTask(taskState, taskId));
      return false;
    });
    const shown = state.now().navigationState.at(-1);
    if (shown && isForm(shown) && (yield* route.__tpe === 'TaskAdd' ? show : close)) return;
    yield* close;
    // Discards the form's content if the user left the form while it was being saved.
    yield* state.update((main) => MainScreenStateSyntax.applyNavigation(main, main.navigationState));
    yield* notices.showNotice(Labels.task.isSaved, {
      title: Labels.taskTitle(task),
      open: catchAndLogFailure(navigator.push(detail), 'Failed to open a task'),
    });
  });

/** Saves the content of a task form. Submitting the form of a new task twice creates only one task. */
export const submitTask = (session: Session, route: FormRoute) =>
  Effect.gen(function* () {
    const { state, userId } = session;
    const { taskId } = route;
    const { tasks, addressBook, userAuxTeam } = yield* state.get;
    const form = tasks.forms.get(taskId);
    if (!form || form.progress) return;
    const changeForm = (changes: Parameters<typeof change<TaskFormState>>[1]) =>
      state.part('tasks').update((now) => TaskStateSyntax.changeForm(now, (open) => change(open, changes), taskId));

    const { addressBookId } = addressBook;
    const users = userAuxTeam.usersLoaded ? userAuxTeam.users : undefined;
    const taskToSave = TaskFormSyntax.toTask(form, { taskId, userId, addressBookId, users });
    const picked = new Map(form.files.flatMap(({ content, picked }) => (picked ? [[content.fileId, picked]] : [])));
    const { tried = [] } = form;
    const request = form.edited
      ? saveEditedTask(session, form.edited, taskToSave, picked, tried)
      : createTask(session, route, taskToSave, picked, tried);
    yield* session.notices.removeForForm(route);
    const versions = tried.some((one) => isDeepEqual(one, taskToSave)) ? tried : [...tried, taskToSave];
    yield* changeForm({ progress: 'Saving', tried: versions });
    const result = yield* Effect.result(
      Effect.ensuring(session.notices.showIfSlow(request), changeForm({ progress: undefined })),
    );
    if (Result.isFailure(result)) {
      const [logged, log] = form.edited
        ? ['Unable to update task', Logger.error]
        : ['Unable to store task', Logger.warn];
      log(logged, result.failure);
      const mayBeStored = ['Unanswered', 'Broken'].includes(result.failure.reason);
      // Forgets an edit that was not stored, because undoing it later could replace a colleague's change.
      if (form.edited && !mayBeStored) yield* changeForm({ tried });
      const linkToForm = yield* session.runtime.navigator.keepFormReachable(route);
      return yield* notifyFailure(session, Labels.notDone.task, result.failure, linkToForm ?? { failedForm: route });
    }
    yield* changeForm({ progress: 'Saved' });
    // First lets the form render its saved state. Otherwise, it might warn about unsaved changes instead of closing.
    yield* Effect.yieldNow;
    yield* leaveForm(session, route, result.success);
  });
