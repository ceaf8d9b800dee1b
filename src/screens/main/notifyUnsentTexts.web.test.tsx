import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openServer } from '../../../standin/client';
import { ccId } from '../../../standin/company/configuration';
import { showMainScreen, signInUser, type User } from '../../../test/mainScreen';
import { silenceConsole } from '../../../test/silenceConsole';
import type { HttpServer } from '../../core/HttpServer';
import { Effect } from '../../effect';
import * as ContactQuerySyntax from '../../messages/contact/ContactQuerySyntax';
import * as TaskQuerySyntax from '../../messages/task/TaskQuerySyntax';
import type { MobileRuntime } from '../../services/MobileRuntime';
import { toMessengerTask } from '../../services/messenger/toMessengerTask';
import type { Route } from '../../services/navigation/Route';

silenceConsole();

const orderTask = ({ routing }: MobileRuntime) => {
  const query = { ...TaskQuerySyntax.empty, fullText: 'order 4802' };
  return Effect.map(routing.task.queryTasks(undefined, { query, count: 1 }), ({ result }) => result[0]!);
};
const answerCustomer = (runtime: MobileRuntime) =>
  Effect.gen(function* () {
    const task = yield* orderTask(runtime);
    const { setInput, send } = yield* runtime.messenger.openConversation(toMessengerTask(task)!);
    yield* setInput('On its way');
    yield* send;
  });
const writeNote = ({ routing, addressBook }: MobileRuntime) =>
  Effect.gen(function* () {
    const query = { ...ContactQuerySyntax.empty, fullText: 'whitfield' };
    const { result } = yield* routing.addressBook.queryContacts(ccId, { query, count: 1 });
    const { notes, contact } = (yield* addressBook.openContact(ccId, result[0]!.id))!;
    yield* contact.update((data) => data && { ...data, selectedTab: 'Note' });
    const textContent = { content: 'On its way', isPrivate: false };
    yield* notes.createNote({ __tpe: 'TextNote', textContent, hashTags: new Set() });
  });

test.each([
  ['a message to a customer', answerCustomer, 'Your message has not reached the customer. You do not have permission.'],
  ['a note on a contact', writeNote, 'Your note was not saved. You do not have permission.'],
])('tells the user on another screen that %s was refused, and lets them resend it', async (_, write, told) => {
  const server = await openServer({ fresh: true, sendsInitialState: true });
  const ann = await signInUser('ann', server);
  showMainScreen(ann);
  await expect.element(page.getByRole('button', { name: 'Invite users' })).toBeVisible();
  await server.simulateFault({ path: '/send$|/note/', fault: { status: 403 } });
  await Effect.runPromise(write(ann.runtime));
  await expect.element(page.getByRole('button', { name: told })).toBeVisible();
  await page.getByText('Open', { exact: true }).click();
  await page.getByRole('button', { name: 'Send again' }).click();
  await expect.element(page.getByText('Not sent')).not.toBeInTheDocument();
  await server.kill();
});

const chatWithPetr = async (_: User, server: HttpServer): Promise<readonly Route[]> => {
  const { user } = await signInUser('petr', server);
  return [{ __tpe: 'UserSingle', userId: user.userId }];
};
const commentsOnOrder = async ({ runtime }: User): Promise<readonly Route[]> => {
  const { id: taskId } = await Effect.runPromise(orderTask(runtime));
  return [
    { __tpe: 'TaskDetail', taskId },
    { __tpe: 'TaskComments', taskId },
  ];
};

const pressNotice = () => page.getByText('Open', { exact: true }).click();
const openScreens = async ({ runtime }: User, screens: readonly Route[]) => {
  for (const route of screens) await Effect.runPromise(runtime.navigator.push(route));
};

test.each([
  [
    'a message to a colleague',
    chatWithPetr,
    'Send a reply',
    'Your message was not sent. You do not have permission.',
    ' (Petr Dvořák)',
    pressNotice,
  ],
  [
    'a message to a colleague whose chat is opened without the notice',
    chatWithPetr,
    'Send a reply',
    'Your message was not sent. You do not have permission.',
    '',
    openScreens,
  ],
  [
    'a comment on a task',
    commentsOnOrder,
    'Comment text',
    'Your comment was not sent. You do not have permission.',
    '',
    pressNotice,
  ],
])('tells the user why %s was refused, until they return to it', async (...given) => {
  const [, where, input, told, about, goThere] = given;
  const server = await openServer({ fresh: true, sendsInitialState: true });
  const ann = await signInUser('ann', server);
  showMainScreen(ann);
  await expect.element(page.getByRole('button', { name: 'Invite users' })).toBeVisible();
  const screens = await where(ann, server);
  await openScreens(ann, screens);
  const written = page.getByRole('textbox', { name: input });
  const refusal = { path: '/comment$|/private/[^/]*/[^/]*-[^/]*$', fault: { status: 403 } };
  await written.fill('On its way');
  await server.simulateFault(refusal);
  await server.simulateFault({ path: '/history', fault: 'held' }); // delays checking whether the text has arrived
  await userEvent.keyboard('{Enter}');
  await expect.element(written).toHaveValue('');
  for (const _screen of screens) await page.getByRole('button', { name: 'Back' }).click();
  await server.release();
  await expect.element(page.getByRole('button', { name: `${told}${about}` })).toBeVisible();
  await goThere(ann, screens);
  await expect.element(written).toHaveValue('On its way');
  await expect.element(page.getByText(told)).not.toBeInTheDocument();
  await server.simulateFault(refusal);
  await written.click();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText(told)).toBeVisible();
  // The notice has no link, because the user is already on the screen where the text was written.
  await expect.element(page.getByText('Open', { exact: true })).not.toBeInTheDocument();
  await server.kill();
});
