import { change } from '../../core/change';
import { confirmByPolling, pollUntilFound } from '../../core/confirmByPolling';
import { isDeepEqual } from '../../core/isDeepEqual';
import { Logger } from '../../core/Logger';
import { orIfNotFound, type RequestFailure } from '../../core/RequestFailure';
import { retryUntilFinal } from '../../core/retryUntilSettled';
import { catchAndLogFailure } from '../../core/work';
import { Effect, Result } from '../../effect';
import type { FileId, TaskId } from '../../messages/shared/Ids';
import type { ClientTaskUpdate } from '../../messages/task/ClientTaskUpdate';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import type { PickedFile } from '../../platform/PickedFile';
import { nextId } from '../../services/LoggedUser';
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
const overtaken: RequestFailure = { reason: 'Overtaken', message: 'A colleague has changed the task' };

const changeForm = ({ state }: Session, taskId: TaskId, changes: Parameters<typeof change<TaskFormState>>[1]) =>
  state.part('tasks').update((now) => TaskStateSyntax.changeForm(now, (form) => change(form, changes), taskId));

/** Finds the files to upload by their position, because the server gives new ids to files that it does not have yet. */
const findNewFiles = (picked: PickedFiles, sent: ClientUserTask, { files }: ClientUserTask): ExpectedUploads =>
  new Map(
    files
      .map(({ fileId }, position) => [position, fileId] as const)
      .filter(([position]) => sent.files[position] && picked.has(sent.files[position].fileId)),
  );

/** Requests the current version of a task from the server. Returns undefined if the server does not have the task. */
const requestStoredTask = ({ runtime }: Session, { id, workspaceId }: Pick<ClientUserTask, 'id' | 'workspaceId'>) =>
  Effect.map(orIfNotFound(runtime.routing.task.taskDetails(workspaceId, [id]), []), ([task]) => task);

/**
 * Sends updates of a task, unless `saved`, a version that the app has found on the server, already contains them. Resolves
 * with the files to upload.
 */
const sendUpdates = (
  session: Session,
  updates: readonly ClientTaskUpdate[],
  after: ClientUserTask,
  picked: PickedFiles,
  saved?: ClientUserTask,
) =>
  Effect.suspend(() => {
    const { addressBookId } = session.state.now().addressBook;
    const isStored = (stored: ClientUserTask) => TaskFormSyntax.isEditStored(updates, after, stored, addressBookId);
    if (updates.length === 0) return Effect.succeed<ExpectedUploads>(new Map());
    if (saved && isStored(saved)) return Effect.succeed(findNewFiles(picked, after, saved));
    return confirmByPolling<ExpectedUploads>(
      session.runtime.routing.task.editTask(after.workspaceId, after.id, updates),
      Effect.map(requestStoredTask(session, after), (stored) =>
        stored && isStored(stored) ? findNewFiles(picked, after, stored) : undefined,
      ),
    );
  });

const saveEditedTask = (
  session: Session,
  originalTask: ClientUserTask,
  editedTask: ClientUserTask,
  picked: PickedFiles,
  { tried = [], beforeTried }: TaskFormState,
  stored?: ClientUserTask,
) =>
  Effect.gen(function* () {
    const { addressBookId } = session.state.now().addressBook;
    const findTaskNow = () => TaskStateSyntax.findTask(session.state.now().tasks, originalTask.id) ?? originalTask;
    const known = findTaskNow();
    const look = Effect.orElseSucceed(requestStoredTask(session, originalTask), () => undefined);
    const now = stored ?? (beforeTried && (yield* look)) ?? known;
    const sent = TaskFormSyntax.mergeFilesOfOthers(originalTask, editedTask, now, tried);
    const changes = TaskFormSyntax.findUpdates([originalTask, ...tried], sent, addressBookId);
    if (beforeTried && TaskFormSyntax.isOvertaken(changes, [beforeTried, ...tried], now, addressBookId)) {
      yield* changeForm(session, now.id, { beforeTried: now }); // if the user submits the form again, the edit wins
      return yield* Effect.fail(overtaken);
    }
    const expectedUploads = yield* sendUpdates(session, changes, sent, picked, stored);
    const saved = { ...originalTask, label: sent.label, files: sent.files };
    yield* uploadTaskFiles(session, saved, expectedUploads, picked);
    // Once the new version has been pushed, a response could be older.
    if (findTaskNow() === known) yield* session.openTasks.refresh(originalTask.id);
    return saved;
  });

const createTask = (
  session: Session,
  route: FormRoute,
  taskToSave: ClientUserTask,
  picked: PickedFiles,
  { tried = [] }: TaskFormState,
  stored?: ClientUserTask,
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
    const created = stored ?? (yield* confirmByPolling(request, retryCreation));
    // An earlier attempt may have created the task with other content.
    const after = change(taskToSave, { workspaceId: created.workspaceId });
    const updates = TaskFormSyntax.findUpdates(tried, after, session.state.now().addressBook.addressBookId);
    const changed = yield* sendUpdates(session, updates, after, picked, stored);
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

/** The task that the form describes. A repeated attempt to create it uses the id of the first. */
const toTask = ({ state, userId }: Session, newId: TaskId, form: TaskFormState) => {
  const { addressBook, userAuxTeam } = state.now();
  const users = userAuxTeam.usersLoaded ? userAuxTeam.users : undefined;
  const taskId = form.tried?.[0]?.id ?? newId;
  return TaskFormSyntax.toTask(form, { taskId, userId, addressBookId: addressBook.addressBookId, users });
};

/**
 * Saves the content of a task form. Submitting the form of a new task twice creates only one task. `stored` is the
 * task's current version on the server, if known.
 */
export const submitTask = (session: Session, route: FormRoute, stored?: ClientUserTask) =>
  Effect.gen(function* () {
    const { taskId } = route;
    const { tasks } = yield* session.state.get;
    const form = tasks.forms.get(taskId);
    if (!form || form.progress) return;
    yield* changeForm(session, taskId, { progress: 'Saving' });
    // The id contains the time, which must be that of the task, not of the form.
    const newId = (yield* nextId(session.runtime.loggedUser)) as TaskId;
    const taskToSave = toTask(session, newId, form);
    const picked = new Map(form.files.flatMap(({ content, picked }) => (picked ? [[content.fileId, picked]] : [])));
    const { tried = [], beforeTried = TaskStateSyntax.findTask(tasks, taskId) ?? form.edited } = form;
    const request = form.edited
      ? saveEditedTask(session, form.edited, taskToSave, picked, form, stored)
      : createTask(session, route, taskToSave, picked, form, stored);
    yield* session.notices.removeForForm(route);
    const versions = tried.some((one) => isDeepEqual(one, taskToSave)) ? tried : [...tried, taskToSave];
    yield* changeForm(session, taskId, { tried: versions, beforeTried });
    const result = yield* Effect.result(
      Effect.ensuring(session.notices.showIfSlow(request), changeForm(session, taskId, { progress: undefined })),
    );
    if (Result.isFailure(result)) {
      const [logged, log] = form.edited
        ? ['Unable to update task', Logger.error]
        : ['Unable to store task', Logger.warn];
      log(logged, result.failure);
      const mayBeStored = ['Unanswered', 'Broken'].includes(result.failure.reason);
      // Forgets an edit that was not stored, because undoing it later could replace a colleague's change.
      if (form.edited && !mayBeStored) yield* changeForm(session, taskId, { tried });
      const linkToForm = yield* session.runtime.navigator.keepFormReachable(route);
      return yield* notifyFailure(session, Labels.notDone.task, result.failure, linkToForm ?? { failedForm: route });
    }
    yield* changeForm(session, taskId, { progress: 'Saved' });
    // First lets the form render its saved state. Otherwise, it might warn about unsaved changes instead of closing.
    yield* Effect.yieldNow;
    yield* leaveForm(session, route, result.success);
  });

/** Looks for the result of a request without a response, for as long as it may still take effect. */
const pollForTask = (findTask: Effect.Effect<ClientUserTask | undefined, RequestFailure>) =>
  Effect.orElseSucceed(
    pollUntilFound(retryUntilFinal(findTask, 'Unable to check whether a task was saved')),
    () => undefined,
  );

/**
 * Closes a reopened form if an earlier request has saved it after all, for example just before the app was closed. The
 * form stays if the user has changed or submitted it in the meantime.
 */
export const closeIfSaved = (session: Session, route: FormRoute) =>
  Effect.gen(function* () {
    const findForm = () => session.state.now().tasks.forms.get(route.taskId);
    const form = findForm();
    if (!form?.tried?.length || form.progress) return;
    const { edited, tried } = form;
    const { addressBookId } = session.state.now().addressBook;
    const after = toTask(session, route.taskId, form);
    const updates = TaskFormSyntax.findUpdates(edited ? [edited, ...tried] : tried, after, addressBookId);
    const isSaved = (now: ClientUserTask) => TaskFormSyntax.isEditStored(updates, after, now, addressBookId);
    const saved = yield* pollForTask(
      Effect.map(requestStoredTask(session, after), (now) => (now && isSaved(now) ? now : undefined)),
    );
    if (saved && findForm() === form) yield* submitTask(session, route, saved);
  });

/** Tells the user who has discarded the form of a new task if an earlier attempt has created the task after all. */
export const reportIfCreated = (session: Session, route: FormRoute) =>
  Effect.gen(function* () {
    const { edited, tried } = session.state.now().tasks.forms.get(route.taskId) ?? {};
    if (!tried?.[0] || edited) return;
    const created = yield* pollForTask(requestStoredTask(session, { id: tried[0].id }));
    if (created) yield* leaveForm(session, route, created);
  });
