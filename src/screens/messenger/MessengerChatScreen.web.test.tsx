import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openServer } from '../../../standin/client';
import { mountInSession } from '../../../test/inSession';
import { showMainScreen, signInUser } from '../../../test/mainScreen';
import { recordAnnouncements } from '../../../test/recordAnnouncements';
import { silenceConsole } from '../../../test/silenceConsole';
import { makeSourceRef } from '../../core/SourceRef';
import { Effect } from '../../effect';
import type { CustomerConfigId, TaskId } from '../../messages/shared/Ids';
import type { ClientTaskUpdate } from '../../messages/task/ClientTaskUpdate';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import * as TaskQuerySyntax from '../../messages/task/TaskQuerySyntax';
import { taskDefaults } from '../../messages/task/taskDefaults';
import { toMessengerTask } from '../../services/messenger/toMessengerTask';
import * as UnsentMessagesSyntax from '../../services/outbox/UnsentMessagesSyntax';
import { initialMainScreenState } from '../../session/MainScreenState';
import { openSession } from '../../session/Session';
import { parseLaunchParameters } from '../main/launchParameters';
import { messengerChatScreen } from './MessengerChatScreen';

silenceConsole();

const { runPromise } = Effect;
const button = (name: string | RegExp) => page.getByRole('button', { name });
const input = page.getByRole('textbox', { name: 'Write a message' });
const preview = button(/^Open conversation/);
/** How often the text occurs on the visible screen. */
const countVisible = (text: string) =>
  page
    .getByText(text, { exact: true })
    .elements()
    .filter((element) => element.checkVisibility()).length;
const expectOnce = (text: string) => expect.poll(() => countVisible(text)).toBe(1);
const markAllRead = async () => {
  await button('More options').click();
  await page.getByRole('menuitem', { name: 'Mark all read' }).click();
};

/** Ann and Jana have the same customer's task open. Jana uses a second server, so that faults affect only Ann. */
const setUp = async () => {
  const server = await openServer({ fresh: true, sendsInitialState: true });
  const beside = await openServer({ beside: server, sendsInitialState: true });
  const [ann, { runtime, user }] = [await signInUser('ann', server), await signInUser('jana', beside)];
  const jana = await runPromise(openSession(runtime, user));
  const query = { ...TaskQuerySyntax.empty, fullText: 'order 4802' };
  const [task] = (await runPromise(runtime.routing.task.queryTasks(undefined, { query, count: 1 }))).result;
  const chat = toMessengerTask(task!)!;
  await expect.poll(() => jana.state.now().connectionId).toBeDefined();
  await runPromise(jana.openTasks.open(chat.taskId, task!.workspaceId));
  const conversation = await runPromise(runtime.messenger.openConversation(chat));
  await runPromise(conversation.load);
  showMainScreen(ann, parseLaunchParameters({ taskId: chat.taskId }));
  await expect.element(preview).toBeVisible();
  return {
    ...{ server, ann },
    customerWrites: (text: string) => beside.writeAsCustomer(chat.messengerChat.chatRoom, text),
    janaWrites: (text: string) => runPromise(Effect.andThen(conversation.setInput(text), conversation.send)),
    /** The messages since the test began, as Jana sees them. */
    janaSees: async () => {
      const { next } = await runPromise(runtime.messenger.source.subscribe);
      const { display, pending } = (await runPromise(next)).communications.get(chat.taskId)!;
      const said = display.groups.flatMap(([, messages]) => messages.map(({ messageText }) => messageText));
      return [...said, ...pending.map(UnsentMessagesSyntax.textOf)].slice(2);
    },
    complete: () =>
      runPromise(runtime.routing.task.completeTask(task!.workspaceId, chat.taskId, { hashTags: new Set() })),
    end: async () => {
      await runPromise(jana.end);
      await beside.kill();
      await server.kill();
    },
  };
};

test('immediately shows and announces each new message from a colleague or customer, and only once', async () => {
  const { customerWrites, janaWrites, janaSees, end } = await setUp();
  await customerWrites('Hello?');
  await expectOnce('Hello?');
  await preview.click();
  await expect.element(input).toBeVisible();
  await expectOnce('Hello?');
  const heard = recordAnnouncements();
  await janaWrites('I am looking for it.');
  await expectOnce('I am looking for it.');
  await expectOnce('(New)');
  await input.fill('It comes today.');
  await button('Reply').click();
  await expectOnce('It comes today.');
  await expect.element(input).toHaveValue('');
  await expect.poll(janaSees).toContain('It comes today.'); // the message has reached the server
  await customerWrites('Thank you!');
  await expectOnce('Thank you!');
  await expect.poll(janaSees).toEqual(['Hello?', 'I am looking for it.', 'It comes today.', 'Thank you!']);
  // The simulated customer writes further messages, which are ignored here.
  const answers = () => heard.filter((text) => /looking|Thank/.test(text));
  await expect.poll(answers).toEqual(['Jana Malá, I am looking for it.', 'Karel Novák, Thank you!']);
  await end();
});

test('scrolls until a sent text of several lines is fully visible', async () => {
  const { end } = await setUp();
  await preview.click();
  for (let n = 0; n < 8; n++) {
    await input.fill(`Text ${n},\nof which\nall lines\nare seen`);
    await button('Reply').click();
    await expect.element(page.getByText(`Text ${n},`).last()).toBeInViewport({ ratio: 1 });
  }
  await end();
});

test('keeps messages marked as read after navigation, whether marked in the conversation or on the task', async () => {
  const { server, janaWrites, end } = await setUp();
  const nothingNew = () => expect.poll(() => countVisible('(New)')).toBe(0);
  await janaWrites('One');
  await preview.click();
  await expectOnce('(New)');
  await server.simulateFault({ path: '/read/', fault: { status: 500 } });
  await button('Mark all read').click();
  await expect.element(button(/^Nothing was marked as read/)).toBeVisible();
  await button('Mark all read').click();
  await nothingNew();
  await expect.element(button('Mark all read')).toBeDisabled();

  await button('Back').click();
  await janaWrites('Two');
  await expectOnce('(New)');
  await markAllRead();
  await nothingNew();
  await button('Back').click();
  await button('Menu').click();
  await button('Tasks').click();
  await button(/Messenger chat.*Karel Novák/).click();
  await expectOnce('Two');
  await nothingNew();
  await end();
});

test('keeps typed text after going back and after a failure, even if the input has no room for it', async () => {
  const { server, janaSees, end } = await setUp();
  await preview.click();
  await input.fill('It com');
  await button('Back').click();
  await preview.click();
  await expect.element(input).toHaveValue('It com');

  await input.fill('x'.repeat(2000));
  await expect.element(page.getByText(/2000 characters/)).toBeVisible();
  await input.fill('It comes today.');
  await expect.element(page.getByText(/2000 characters/)).not.toBeInTheDocument();
  await server.simulateFault({ path: '/send$', fault: { status: 500 } });
  await button('Reply').click();
  await expect.element(page.getByText('Not sent')).toBeVisible();
  await input.fill('Or tomorrow.');
  await button('Remove').click();
  await expect.element(input).toHaveValue('It comes today.\nOr tomorrow.');
  await expect.element(page.getByText('Not sent')).not.toBeInTheDocument();

  await input.fill('It comes today.');
  await server.simulateFault({ path: '/send$', fault: { status: 500 } });
  await button('Reply').click();
  await input.fill('x'.repeat(1990));
  await button('Remove').click();
  await expect.element(button(/2000 characters/)).toBeVisible();
  await button('Send again').click();
  await expect.element(page.getByText('Not sent')).not.toBeInTheDocument();
  await expectOnce('It comes today.');
  await expect.poll(janaSees).toEqual(['It comes today.']);
  await end();
});

test('sends all that was typed, even if the task is still being loaded after a new login', async () => {
  const { server, ann, janaSees, end } = await setUp();
  await preview.click();
  await input.fill('It com');
  await server.simulateFault({ path: '/task/(details|query)', fault: 'held', times: 99 });
  showMainScreen(ann);
  await expect.element(input).toHaveValue('It com');
  await input.fill('It comes today.');
  await server.clearFaults();
  await server.release();
  await button('Reply').click();
  await expect.poll(janaSees).toEqual(['It comes today.']);
  await end();
});

test('makes a completed conversation read-only, and keeps unsent texts until the user removes them', async () => {
  const { server, complete, end } = await setUp();
  await preview.click();
  await server.simulateFault({ path: '/send$', fault: { status: 403 } });
  await input.fill('It comes tomorrow.');
  await button('Reply').click();
  await expect.element(button('Send again')).toBeVisible();
  await input.fill('It comes today.');
  await complete();
  await expect.element(page.getByText('This conversation is closed.')).toBeVisible();
  await expectOnce('It comes today.');
  expect(input.elements()).toEqual([]);
  expect(button('Mark all read').elements()).toEqual([]);
  expect(button('Send again').elements()).toEqual([]);
  for (const text of ['It comes tomorrow.', 'It comes today.']) {
    await button('Remove').first().click();
    await page.getByRole('dialog').getByRole('button', { name: 'Remove' }).click();
    await expect.poll(() => countVisible(text)).toBe(0);
  }
  await end();
});

test.each<[string, string, readonly ClientTaskUpdate[]]>([
  ['the name of the customer', 'Bohumil Kubát', []],
  ['the messages of a customer without a contact', 'Dobry den, v dilne', [{ __tpe: 'UpdateContact' }]],
])('shows %s even if the task is loaded after the screen has opened', async (_, text, updates) => {
  const { server, ann, end } = await setUp();
  const { navigator, routing } = ann.runtime;
  const query = { ...TaskQuerySyntax.empty, fullText: 'v dilne' };
  const [task] = (await runPromise(routing.task.queryTasks(undefined, { query, count: 1 }))).result;
  await runPromise(routing.task.editTask(undefined, task!.id, updates));
  await server.simulateFault({ path: 'task/details', fault: 'slow' });
  await runPromise(navigator.push({ __tpe: 'TaskDetail', taskId: task!.id }));
  await runPromise(navigator.push({ __tpe: 'MessengerChat', taskId: task!.id }));
  await server.release();
  await expect.element(page.getByText(text).first()).toBeVisible();
  await end();
});

test('opens the conversation even if the task was loaded just before the screen appeared', async () => {
  const taskId = 'task' as TaskId;
  const tpe = { __tpe: 'ChatTask', tpe: { __tpe: 'MessengerChat' } } as ClientUserTask['tpe'];
  const task: ClientUserTask = { ...taskDefaults, id: taskId, label: '', due: { due: 0 }, tpe };
  const { tasks } = initialMainScreenState('firm' as CustomerConfigId, 0);
  const openConversation = vi.fn(() => Effect.succeed({}));
  const { source } = makeSourceRef({ communications: new Map() });
  const { screen: Chat } = messengerChatScreen;
  mountInSession(<Chat route={{ __tpe: 'MessengerChat', taskId }} />, {
    state: { tasks: { ...tasks, details: new Map([[taskId, { task }]]) } },
    runtime: {
      messenger: { source, openConversation, conversation: () => Effect.undefined },
      addressBook: { source: makeSourceRef(undefined).source },
    },
  });
  await expect.poll(() => openConversation).toHaveBeenCalled();
});
