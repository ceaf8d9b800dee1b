import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { toRequestOwner } from '../../../standin/changes/notify';
import { openServer } from '../../../standin/client';
import { showMainScreen, signInUser } from '../../../test/mainScreen';
import { recordAnnouncements } from '../../../test/recordAnnouncements';
import { silenceConsole } from '../../../test/silenceConsole';
import type { Id } from '../../core/Id';
import { Effect } from '../../effect';
import type { TaskId } from '../../messages/shared/Ids';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import { taskDefaults } from '../../messages/task/taskDefaults';
import { getIdNow } from '../../platform/IdSource';
import { parseLaunchParameters } from '../main/launchParameters';

silenceConsole();

const { runPromise } = Effect;
const button = (name: string | RegExp) => page.getByRole('button', { name });
const press = (name: string | RegExp) => button(name).click();
const menu = async (name: string) => {
  await press('More options');
  await page.getByRole('menuitem', { name }).click();
};

/** Shows a new task to Ann. Petr uses a second server with the same data, so only Ann can lose the connection. */
const setUp = async () => {
  const server = await openServer({ fresh: true, sendsInitialState: true });
  const beside = await openServer({ beside: server, sendsInitialState: true });
  const [ann, petr] = [await signInUser('ann', server), await signInUser('petr', beside)];
  const { task: routing } = petr.runtime.routing;
  const task: ClientUserTask = {
    ...{ ...taskDefaults, id: (await runPromise(getIdNow)) as TaskId, label: 'Water the plants' },
    ...{ due: { due: Date.now() + 3_600_000 }, owner: toRequestOwner(ann.user.userId), tpe: { __tpe: 'ManualTask' } },
  };
  await runPromise(routing.createTask(undefined, { task, linked: [] }));
  showMainScreen(ann, parseLaunchParameters({ taskId: task.id }));
  await expect.element(button('Complete task')).toBeVisible();
  return {
    ...{ server, routing, taskId: task.id, due: task.due.due },
    /** Cuts Ann's push connection, and rejects the next `times` attempts to reconnect. */
    disconnect: async (times = 100) => {
      await server.simulateFault({ path: '/user/ws', fault: { status: 500 }, times });
      await server.cutSockets();
      await expect
        .poll(() => getComputedStyle([...document.querySelectorAll('header')].at(-1)!).backgroundColor)
        .toBe('rgb(216, 179, 15)');
    },
    say: async (content: string) =>
      runPromise(
        routing.addComment(undefined, task.id, [
          { __tpe: 'ClientTextContent', content, isPrivate: false },
          (await runPromise(getIdNow)) as Id,
        ]),
      ),
    end: async () => {
      await beside.kill();
      await server.kill();
    },
  };
};

test('reports who has already taken a task instead of reassigning it, even without a push connection', async () => {
  const { routing, taskId, due, disconnect, end } = await setUp();
  await menu('Assign to me');
  await expect.element(page.getByText('Assigned toMe')).toBeVisible();
  await menu('Offer to others');
  await expect.element(page.getByText('Assigned to')).not.toBeInTheDocument();
  await disconnect();
  await runPromise(routing.assign(taskId, due));
  await menu('Assign to me');
  await expect.element(page.getByText(/^Petr \S+ has already taken this task/)).toBeVisible();
  await expect.element(button(/Assigned to.*Petr/).or(page.getByText(/Assigned toPetr/))).toBeVisible();
  await end();
});

test('reports that a task is already closed if a colleague has closed it first', async () => {
  const { routing, taskId, disconnect, end } = await setUp();
  await disconnect();
  await press('Complete task');
  await page.getByRole('checkbox', { name: 'solved' }).click();
  await runPromise(routing.completeTask(undefined, taskId, { hashTags: new Set() }));
  const heard = recordAnnouncements();
  await press('Complete task');
  // The notice does not name Petr, because Ann was disconnected and missed the push message with his name. It names the
  // task, because Ann may open another one while the notice is still there.
  await expect.element(page.getByText('This task is already closed. (Water the plants)')).toBeVisible();
  await expect.element(page.getByText('Task closed', { exact: true })).toBeVisible();
  await expect.poll(() => heard).toContain('Task closed');
  await end();
});

test('reports no failure if a task was closed but the response was lost, not even on another screen', async () => {
  const { server, disconnect, end } = await setUp();
  await press('Back');
  await press('Menu');
  await press('Tasks');
  await press(/Ring all who had an outage/); // a task without notifications
  await press('Complete task');
  await page.getByRole('checkbox', { name: 'solved' }).click();
  await server.simulateFault({ path: '/complete|/task/details', fault: 'lost', times: 6 });
  await disconnect(1);
  await press('Complete task');
  await expect.element(button(/^No response from the server yet/)).toBeVisible();
  await press('Back');
  await press('Back');
  const countTaskRequests = async () => (await server.requests()).filter(({ path }) => path === '/task/details').length;
  const before = await countTaskRequests();
  await expect.element(button(/^No response from the server yet/), { timeout: 15_000 }).not.toBeInTheDocument();
  await expect.poll(countTaskRequests).toBeGreaterThan(before);
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(button(/^The task was not closed/).query()).toBeNull();
  await end();
});

test('names the task that could not be closed, because the user may already look at another one', async () => {
  const { server, end } = await setUp();
  await press('Complete task');
  await page.getByRole('checkbox', { name: 'solved' }).click();
  await server.simulateFault({ path: '/complete', fault: { status: 500 }, times: 3 });
  await press('Complete task');
  await press('Back');
  await press('Back');
  await expect.element(button(/^The task was not closed.*\(Water the plants\)/)).toBeVisible();
  await end();
});

test('tells a user who edits a task that a colleague has closed it', async () => {
  const { routing, taskId, end } = await setUp();
  await menu('Edit');
  await expect.element(button('Submit')).toBeEnabled();
  await runPromise(routing.completeTask(undefined, taskId, { hashTags: new Set() }));
  await expect.element(page.getByText(/^Petr \S+ has already closed this task/)).toBeVisible();
  await expect.element(button('Submit')).toBeDisabled();
  await end();
});

test('shows an unsent comment after the task was closed, and lets the user remove it', async () => {
  const { routing, taskId, end } = await setUp();
  await press('Comments (0)');
  await page.getByRole('textbox', { name: 'Comment text' }).fill('Not the cactus');
  await runPromise(routing.completeTask(undefined, taskId, { hashTags: new Set() }));
  const unsent = page.getByRole('status').getByText('Not the cactus');
  await expect.element(unsent).toBeVisible();
  await press('Back');
  await press('Comments (0)');
  await expect.element(unsent).toBeVisible();
  await press('Remove');
  await page.getByRole('dialog').getByRole('button', { name: 'Remove' }).click();
  await expect.element(unsent).not.toBeInTheDocument();
  await end();
});

test('scrolls to a comment that the user sends while reading older ones', async () => {
  const { say, end } = await setUp();
  for (const text of ['First', 'Second', 'Third']) await say(`${text}${'\n'.repeat(100)}.`);
  await press('Comments (3)');
  await expect.element(page.getByText('Third')).toBeVisible();
  let list = page.getByText('Third').element();
  while (list.scrollHeight <= list.clientHeight) list = list.parentElement!;
  list.scrollTop = 0;
  await expect.element(page.getByText('First')).toBeInViewport();

  await page.getByRole('textbox', { name: 'Comment text' }).fill('Indeed,\nthey\ndid');
  await press('Send');
  await expect.element(page.getByText(/^Indeed,/).last()).toBeInViewport({ ratio: 1 });
  await end();
});

test('shows each comment once, announces those of colleagues once, and keeps unsent text', async () => {
  const heard = recordAnnouncements();
  const { server, say, disconnect, end } = await setUp();
  const input = page.getByRole('textbox', { name: 'Comment text' });
  const comment = (text: string) => page.getByText(text, { exact: true }).last();
  const seen = (text: string) => page.getByText(text, { exact: true }).elements().length;
  await press('Comments (0)');
  await expect.element(page.getByText('No comments yet')).toBeVisible();
  await say('Did they get enough?');
  await expect.element(comment('Did they get enough?')).toBeVisible();

  await server.simulateFault({ path: '/comment$', fault: { status: 500 } });
  await input.fill('Two litres');
  await press('Send');
  await expect.element(button(/^Your comment was not sent/)).toBeVisible();
  await expect.element(input).toHaveValue('Two litres');
  await press('Send');
  await expect.element(input).toHaveValue('');
  await expect.poll(() => seen('Two litres')).toBe(1);

  await input.fill('And tomor');
  await press('Back');
  await press(/^Comments/);
  await expect.element(input).toHaveValue('And tomor');

  await disconnect(0);
  await say('Thank you!');
  document.dispatchEvent(new Event('visibilitychange')); // reconnects at once instead of waiting for the next retry
  await expect.element(comment('Thank you!')).toBeVisible();
  expect(['Did they get enough?', 'Two litres', 'Thank you!'].map(seen)).toEqual([1, 1, 1]);
  const fromPetr = () => heard.filter((text) => text.startsWith('Petr'));
  await expect.poll(fromPetr).toEqual(['Petr Dvořák, Did they get enough?', 'Petr Dvořák, Thank you!']);
  await end();
});
