import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openServer } from '../../../standin/client';
import { ccId } from '../../../standin/company/configuration';
import { show, userOf } from '../../../test/mainScreen';
import { quietLog } from '../../../test/quietLog';
import { Effect, Redacted } from '../../effect';
import * as ContactQuerySyntax from '../../messages/contact/ContactQuerySyntax';
import * as TaskQuerySyntax from '../../messages/task/TaskQuerySyntax';
import { signIn } from './signIn';

quietLog();

const run = Effect.runPromise;
const button = (name: string | RegExp) => page.getByRole('button', { name });
const press = (name: string | RegExp) => button(name).click();
const email = page.getByRole('textbox', { name: 'Email' });

/** Somebody who is inviting colleagues. */
const annWrites = async () => {
  const server = await openServer({ fresh: true, greets: true });
  const ann = await userOf('ann', server);
  show(ann);
  await press('Invite users');
  await email.fill('eva@example.com');
  return { server, ann };
};

test('a call that comes in covers the question whether to discard', async () => {
  const { server, ann } = await annWrites();
  const { call } = (await userOf('jana', server)).runtime.routing;
  await press('Back');
  await expect.element(button('Keep editing')).toHaveFocus();
  const target = { __tpe: 'UserTarget', userId: ann.user.userId } as const;
  const sessionId = await run(call.dial({ target, skills: new Set(), hashTags: [] }));
  await expect.element(page.getByRole('heading', { name: 'Jana Malá' })).toBeVisible();
  await expect.element(button('Keep editing')).not.toBeInTheDocument();
  await expect.poll(() => document.activeElement?.textContent).toContain('Jana Malá');
  await run(call.release(sessionId));
  await press('Keep editing');
  await expect.element(email).toHaveValue('eva@example.com');
  await server.kill();
});

test('who keeps what they write comes back to it from the screens above', async () => {
  const { server, ann } = await annWrites();
  const { push } = ann.runtime.navigator;
  await run(push({ __tpe: 'Settings' }));
  await run(push({ __tpe: 'Groups' }));
  await run(push({ __tpe: 'Team' }));
  await press('Keep editing');
  await expect.element(email).toBeVisible();
  await expect.element(email).toHaveValue('eva@example.com');
  await press('Back');
  await press('Discard');
  await expect.element(button('Invite users')).toBeVisible();
  await server.kill();
});

test('who has to log in again is not asked, and finds what they were writing', async () => {
  const { server, ann } = await annWrites();
  await server.fault({ path: '/auth/1', fault: { status: 401 }, times: 2 });
  await server.expireTokens();
  await server.cutSockets();
  await press('Log in');
  await expect.element(page.getByText('Offline')).toBeVisible();
  await run(signIn(ann.runtime, { userName: 'ann@example.com', password: Redacted.make('welcome') }));
  show(ann);
  await expect.element(email).toHaveValue('eva@example.com');
  await server.kill();
});

test('who leaves while invitations are sent is asked nothing, and finds those again that were refused', async () => {
  const { server } = await annWrites();
  await userEvent.keyboard('{Enter}petr@example.com');
  await server.fault({ path: '/user$', fault: 'held' });
  await press('Send invitations');
  await press('Back');
  await expect.element(email).not.toBeInTheDocument();
  await server.release();
  await press(/^This person is a user or invited already.*Open$/);
  await expect.element(page.getByRole('textbox', { name: /^Email: This person/ })).toHaveValue('petr@example.com');
  await press('Back');
  await press('Discard');
  await expect.element(button('Invite users')).toBeVisible();
  await server.kill();
});

test('a task that was left while it was saved comes back when that has failed', async () => {
  const { server, ann } = await annWrites();
  const name = page.getByRole('textbox', { name: 'Task Name' });
  await press('Back');
  await press('Discard');
  await run(ann.runtime.navigator.push({ __tpe: 'Tasks' }));
  await press('Add new task');
  await name.fill('Water the plants');
  await server.fault({ path: '/task/create', fault: 'never', times: 3 });
  await server.fault({ path: '/task/details', fault: { status: 403 }, times: 9 }); // so it cannot be looked for
  await press('Submit');
  await press('Back');
  await expect.element(name).not.toBeInTheDocument();
  await expect.element(button(/^No answer came.*Open$/)).toBeVisible();
  await expect.element(name).not.toBeInTheDocument(); // the list is not taken from under the finger
  await run(ann.runtime.navigator.push({ __tpe: 'InviteUsers' }));
  await email.fill('eva@example.com');
  await press('Back');
  await press('Discard'); // which says nothing of the task
  await expect.element(email).not.toBeInTheDocument();
  await button('Close').click();
  await press('Menu');
  await press('Not sent: Water the plants');
  await expect.element(name).toHaveValue('Water the plants');
  await expect.element(button('Submit')).toBeEnabled();
  await press('Back');
  await press('Discard');
  await expect.element(button('Add new task')).toBeVisible();
  await server.kill();
});

/** A task is sent, and fails while its user is elsewhere. */
const taskFails = async ({ server, ann }: Awaited<ReturnType<typeof annWrites>>) => {
  const { push } = ann.runtime.navigator;
  const name = page.getByRole('textbox', { name: 'Task Name' });
  await press('Back');
  await press('Discard');
  await run(push({ __tpe: 'Tasks' }));
  return async (goElsewhere: () => Promise<unknown>) => {
    await press('Add new task');
    await name.fill('Water the plants');
    await server.expireTokens();
    await server.fault({ path: '/auth/1', fault: 'held' });
    await press('Submit');
    await goElsewhere();
    await server.fault({ path: '/task/create', fault: { status: 500 } });
    await server.release();
    await expect.element(button(/^The task was not saved/)).toBeVisible();
    await server.endFaults(); // on a slow machine the login has timed out, and the second one still waits
  };
};

test('what tells that a task was not saved stays until its user is in the form, to which nothing else leads them', async () => {
  const host = await annWrites();
  const fail = await taskFails(host);
  const name = page.getByRole('textbox', { name: 'Task Name' });
  const notice = button(/^The task was not saved/);
  await fail(async () => {
    await press('Back');
    await run(host.ann.runtime.navigator.push({ __tpe: 'InviteUsers' }));
  });
  await press('Back');
  await expect.element(button('Add new task')).toBeVisible();
  await press(/^The task was not saved.*\(Water the plants\) Open$/);
  await expect.element(name).toHaveValue('Water the plants');
  await expect.element(notice).not.toBeInTheDocument();
  await press('Back');
  await press('Discard');

  await fail(() => press('Back'));
  await press('Menu');
  await press('Not sent: Water the plants');
  await expect.element(name).toHaveValue('Water the plants');
  await expect.element(notice).not.toBeInTheDocument();
  await press('Submit');
  await expect.element(page.getByRole('heading', { name: 'Water the plants' })).toBeVisible();
  expect(notice.query()).toBeNull();
  await host.server.kill();
});

test('a form that lies below another screen comes up from an open menu, and is there once', async () => {
  const host = await annWrites();
  const { push, openDrawer } = host.ann.runtime.navigator;
  const fail = await taskFails(host);
  await fail(async () => {
    await run(push({ __tpe: 'InviteUsers' }));
    await run(openDrawer('left'));
  });
  const menu = page.getByRole('dialog', { name: 'Menu' });
  await menu.getByRole('button', { name: /^The task was not saved.*Open$/ }).click();
  await expect.element(page.getByRole('textbox', { name: 'Task Name' })).toHaveValue('Water the plants');
  await expect.element(menu).not.toBeInTheDocument();
  await press('Back');
  await press('Discard');
  await expect.element(email).toBeVisible();
  await press('Back');
  await expect.element(button('Add new task')).toBeVisible();
  await host.server.kill();
});

test('a form that comes back does not get between another one and what is chosen there', async () => {
  const host = await annWrites();
  const fail = await taskFails(host);
  await fail(async () => {
    await press('Back');
    await press('Add new task');
    await page.getByRole('textbox', { name: 'Task Name' }).fill('Feed the cat');
    await press(/^Assigned to/);
  });
  await page.getByRole('checkbox', { name: 'Josef Beneš' }).click();
  await press('Select');
  await expect.element(page.getByRole('textbox', { name: 'Task Name' })).toHaveValue('Feed the cat');
  await expect.element(button('Assigned to: Josef Beneš')).toBeVisible();
  await press(/Open$/);
  await expect.element(page.getByRole('textbox', { name: 'Task Name' })).toHaveValue('Water the plants');
  await press(/^Assigned to/);
  await page.getByRole('checkbox', { name: 'Radek Blažek' }).click();
  await press('Select');
  await expect.element(button('Assigned to: Radek Blažek')).toBeVisible();
  await host.server.kill();
});

test('contacts that could not be saved stand in the menu by their names', async () => {
  const { server, ann } = await annWrites();
  await press('Back');
  await press('Discard');
  await run(ann.runtime.navigator.push({ __tpe: 'AddressBook' }));
  const name = page.getByRole('textbox', { name: 'Name', exact: true });
  for (const person of ['Adams', 'Brown']) {
    await press('Add new contact');
    await page.getByRole('radio', { name: 'Person' }).click();
    await name.fill(person);
    await server.expireTokens();
    await server.fault({ path: '/auth/1', fault: 'held' });
    await press('Submit');
    await press('Back');
    await server.fault({ path: '/contact/', fault: { status: 403 } });
    await server.release();
    await expect.element(button(`The contact was not saved. You may not do this. (${person}) Open`)).toBeVisible();
  }
  await press('Menu');
  await expect.element(button('Not sent: Brown')).toBeVisible();
  await press('Not sent: Adams');
  await expect.element(name).toHaveValue('Adams');
  await server.kill();
});

const openTask = async () => {
  await button(/^Notifications/)
    .last()
    .click();
  await button(/Offer for the school/)
    .first()
    .click();
};

test('the comments on a task stay when it is opened above them and left again', async () => {
  const server = await openServer({ fresh: true, greets: true });
  show(await userOf('ann', server));
  await openTask();
  await press(/^Comments/);
  const comment = page.getByText('Sure.', { exact: true });
  await expect.element(comment).toBeInViewport();
  await openTask();
  await expect.element(button(/^Comments/)).toBeInViewport();
  await button('Back').last().click();
  await expect.element(comment).toBeInViewport();
  await server.kill();
});

test('who closes a task above the form in which they had begun to do so is not asked to close it again', async () => {
  const server = await openServer({ fresh: true, greets: true });
  show(await userOf('ann', server));
  const chooseTag = async () => {
    await openTask();
    await button('Complete task').last().click();
    await page.getByRole('checkbox').last().click();
  };
  await chooseTag();
  await chooseTag();
  await button('Complete task').last().click();
  await expect.element(page.getByText('Task closed').last()).toBeVisible();
  await press('Back');
  await expect.element(button(/^Comments/)).toBeVisible();
  await server.kill();
});

test('what was chosen to close one task is not chosen for another below', async () => {
  const server = await openServer({ fresh: true, greets: true });
  const ann = await userOf('ann', server);
  show(ann);
  await expect.element(button(/^Notifications/).last()).toBeVisible();
  for (const fullText of ['Return of 12 phones', 'Send the numbers of last month']) {
    const find = { query: { ...TaskQuerySyntax.empty, fullText }, count: 1 };
    const { result } = await run(ann.runtime.routing.task.queryTasks(undefined, find));
    await run(ann.runtime.navigator.push({ __tpe: 'TaskDetail', taskId: result[0]!.id }));
    await button('Complete task').last().click();
  }
  await page.getByRole('checkbox').last().click();
  await button('Complete task').last().click();
  await expect.element(page.getByText('Task closed').last()).toBeVisible();
  await press('Back');
  await expect.element(button('Complete task')).toBeDisabled();
  await server.kill();
});

test('a contact that is edited on two screens is asked about once', async () => {
  const server = await openServer({ fresh: true, greets: true });
  const ann = await userOf('ann', server);
  show(ann);
  await expect.element(button('Menu')).toBeVisible();
  const { navigator, routing } = ann.runtime;
  const search = { query: { ...ContactQuerySyntax.empty, fullText: 'Milena' }, count: 1 };
  const { result } = await run(routing.addressBook.queryContacts(ccId, search));
  const contact = { __tpe: 'ContactSingle', contactId: result[0]!.id } as const;
  await run(navigator.push(contact));
  await press('Edit');
  await page.getByRole('textbox', { name: 'Name', exact: true }).fill('Milena Nová');
  for (const route of [{ __tpe: 'TaskQueryFilter' }, contact, { __tpe: 'Team' }] as const)
    await run(navigator.push(route));
  await press('Discard');
  await expect.element(button('Invite users')).toBeVisible();
  await server.kill();
});
