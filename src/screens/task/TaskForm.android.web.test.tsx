import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openServer } from '../../../standin/client';
import { showMainScreen, signInUser } from '../../../test/mainScreen';
import { silenceConsole } from '../../../test/silenceConsole';
import type { Id } from '../../core/Id';
import { Effect } from '../../effect';
import type { FileId, TaskId } from '../../messages/shared/Ids';
import * as TaskQuerySyntax from '../../messages/task/TaskQuerySyntax';
import * as Files from '../../platform/Files';
import { getIdNow } from '../../platform/IdSource';
import { makeUploadTarget } from '../../services/files/makeUploadTarget';
import { toFileContent } from '../../services/files/sendFile';

const pick = vi.hoisted(() => ({ name: '' }));
vi.mock('../../platform/Platform', () => ({ isAndroid: true, isBrowser: true, androidApiLevel: 35 }));
vi.mock('../../platform/DocumentPicker', async (original) => {
  const effect = await import('../../effect');
  const file = { type: 'text/plain', uri: '/cache/plan.txt', fileSize: 4 };
  return { ...(await original()), pickDocument: effect.Effect.sync(() => ({ ...file, fileName: pick.name })) };
});
silenceConsole();

const button = (name: string | RegExp) => page.getByRole('button', { name });
const press = (name: string | RegExp) => button(name).first().click();

test('uploads the files of a new task, and lets the user retry or remove those that failed', async () => {
  await Effect.runPromise(Files.writeText('/cache/plan.txt', 'plan'));
  const server = await openServer({ fresh: true, sendsInitialState: true });
  showMainScreen(await signInUser('ann', server));
  await press(/^Menu/);
  await press('Tasks');
  await press('Add new task');
  await page.getByRole('textbox', { name: 'Task Name' }).fill('Send the plans');
  for (const name of ['house.txt', 'garden.txt', 'garage.txt', 'cellar.txt', 'roof.txt']) {
    pick.name = name;
    await press('Add attachment');
    await expect.element(page.getByText(name)).toBeVisible();
  }
  await press('Remove garage.txt');

  await server.simulateFault({ path: '/file/', fault: { status: 500 }, times: 3 });
  await press('Submit');
  const countFailedUploads = () => button('Send again').elements().length;
  await expect.poll(countFailedUploads).toBe(3);
  expect(page.getByText(/^Not sent/).elements()).toEqual([]); // a notice would cover the failed uploads
  await press('Send again');
  await expect.poll(countFailedUploads).toBe(2);
  await press(/^Remove/);
  await expect.poll(countFailedUploads).toBe(1);
  await press('Send again');
  await expect.poll(() => button(/^[a-z]+\.txt$/).elements()).toHaveLength(3);
  await server.kill();
});

test('reports a file that no longer exists on the device, and lets the user pick another one', async () => {
  await Effect.runPromise(Files.writeText('/cache/plan.txt', 'plan'));
  const server = await openServer({ fresh: true, sendsInitialState: true });
  const ann = await signInUser('ann', server);
  const { routing, outgoingFiles } = ann.runtime;
  const query = { ...TaskQuerySyntax.empty, fullText: 'order 4802' };
  const [task] = (await Effect.runPromise(routing.task.queryTasks(undefined, { query, count: 1 }))).result;
  const { id: taskId, workspaceId, due, label: about } = task!;
  const file = { fileName: 'old.txt', type: 'text/plain', uri: '/cache/gone.txt', fileSize: 4 };
  const files = [toFileContent(file, taskId as Id as FileId)];
  const expectedUploads = await Effect.runPromise(
    routing.task.editTask(workspaceId, taskId, [{ __tpe: 'UpdateFiles', files }]),
  );
  const where = { taskId, ...(workspaceId && { workspaceId }) };
  const path = `/task/${taskId}/${due.due}/file/${expectedUploads.get(0)}`;
  await Effect.runPromise(outgoingFiles.send({ ...file, id: expectedUploads.get(0)!, path, ...where, about }));

  showMainScreen(ann);
  await press(`Not sent: old.txt. Choose the file again. (${about}) Open`);
  pick.name = 'new.txt';
  await press('Send again');
  await expect.element(button('new.txt')).toBeVisible();
  await expect.poll(() => page.getByText('old.txt').elements()).toEqual([]);
  await server.kill();
});

test('shows one notice for all files that a task no longer expects, and lets the user resend them', async () => {
  const uri = '/cache/plan.txt';
  await Effect.runPromise(Files.writeText(uri, 'plan'));
  const server = await openServer({ fresh: true, sendsInitialState: true });
  const ann = await signInUser('ann', server);
  const { routing, outgoingFiles } = ann.runtime;
  const query = { ...TaskQuerySyntax.empty, fullText: 'order 4802' };
  const [task] = (await Effect.runPromise(routing.task.queryTasks(undefined, { query, count: 1 }))).result;
  const { id: taskId, workspaceId, due, label: about } = task!;
  showMainScreen(ann);
  for (const fileName of ['one.txt', 'two.txt', 'three.txt']) {
    const id = (await Effect.runPromise(getIdNow)) as Id;
    const path = `/task/${taskId}/${due.due}/file/${id}`;
    const file = { fileName, type: 'text/plain', uri, fileSize: 4, id, path, taskId, about };
    await Effect.runPromise(outgoingFiles.send({ ...file, ...(workspaceId && { workspaceId }) }));
    await expect.element(page.getByText(fileName)).toBeVisible();
  }
  await press(`Not sent: one.txt, two.txt, three.txt. Something has changed in the meantime. (${about}) Open`);
  await press('Send again');
  await expect.element(button('one.txt')).toBeVisible();
  await server.kill();
});

test('shows a refused comment file among the comments, and lets the user resend it', async () => {
  const uri = '/cache/plan.txt';
  await Effect.runPromise(Files.writeText(uri, 'plan'));
  const server = await openServer({ fresh: true, sendsInitialState: true });
  const ann = await signInUser('ann', server);
  const { routing, outgoingFiles } = ann.runtime;
  const query = { ...TaskQuerySyntax.empty, fullText: 'order 4802' };
  const [task] = (await Effect.runPromise(routing.task.queryTasks(undefined, { query, count: 1 }))).result;
  const { id: commentOn, workspaceId, label: about } = task!;
  const id = (await Effect.runPromise(getIdNow)) as Id;
  const file = {
    fileName: 'plan.txt',
    type: 'text/plain',
    uri,
    fileSize: 4,
    ...makeUploadTarget({ __tpe: 'TaskComment' }, id),
  };
  await server.simulateFault({ path: '/file', fault: { status: 403 } });
  showMainScreen(ann);
  await Effect.runPromise(outgoingFiles.send({ ...file, commentOn, ...(workspaceId && { workspaceId }), about }));
  await press(`Not sent: plan.txt. You do not have permission. (${about}) Open`);
  await press('Send again');
  await expect.element(button('plan.txt')).toBeVisible();
  await expect.element(button('Send again')).not.toBeInTheDocument();
  await server.kill();
});

test('reports a file that cannot be resent or removed, but lets the user remove it after losing access', async () => {
  const uri = '/cache/plan.txt';
  await Effect.runPromise(Files.writeText(uri, 'plan'));
  const server = await openServer({ fresh: true, sendsInitialState: true });
  const ann = await signInUser('ann', server);
  const failLoading = (status: number) => server.simulateFault({ path: '/task/details', fault: { status }, times: 99 });
  await failLoading(500);
  const id = (await Effect.runPromise(getIdNow)) as Id;
  const [taskId, file] = [id as Id as TaskId, { fileName: 'plan.txt', type: 'text/plain', uri, fileSize: 4 }];
  const path = `/task/${taskId}/0/file/${id}`;
  showMainScreen(ann);
  await Effect.runPromise(ann.runtime.outgoingFiles.send({ ...file, id, path, taskId, about: 'Plans' }));
  await press('Not sent: plan.txt. Something has changed in the meantime. (Plans) Open');
  await press('Remove plan.txt');
  await press('The task was not saved. Try again. Close');
  await server.clearFaults();
  await failLoading(403);
  await press('Send again');
  await press('The task was not saved. You do not have permission. Close');
  await press('Remove plan.txt');
  await expect.element(page.getByText('plan.txt')).not.toBeInTheDocument();
  expect(ann.runtime.outgoingFiles.now()).toEqual([]);
  await server.kill();
});
