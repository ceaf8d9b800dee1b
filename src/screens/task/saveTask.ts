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

const findForm = ({ state }: Session, { taskId }: FormRoute) => state.now().tasks.forms.get(taskId);
const changeForm = ({ state }: Session, taskId: TaskId, changes: Parameters<typeof change<TaskFormState>>[1]) =>
  state.part('tasks').update((now) => TaskStateSyntax.changeForm(now, (form) => change(form, changes), taskId));

/** The files that the user has picked in the form, by the ids with which the app sends them. */
const getPickedFiles = ({ files }: TaskFormState): PickedFiles =>
  new Map(files.flatMap(({ content, picked }) => (picked ? [[content.fileId, picked]] : [])));
/** Finds the files to upload by their position, because the server gives new ids to files that it does not have yet. */
const findNewFiles = (picked: PickedFiles, sent: ClientUserTask, { files }: ClientUserTask): ExpectedUploads =>
  new Map(
    files
      .map(({ fileId }, position) => [position, fileId] as const)
      .filter(([position]) => sent.files[position] && picked.has(sent.files[position].fileId)),
  );

/** Other edits must not cancel uploads, which the form may not know of. */
const changesFiles = (updates: readonly ClientTaskUpdate[]) => updates.some(({ __tpe }) => __tpe === 'UpdateFiles');

/** Requests the current version of a task from the server. Returns undefined if the server does not have the task. */
const requestStoredTask = ({ runtime }: Session, { id, workspaceId }: Pick<ClientUserTask, 'id' | 'workspaceId'>) =>
  Effect.map(orIfNotFound(runtime.routing.task.taskDetails(workspaceId, [id]), []), ([task]) => task);

/** Sends updates of a task, if there are any. Resolves with the files to upload. */
const sendUpdates = (
  session: Session,
  updates: readonly ClientTaskUpdate[],
  after: ClientUserTask,
  picked: PickedFiles,
) =>
  Effect.suspend(() => {
    const { addressBookId } = session.state.now().addressBook;
    if (updates.length === 0) return Effect.succeed<ExpectedUploads>(new Map());
    return confirmByPolling<ExpectedUploads>(
      session.runtime.routing.task.editTask(after.workspaceId, after.id, updates),
      Effect.map(requestStoredTask(session, after), (stored) =>
        stored && TaskFormSyntax.isEditStored(updates, after, stored, addressBookId)
          ? findNewFiles(picked, after, stored)
          : undefined,
      ),
    );
  });

const saveEditedTask = (
  session: Session,
  originalTask: ClientUserTask,
  editedTask: ClientUserTask,
  form: TaskFormState,
) =>
  Effect.gen(function* () {
    const { id } = originalTask;
    const { tried = [], beforeTried } = form;
    const { addressBookId } = session.state.now().addressBook;
    const findTaskNow = () => TaskStateSyntax.findTask(session.state.now().tasks, id) ?? originalTask;
    const known = findTaskNow();
    const look = Effect.orElseSucceed(requestStoredTask(session, originalTask), () => undefined);
    const now = (beforeTried && (yield* look)) ?? known;
    const sent = TaskFormSyntax.mergeFilesOfOthers(originalTask, editedTask, now, tried);
    const updates = TaskFormSyntax.findUpdates(form, sent, addressBookId);
    const before = beforeTried ?? known;
    const isOvertaken = TaskFormSyntax.isOvertaken(updates, [before, ...tried, sent], now, addressBookId);
    // If the user submits an overtaken form again, the edit wins.
    yield* changeForm(session, id, { beforeTried: isOvertaken ? now : before });
    if (isOvertaken) return yield* Effect.fail(overtaken);
    const picked = getPickedFiles(form);
    const expectedUploads = yield* sendUpdates(session, updates, sent, picked);
    const saved = { ...originalTask, label: sent.label, files: sent.files };
    if (changesFiles(updates)) yield* uploadTaskFiles(session, saved, expectedUploads, picked);
    // Once the new version has been pushed, a response could be older.
    if (findTaskNow() === known) yield* session.openTasks.refresh(id);
    return saved;
  });

const createTask = (session: Session, route: FormRoute, taskToSave: ClientUserTask, form: TaskFormState) =>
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
    const { addressBookId } = session.state.now().addressBook;
    const updates = TaskFormSyntax.findUpdates(form, after, addressBookId);
    const picked = getPickedFiles(form);
    const changed = yield* sendUpdates(session, updates, after, picked);
    const expectedUploads = changed.size > 0 ? changed : findNewFiles(picked, taskToSave, created);
    yield* uploadTaskFiles(session, { ...created, files: taskToSave.files }, expectedUploads, picked);
    return created;
  });

/**
 * Closes a saved form. A new task's screen replaces the form; after an edit, the user returns to the previous screen.
 * If the user has already left the form, shows a notice that opens the task, which the visible list may not contain.
 */
const leaveForm = (session: Session, route: FormRoute, task: ClientUserTask) =>
  Effect.gen(function* () {
    const { runtime, state, notices } = session;
    const { navigator } = runtime;
    const { id: taskId, workspaceId } = task;
    yield* changeForm(session, route.taskId, { progress: 'Saved' });
    // First lets the form render its saved state. Otherwise, it might warn about unsaved changes instead of closing.
    yield* Effect.yieldNow;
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

const toTask = ({ state, userId }: Session, taskId: TaskId, form: TaskFormState) => {
  const { addressBook, userAuxTeam } = state.now();
  const users = userAuxTeam.usersLoaded ? userAuxTeam.users : undefined;
  return TaskFormSyntax.toTask(form, { taskId, userId, addressBookId: addressBook.addressBookId, users });
};

/** Saves the content of a task form. Submitting the form of a new task twice creates only one task. */
export const submitTask = (session: Session, route: FormRoute) =>
  Effect.gen(function* () {
    const { taskId } = route;
    const form = findForm(session, route);
    if (!form || form.progress) return;
    yield* changeForm(session, taskId, { progress: 'Saving' });
    const { edited, tried = [] } = form;
    // A new task gets its id only now, because the id contains the time. Repeated attempts use the id of the first.
    const id = (edited ?? tried[0])?.id ?? ((yield* nextId(session.runtime.loggedUser)) as TaskId);
    const taskToSave = toTask(session, id, form);
    const request = edited
      ? saveEditedTask(session, edited, taskToSave, form)
      : createTask(session, route, taskToSave, form);
    yield* session.notices.removeForForm(route);
    const versions = tried.some((one) => isDeepEqual(one, taskToSave)) ? tried : [...tried, taskToSave];
    yield* changeForm(session, taskId, { tried: versions });
    const result = yield* Effect.result(
      Effect.ensuring(session.notices.showIfSlow(request), changeForm(session, taskId, { progress: undefined })),
    );
    if (Result.isSuccess(result)) return yield* leaveForm(session, route, result.success);
    const [logged, log] = edited ? ['Unable to update task', Logger.error] : ['Unable to store task', Logger.warn];
    log(logged, result.failure);
    const mayBeStored = ['Unanswered', 'Broken'].includes(result.failure.reason);
    // Forgets an edit that was not stored, because undoing it later could replace a colleague's change.
    if (edited && !mayBeStored) yield* changeForm(session, taskId, { tried });
    const linkToForm = yield* session.runtime.navigator.keepFormReachable(route);
    yield* notifyFailure(session, Labels.notDone.task, result.failure, linkToForm ?? { failedForm: route });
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
    const form = findForm(session, route);
    const { edited, tried = [] } = form ?? {};
    if (!form || !tried[0] || form.progress) return;
    const { addressBookId } = session.state.now().addressBook;
    const after = toTask(session, tried[0].id, form);
    const updates = TaskFormSyntax.findUpdates(form, after, addressBookId);
    const isSaved = (now: ClientUserTask) => TaskFormSyntax.isEditStored(updates, after, now, addressBookId);
    const saved = yield* pollForTask(
      Effect.map(requestStoredTask(session, after), (now) => (now && isSaved(now) ? now : undefined)),
    );
    if (!saved || findForm(session, route) !== form) return;
    const picked = getPickedFiles(form);
    const sent = { ...(edited ?? saved), label: after.label, files: after.files };
    if (!edited || changesFiles(updates))
      yield* uploadTaskFiles(session, sent, findNewFiles(picked, after, saved), picked);
    yield* session.notices.removeForForm(route);
    yield* leaveForm(session, route, saved);
  });

/** Tells the user who has discarded the form of a new task if an earlier attempt has created the task after all. */
export const reportIfCreated = (session: Session, route: FormRoute) =>
  Effect.gen(function* () {
    const { edited, tried = [] } = findForm(session, route) ?? {};
    if (edited || !tried[0]) return;
    const created = yield* pollForTask(requestStoredTask(session, { id: tried[0].id }));
    if (created) yield* leaveForm(session, route, created);
  });
