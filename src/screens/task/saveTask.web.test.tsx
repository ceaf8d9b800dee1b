import { expect, test, vi } from 'vitest';
import { workspaces } from '../../../standin/company/configuration';
import { makeTask, noScreens } from '../../../test/desk';
import { type Phone, runWithTestClock, startPhone, until } from '../../../test/phone';
import { silenceConsole } from '../../../test/silenceConsole';
import { change } from '../../core/change';
import type { RequestFailure } from '../../core/RequestFailure';
import { Effect, Fiber } from '../../effect';
import type { FileId } from '../../messages/shared/Ids';
import * as TaskQuerySyntax from '../../messages/task/TaskQuerySyntax';
import * as Files from '../../platform/Files';
import { getIdNow } from '../../platform/IdSource';
import { toFileContent } from '../../services/files/sendFile';
import * as TaskFormSyntax from '../../session/task/TaskFormSyntax';
import * as TaskStateSyntax from '../../session/task/TaskStateSyntax';
import { initialUserAuxTeamState } from '../../session/team/UserAuxTeamState';
import { closeIfSaved, submitTask } from './saveTask';

silenceConsole();

test('finds the created task after a lost response, even if the user has since switched to another workspace', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { session, userStates, navigator, simulateFault } = yield* startPhone('jana', { fresh: true });
      const { state, userId, untilOutcomeKnown } = session;
      const workIn = ({ id }: { readonly id: typeof workspaces.care.id }) =>
        Effect.gen(function* () {
          yield* userStates.setWorkspace(userId, id, untilOutcomeKnown);
          yield* until(() => expect(Effect.runSync(userStates.activeWorkspace)).toBe(id));
        });
      yield* navigator.register(noScreens);
      yield* workIn(workspaces.care);
      yield* simulateFault({ path: '/task/create', fault: 'lost', times: 3 });
      // Prevents the app from checking whether the task was created.
      yield* simulateFault({ path: '/task/details', fault: { status: 403 } });
      yield* makeTask({ session }, 'Call back');
      const [[taskId, form] = []] = state.now().tasks.forms;
      expect(form).not.toHaveProperty('progress');

      yield* workIn(workspaces.support);
      yield* submitTask(session, { __tpe: 'TaskAdd', taskId: taskId! });
      // Remembers each version only once. Otherwise, the draft would soon be too large to be stored on the device.
      expect(state.now().tasks.forms.get(taskId!)).toMatchObject({ progress: 'Saved', tried: form!.tried });
    }),
  ));

test('sends a new task again after a lost request, even if the service responds "not found" when the app looks for it', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { session, navigator, simulateFault, routing } = yield* startPhone('jana', { fresh: true });
      yield* navigator.register(noScreens);
      const lostRequests: RequestFailure[] = [{ reason: 'Unanswered', message: 'The connection was lost' }];
      const { createTask } = routing.task;
      vi.spyOn(routing.task, 'createTask').mockImplementation((...task) =>
        Effect.suspend(() =>
          Effect.flatMap(Effect.forEach(lostRequests.splice(0), Effect.fail), () => createTask(...task)),
        ),
      );
      yield* simulateFault({ path: '/details$', fault: { status: 404 } });
      yield* makeTask({ session }, 'Feed the parrot');
      const query = { ...TaskQuerySyntax.empty, fullText: 'Feed the parrot' };
      expect((yield* routing.task.queryTasks(undefined, { query, count: 1 })).result).toHaveLength(1);
    }),
  ));

test('saves a name that was changed back after a lost response, both for a new and for an edited task', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { session, navigator, server, simulateFault, routing } = yield* startPhone('jana', { fresh: true });
      const tasks = session.state.part('tasks');
      yield* navigator.register(noScreens);
      yield* simulateFault({ path: '/create', fault: { status: 500 } });
      yield* makeTask({ session }, 'Call back');
      const formId = () => [...tasks.now().forms.keys()][0]!;
      const taskId = tasks.now().forms.get(formId())!.tried![0]!.id;
      const storedTask = Effect.map(routing.task.taskDetails(undefined, [taskId]), ([task]) => task);
      const submit = (__tpe: 'TaskAdd' | 'TaskEdit', name: string) =>
        Effect.andThen(
          tasks.update((now) => TaskStateSyntax.changeForm(now, (form) => ({ ...form, name }))),
          Effect.suspend(() => submitTask(session, { __tpe, taskId: formId() })),
        );
      for (const tpe of ['TaskAdd', 'TaskEdit'] as const) {
        yield* simulateFault({ path: '/create|/edit', fault: 'lost', times: 9 });
        yield* simulateFault({ path: '/details', fault: { status: 403 }, times: 9 });
        yield* submit(tpe, 'Call the plumber');
        yield* Effect.promise(server.clearFaults);
        const saved = yield* storedTask;
        expect(saved).toHaveProperty('label', 'Call the plumber');
        const oldVersion = { ...saved!, label: 'Call back' }; // the service may go on loading it for a moment
        const load = vi.spyOn(routing.task, 'taskDetails').mockReturnValue(Effect.succeed([oldVersion]));
        yield* submit(tpe, 'Call back');
        load.mockRestore();
        const edited = yield* storedTask;
        expect(edited).toHaveProperty('label', 'Call back');
        const form = TaskFormSyntax.makeForm({ now: 0, edited });
        yield* tasks.update((now) => ({ ...now, forms: new Map([[taskId, form]]) }));
      }
      yield* simulateFault({ path: '/edit', fault: { status: 403 } });
      yield* submit('TaskEdit', 'Call the plumber');
      yield* routing.task.editTask(undefined, taskId, [{ __tpe: 'UpdateLabel', label: "A colleague's name" }]);
      yield* submit('TaskEdit', 'Call back');
      expect(yield* storedTask).toHaveProperty('label', "A colleague's name"); // the refused edit is not undone
    }),
  ));

/** Creates a task through the form, and returns it as the service has stored it. */
const createTask = ({ session, navigator, routing }: Phone, name: string) =>
  Effect.gen(function* () {
    yield* navigator.register(noScreens);
    yield* makeTask({ session }, name);
    const query = { ...TaskQuerySyntax.empty, fullText: name };
    return (yield* routing.task.queryTasks(undefined, { query, count: 1 })).result[0]!;
  });

test('assigns a task even if it is submitted before the users are loaded, for example right after a restart', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const jana = yield* startPhone('jana', { fresh: true });
      yield* jana.session.state.part('userAuxTeam').set(initialUserAuxTeamState);
      const { assignee } = yield* createTask(jana, 'Call back');
      expect(assignee).toEqual({ __tpe: 'Assigned', userId: jana.session.userId });
    }),
  ));

test('a repeated edit replaces what a colleague wrote before the first attempt, but not at once what they wrote later', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const jana = yield* startPhone('jana', { fresh: true });
      const { session, server, simulateFault, routing } = jana;
      const tasks = session.state.part('tasks');
      const { id: taskId } = yield* createTask(jana, 'Call back');
      yield* session.openTasks.open(taskId);
      const labelNow = () => TaskStateSyntax.findTask(tasks.now(), taskId)?.label;
      const writeAsColleague = (label: string) =>
        Effect.andThen(
          routing.task.editTask(undefined, taskId, [{ __tpe: 'UpdateLabel', label }]),
          until(() => expect(labelNow()).toBe(label)),
        );
      const submit = submitTask(session, { __tpe: 'TaskEdit', taskId });
      const edit = (name: string) =>
        Effect.gen(function* () {
          const [edited] = yield* routing.task.taskDetails(undefined, [taskId]);
          const form = { ...TaskFormSyntax.makeForm({ now: 0, edited: edited! }), name };
          yield* tasks.update((now) => ({ ...now, forms: new Map([[taskId, form]]) }));
        });
      yield* edit('Call the plumber');
      yield* writeAsColleague('Call the painter');
      yield* simulateFault({ path: '/edit$', fault: { status: 503 } });
      yield* Effect.andThen(submit, submit);
      expect((yield* routing.task.taskDetails(undefined, [taskId]))[0]?.label).toBe('Call the plumber');

      for (const [fault, theirs, progress] of [
        ['lost', 'Call nobody', undefined],
        [{ status: 403 }, 'Call me', undefined],
        [{ status: 403 }, 'Call the joiner', 'Saved'], // both have made the same change
      ] as const) {
        yield* edit('Call the joiner');
        yield* simulateFault({ path: '/edit$', fault });
        yield* simulateFault({ path: '/details$', fault: { status: 403 } });
        yield* submit;
        yield* Effect.promise(server.clearFaults);
        yield* writeAsColleague(theirs);
        if (fault !== 'lost') yield* simulateFault({ path: '/details$', fault }); // the app still knows pushed changes
        yield* submit;
        expect((yield* routing.task.taskDetails(undefined, [taskId]))[0]?.label).toBe(theirs);
        expect(tasks.now().forms.get(taskId)?.progress).toBe(progress);
      }
    }),
  ));

test('shows an edited task in its new version, even if the service goes on loading the old one for a moment', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const jana = yield* startPhone('jana', { fresh: true });
      const { session, simulateFault, release, routing } = jana;
      const tasks = session.state.part('tasks');
      const { id: taskId } = yield* createTask(jana, 'Call back');
      yield* session.openTasks.open(taskId);
      const labelNow = () => TaskStateSyntax.findTask(tasks.now(), taskId)?.label;
      yield* until(() => expect(labelNow()).toBe('Call back'));
      const oldVersion = yield* routing.task.taskDetails(undefined, [taskId]);
      vi.spyOn(routing.task, 'taskDetails').mockReturnValue(Effect.succeed(oldVersion));

      const form = { ...TaskFormSyntax.makeForm({ now: 0, edited: oldVersion[0]! }), name: 'Call the plumber' };
      yield* tasks.update((now) => ({ ...now, forms: new Map([[taskId, form]]) }));
      yield* simulateFault({ path: '/edit', fault: 'held' });
      const saving = yield* Effect.forkChild(submitTask(session, { __tpe: 'TaskEdit', taskId }));
      yield* until(() => expect(labelNow()).toBe('Call the plumber'));
      yield* release;
      yield* Fiber.join(saving);
      expect(labelNow()).toBe('Call the plumber');
    }),
  ));

test('goes on uploading the files of a saved task if the app is closed before the form closes', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const jana = yield* startPhone('jana', { fresh: true });
      const { session, simulateFault, outgoingFiles } = jana;
      const tasks = session.state.part('tasks');
      const edited = yield* createTask(jana, 'Call back');
      const route = { __tpe: 'TaskEdit', taskId: edited.id } as const;
      const picked = { fileName: 'plan.txt', type: 'text/plain', uri: '/cache/plan.txt', fileSize: 4 };
      yield* Files.writeText(picked.uri, 'plan');
      const files = [{ content: toFileContent(picked, (yield* getIdNow) as FileId), picked }];
      const form = { ...TaskFormSyntax.makeForm({ now: 0, edited }), files };
      yield* tasks.update((now) => ({ ...now, forms: new Map([[edited.id, form]]) }));
      yield* simulateFault({ path: '/task/.+/file/', fault: 'held' });
      yield* submitTask(session, route);
      yield* until(() => expect(outgoingFiles.now()[0]?.progress).toHaveProperty('percent', 100));
      const uploads = outgoingFiles.now();
      expect(uploads).toHaveLength(1);
      yield* tasks.update((now) => TaskStateSyntax.changeForm(now, (saved) => change(saved, { progress: undefined })));
      yield* closeIfSaved(session, route);
      expect(tasks.now().forms.get(edited.id)).toHaveProperty('progress', 'Saved');
      expect(outgoingFiles.now()).toEqual(uploads);

      // The user renames the task before the app has received its new version, for example after a connection problem.
      const renamed = { ...TaskFormSyntax.makeForm({ now: 0, edited }), name: 'Call again' };
      yield* tasks.update((now) => ({ ...now, forms: new Map([[edited.id, renamed]]) }));
      yield* submitTask(session, route);
      expect(outgoingFiles.now()).toEqual(uploads);
    }),
  ));
