import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openServer } from '../../../standin/client';
import { ccId } from '../../../standin/company/configuration';
import { showMainScreen, signInUser } from '../../../test/mainScreen';
import { silenceConsole } from '../../../test/silenceConsole';
import { Effect, Redacted } from '../../effect';
import * as ContactQuerySyntax from '../../messages/contact/ContactQuerySyntax';
import * as TaskQuerySyntax from '../../messages/task/TaskQuerySyntax';
import { signIn } from './signIn';

silenceConsole();

const run = Effect.runPromise;
const button = (name: string | RegExp) => page.getByRole('button', { name });
const press = (name: string | RegExp) => button(name).click();
const email = page.getByRole('textbox', { name: 'Email' });

/** Opens the app for Ann, who begins to invite colleagues. */
const startInvitation = async () => {
  const server = await openServer({ fresh: true, sendsInitialState: true });
  const ann = await signInUser('ann', server);
  showMainScreen(ann);
  await press('Invite users');
  await email.fill('eva@example.com');
  return { server, ann };
};

test('shows an incoming call instead of the question whether to discard a form, then asks again', async () => {
  const { server, ann } = await startInvitation();
  const { call } = (await signInUser('jana', server)).runtime.routing;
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

test('goes back from other screens to an edited form when the user chooses not to discard it', async () => {
  const { server, ann } = await startInvitation();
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

test('does not ask about an edited form when the user must log in again, and reopens it after the login', async () => {
  const { server, ann } = await startInvitation();
  await server.simulateFault({ path: '/auth/1', fault: { status: 401 }, times: 2 });
  await server.expireTokens();
  await server.cutSockets();
  await press('Log in');
  await expect.element(page.getByText('Offline')).toBeVisible();
  await run(signIn(ann.runtime, { userName: 'ann@example.com', password: Redacted.make('welcome') }));
  showMainScreen(ann);
  await expect.element(email).toHaveValue('eva@example.com');
  await server.kill();
});

test('does not ask whether to discard invitations that are being sent, and offers refused ones again', async () => {
  const { server } = await startInvitation();
  await userEvent.keyboard('{Enter}petr@example.com');
  await server.simulateFault({ path: '/user$', fault: 'held' });
  await press('Send invitations');
  await press('Back');
  await expect.element(email).not.toBeInTheDocument();
  await server.release();
  await press(/^This person already has an account or an invitation.*Open$/);
  await expect.element(page.getByRole('textbox', { name: /^Email: This person/ })).toHaveValue('petr@example.com');
  await press('Back');
  await press('Discard');
  await expect.element(button('Invite users')).toBeVisible();
  await server.kill();
});

test('offers a task form again when the task was not saved and the user has left the form', async () => {
  const { server, ann } = await startInvitation();
  const name = page.getByRole('textbox', { name: 'Task Name' });
  await press('Back');
  await press('Discard');
  await run(ann.runtime.navigator.push({ __tpe: 'Tasks' }));
  await press('Add new task');
  await name.fill('Water the plants');
  await server.simulateFault({ path: '/task/create', fault: 'never', times: 3 });
  // Prevents the app from checking whether the task was created.
  await server.simulateFault({ path: '/task/details', fault: { status: 403 }, times: 9 });
  await press('Submit');
  await press('Back');
  await expect.element(name).not.toBeInTheDocument();
  await expect.element(button(/^No response from the server.*Open$/)).toBeVisible();
  await expect.element(name).not.toBeInTheDocument(); // the form does not open by itself above the list
  await run(ann.runtime.navigator.push({ __tpe: 'InviteUsers' }));
  await email.fill('eva@example.com');
  await press('Back');
  await press('Discard'); // discards the invitation, not the task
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

/** Returns a function that submits a task, lets the user leave the form, and then makes the request fail. */
const prepareTaskFailure = async ({ server, ann }: Awaited<ReturnType<typeof startInvitation>>) => {
  const { push } = ann.runtime.navigator;
  const name = page.getByRole('textbox', { name: 'Task Name' });
  await press('Back');
  await press('Discard');
  await run(push({ __tpe: 'Tasks' }));
  return async (goElsewhere: () => Promise<unknown>) => {
    await press('Add new task');
    await name.fill('Water the plants');
    await server.expireTokens();
    await server.simulateFault({ path: '/auth/1', fault: 'held' });
    await press('Submit');
    await goElsewhere();
    await server.simulateFault({ path: '/task/create', fault: { status: 500 } });
    await server.release();
    await expect.element(button(/^The task was not saved/)).toBeVisible();
    await server.clearFaults(); // removes the second fault, which is still there if the login timed out
  };
};

test('keeps the notice about an unsaved task until the user returns to its form', async () => {
  const host = await startInvitation();
  const fail = await prepareTaskFailure(host);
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

test('moves an unsaved form from below another screen to the top when its notice is pressed in the menu', async () => {
  const host = await startInvitation();
  const { push, openDrawer } = host.ann.runtime.navigator;
  const fail = await prepareTaskFailure(host);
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

test('does not mix up the selections of two task forms when one of them fails to save', async () => {
  const host = await startInvitation();
  const fail = await prepareTaskFailure(host);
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

test('lists unsaved contacts by name in the menu', async () => {
  const { server, ann } = await startInvitation();
  await press('Back');
  await press('Discard');
  await run(ann.runtime.navigator.push({ __tpe: 'AddressBook' }));
  const name = page.getByRole('textbox', { name: 'Name', exact: true });
  for (const person of ['Adams', 'Brown']) {
    await press('Add new contact');
    await page.getByRole('radio', { name: 'Person' }).click();
    await name.fill(person);
    await server.expireTokens();
    await server.simulateFault({ path: '/auth/1', fault: 'held' });
    await press('Submit');
    await press('Back');
    await server.simulateFault({ path: '/contact/', fault: { status: 403 } });
    await server.release();
    await expect
      .element(button(`The contact was not saved. You do not have permission. (${person}) Open`))
      .toBeVisible();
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

test('keeps the comments of a task open when the same task opens again above them', async () => {
  const server = await openServer({ fresh: true, sendsInitialState: true });
  showMainScreen(await signInUser('ann', server));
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

test('closes the other form for completing a task once the task is completed', async () => {
  const server = await openServer({ fresh: true, sendsInitialState: true });
  showMainScreen(await signInUser('ann', server));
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

test('does not apply the hashtags chosen for completing one task to another task', async () => {
  const server = await openServer({ fresh: true, sendsInitialState: true });
  const ann = await signInUser('ann', server);
  showMainScreen(ann);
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

/** Opens the app for Ann. Returns the route of a contact. */
const findContact = async () => {
  const server = await openServer({ fresh: true, sendsInitialState: true });
  const ann = await signInUser('ann', server);
  showMainScreen(ann);
  await expect.element(button('Menu')).toBeVisible();
  const search = { query: { ...ContactQuerySyntax.empty, fullText: 'Milena' }, count: 1 };
  const { result } = await run(ann.runtime.routing.addressBook.queryContacts(ccId, search));
  return { server, ...ann.runtime, contact: { __tpe: 'ContactSingle', contactId: result[0]!.id } as const };
};

test('asks only once whether to discard a contact that is edited on two screens, and only when both close', async () => {
  const { server, navigator, contact } = await findContact();
  await run(navigator.push(contact));
  await press('Edit');
  await page.getByRole('textbox', { name: 'Name', exact: true }).fill('Milena Nová');
  for (const route of [{ __tpe: 'Settings' }, contact] as const) await run(navigator.push(route));
  await press('Back');
  await expect.element(page.getByRole('heading', { name: 'Settings' })).toBeVisible();
  for (const route of [contact, { __tpe: 'Team' }] as const) await run(navigator.push(route));
  await press('Discard');
  await expect.element(button('Invite users')).toBeVisible();
  await server.kill();
});

test('asks whether to discard the changes of a contact although another of its tabs is selected', async () => {
  const { server, navigator, addressBook, contact } = await findContact();
  const service = (await run(addressBook.openContact(ccId, contact.contactId)))!;
  await run(service.contactOps.beginEdit);
  await run(service.contactOps.emails.put(9, { email: 'milena@example.com' }));
  await run(service.contact.update((data) => data && { ...data, selectedTab: 'Note' }));
  await run(navigator.push(contact));
  await press('Back');
  await press('Discard');
  await expect.element(button('Invite users')).toBeVisible();
  await server.kill();
});
