import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { toRequestOwner } from '../../../standin/changes/notify';
import { openServer } from '../../../standin/client';
import { showMainScreen, signInUser } from '../../../test/mainScreen';
import { silenceConsole } from '../../../test/silenceConsole';
import { endOfDay } from '../../core/DateTimeUtil';
import { timestampMillis } from '../../core/Id';
import { Effect } from '../../effect';
import type { TaskId } from '../../messages/shared/Ids';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import * as TaskQuerySyntax from '../../messages/task/TaskQuerySyntax';
import { taskDefaults } from '../../messages/task/taskDefaults';
import { getIdNow } from '../../platform/IdSource';
import { raise } from '../../platform/NativeEvents';
import { LocalStorageRuntime } from '../../services/LocalStorageRuntime';
import { parseLaunchParameters } from '../main/launchParameters';

silenceConsole();

const { runPromise } = Effect;
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const press = (name: string | RegExp) => button(name).click();
const menu = async (name: string) => {
  await press('More options');
  await page.getByRole('menuitem', { name }).click();
};
const field = (name: string | RegExp) => page.getByRole('textbox', { name });

/** Shows Ann a task that is assigned to her. Petr is signed in too. */
const setUp = async () => {
  const server = await openServer({ fresh: true, sendsInitialState: true });
  const [ann, petr] = [await signInUser('ann', server), await signInUser('petr', server)];
  const { task: routing } = petr.runtime.routing;
  const task: ClientUserTask = {
    ...{ ...taskDefaults, id: (await runPromise(getIdNow)) as TaskId, label: 'Water the plants' },
    ...{ due: { due: endOfDay(Date.now()), alertBefore: 5 }, owner: toRequestOwner(ann.user.userId) },
    ...{ assignee: { __tpe: 'Assigned', userId: ann.user.userId }, tpe: { __tpe: 'ManualTask' } },
  };
  await runPromise(routing.createTask(undefined, { task, linked: [] }));
  showMainScreen(ann, parseLaunchParameters({ taskId: task.id }));
  await expect.element(button('Complete task')).toBeVisible();
  return {
    ...{ server, routing, task, petr },
    /** Starts the app anew with the drafts that it had stored at a certain time. */
    restartWith: async (drafts: string) => {
      vi.mocked(LocalStorageRuntime.loadDrafts).mockReturnValueOnce(Effect.succeed([drafts]));
      showMainScreen(await signInUser('ann', server));
    },
    storedDrafts: () => localStorage.getItem(`writing/${ann.user.userId}`)!,
    /** Requests from the server the tasks whose names start with `name`. */
    tasksNamed: async (name: string) => {
      const query = { ...TaskQuerySyntax.empty, fullText: name };
      const workspace = await runPromise(ann.runtime.userStates.activeWorkspace);
      const { result } = await runPromise(ann.runtime.routing.task.queryTasks(workspace, { query, count: 500 }));
      return result.filter(({ label }) => label.startsWith(name));
    },
  };
};

test('creates a task for a colleague only once even if responses are lost', async () => {
  const { server, petr, tasksNamed } = await setUp();
  await press('Back');
  await press(/^Menu/);
  await press('Tasks');
  await press('Add new task');
  await expect.element(button('Submit')).toBeDisabled();
  await expect.element(field('Task Name')).toHaveFocus();
  await press('Assigned to: Click to add');
  await press('Back');
  await expect.element(page.getByText('The name is missing')).toBeVisible(); // fails if the message is shown twice
  await field('Task Name').fill('Call the plumbr');
  await press('Assigned to: Click to add');
  const colleague = page.getByRole('checkbox', { name: /^Petr/ });
  await expect.element(colleague).toBeVisible();
  // The second click of a double click on "Assigned to" must not select the colleague who appears there.
  colleague.element().dispatchEvent(new MouseEvent('click', { detail: 2, bubbles: true }));
  await expect.element(colleague).not.toBeChecked();
  await colleague.click();
  await press('Select');

  await server.simulateFault({ path: '/task/create', fault: 'lost', times: 3 });
  // Prevents the app from checking whether the task was created.
  await server.simulateFault({ path: '/task/details', fault: { status: 403 }, times: 9 });
  await press('Submit');
  await expect.element(button(/^No response from the server/)).toBeVisible();
  await server.clearFaults();
  // Without a response, the app has to check whether the task was created.
  await server.simulateFault({ path: '/task/create', fault: 'lost', times: 99 });
  await field('Task Name').fill('Call the plumber');
  await press('Submit');
  await expect.element(page.getByRole('heading', { name: 'Call the plumber' })).toBeVisible();
  await expect.element(page.getByText(/^Assigned to/)).toBeVisible();
  expect(await tasksNamed('Call the plumb')).toMatchObject([
    { label: 'Call the plumber', assignee: { __tpe: 'Assigned', userId: petr.user.userId } },
  ]);
  await press('Back');
  await expect.element(button('Add new task')).toBeVisible();
  await server.kill();
});

test('shows a notice that opens the saved task if the user has already left the form', async () => {
  const { server, petr } = await setUp();
  await menu('Follow-up');
  await field('Task Name').fill('Water them again');
  await server.simulateFault({ path: '/task/create', fault: 'held' });
  await press('Submit');
  raise('user', { userId: petr.user.userId }); // as if Ann pressed a phone notification that opens the chat with Petr
  await expect.element(field('Task Name')).not.toBeInTheDocument();
  await server.release();
  await press('The task was saved. (Water them again) Open');
  await expect.element(page.getByRole('heading', { name: 'Water them again' })).toBeVisible();
  await server.kill();
});

test('creates a follow-up that is due tomorrow at ten, and asks before discarding unsaved changes', async () => {
  const { server, task, tasksNamed } = await setUp();
  await menu('Follow-up');
  await field('Task Name').fill('Water them again');
  await press('Back');
  await press('Keep editing');
  const now = new Date();
  const tomorrow = new Date(now.getFullYear(), now.getMonth(), now.getDate() + 1, 10);
  await press(/^Date/);
  await page.getByLabelText('Date', { exact: true }).fill(tomorrow.toLocaleDateString('sv'));
  await press('Add time');
  await page.getByLabelText('Time', { exact: true }).fill('10:00');
  const submittedAt = Date.now() + 3_600_000; // the user takes an hour to write the task
  const clock = vi.spyOn(Date, 'now').mockReturnValue(submittedAt);
  await press('Submit');
  await expect.element(page.getByRole('heading', { name: 'Water them again' })).toBeVisible();
  const [followUp] = await tasksNamed('Water them again');
  expect(followUp).toMatchObject({ assignee: task.assignee, linked: new Set([task.id]) });
  expect(new Date(followUp!.due.due).setSeconds(0, 0)).toBe(tomorrow.getTime());
  expect(Math.abs(timestampMillis(followUp!.id) - submittedAt)).toBeLessThan(60_000);
  clock.mockRestore();
  await press('Back');
  await expect.element(page.getByRole('heading', { name: 'Water the plants' })).toBeVisible();
  await server.kill();
});

test('keeps the changes of two users who edit the same task, even if a response is lost', async () => {
  const { server, routing, task, tasksNamed } = await setUp();
  await menu('Edit');
  await field('Description').fill('Not the cactus');
  const due = { due: task.due.due + 86_400_000 };
  await runPromise(routing.editTask(undefined, task.id, [{ __tpe: 'UpdateTaskDue', due }]));
  await server.simulateFault({ path: '/edit$', fault: { status: 503 } });
  await press('Submit');
  await expect.element(button(/^The task was not saved. Try/)).toBeVisible();
  await server.simulateFault({ path: '/edit$', fault: 'lost' });
  await press('Submit');
  await expect.element(page.getByText('Not the cactus')).toBeVisible();
  await expect.element(button('Complete task')).toBeVisible();
  expect(await tasksNamed('Water the plants')).toMatchObject([
    { due, message: { content: 'Not the cactus' }, assignee: task.assignee, owner: task.owner },
  ]);
  await server.kill();
});

test('closes a form whose edit was saved just before the app was closed, and asks before replacing the later text of a colleague', async () => {
  const { server, routing, task, tasksNamed, storedDrafts, restartWith } = await setUp();
  await menu('Edit');
  await field('Task Name').fill('Water the cactus');
  await server.simulateFault({ path: '/edit$', fault: 'held' });
  await press('Submit');
  await vi.waitFor(async () => expect(await tasksNamed('Water the cactus')).toHaveLength(1));
  const drafts = storedDrafts();
  await restartWith(drafts);
  await expect.element(page.getByRole('heading', { name: 'Water the cactus' })).toBeVisible();
  await expect.element(field('Task Name')).not.toBeInTheDocument();

  await runPromise(routing.editTask(undefined, task.id, [{ __tpe: 'UpdateLabel', label: 'Water nothing' }]));
  await restartWith(drafts);
  await expect.element(field('Task Name')).toHaveValue('Water the cactus');
  await press('Submit');
  await expect.element(page.getByText(/Something has changed in the meantime/)).toBeVisible();
  await expect.element(field('Task Name')).toHaveValue('Water the cactus');
  expect(await tasksNamed('Water')).toMatchObject([{ label: 'Water nothing' }]);
  await press('Submit');
  await vi.waitFor(async () => expect(await tasksNamed('Water')).toMatchObject([{ label: 'Water the cactus' }]));
  await server.kill();
});

test('opens a new task that was created just before the app was closed, or reports it if its form is discarded', async () => {
  const { server, tasksNamed, storedDrafts, restartWith } = await setUp();
  await menu('Follow-up');
  await field('Task Name').fill('Water them again');
  await server.simulateFault({ path: '/task/create', fault: 'held' });
  await press('Submit');
  await vi.waitFor(async () => expect(await tasksNamed('Water them again')).toHaveLength(1));
  const drafts = storedDrafts();
  await restartWith(drafts);
  await expect.element(page.getByRole('heading', { name: 'Water them again' })).toBeVisible();

  await server.simulateFault({ path: '/task/details', fault: { status: 503 }, times: 99 });
  await restartWith(drafts);
  await expect.element(field('Task Name')).toHaveValue('Water them again');
  await press('Cancel');
  await press('Discard');
  await expect.element(field('Task Name')).not.toBeInTheDocument();
  await server.clearFaults();
  await expect.element(button('The task was saved. (Water them again) Open')).toBeVisible();
  await server.kill();
});
