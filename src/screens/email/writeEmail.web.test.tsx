import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { openServer } from '../../../standin/client';
import { showMainScreen, signInUser } from '../../../test/mainScreen';
import { silenceConsole } from '../../../test/silenceConsole';
import { Effect } from '../../effect';
import * as TaskQuerySyntax from '../../messages/task/TaskQuerySyntax';
import { parseLaunchParameters } from '../main/launchParameters';

silenceConsole();

const { runPromise } = Effect;
const button = (name: string | RegExp) => page.getByRole('button', { name });
const press = (name: string | RegExp) => button(name).last().click();
const text = () => page.getByRole('textbox', { name: 'Compose e-mail' }).last();
const question = page.getByRole('heading', { name: 'Discard your changes?' });

/** Shows Ann an e-mail in a task. Jana is signed in too. */
const setUp = async (subject = 'two phones missing', mail = /^Received Unread Thomas Finch/) => {
  const server = await openServer({ fresh: true, sendsInitialState: true });
  const [ann, jana] = [await signInUser('ann', server), await signInUser('jana', server)];
  const { task, email } = jana.runtime.routing;
  const find = { query: { ...TaskQuerySyntax.empty, fullText: subject }, count: 9 };
  const { result } = await runPromise(task.queryTasks(undefined, find));
  const taskId = result.find(({ tpe }) => tpe.__tpe === 'EmailCommunicationTask')!.id;
  showMainScreen(ann, parseLaunchParameters({ taskId }));
  await button(mail).click();
  return { server, ann, taskId, email, thread: () => runPromise(email.emailConversation(taskId)) };
};

test("sends a reply only once even if the response is lost, and shows a colleague's reply at once", async () => {
  const { server, ann, email, taskId, thread } = await setUp();
  const before = await thread();
  await press('Reply');
  await expect.element(text()).toHaveFocus();
  await expect.element(button('Send')).toBeDisabled();
  await text().fill('They are on their way.');
  await press(/^To: Thomas Finch/);
  await press('Remove Thomas Finch');
  await expect.element(page.getByText('Add a recipient')).toBeVisible();
  await expect.element(button('Send')).toBeDisabled();
  await press('To: Click to add');
  await press('Select contact: Search');
  await page.getByRole('textbox', { name: 'Search' }).fill('finch');
  await press(/Thomas Finch/);

  await server.simulateFault({ path: '/email/send', fault: 'lost' });
  await press('Send');
  await expect.element(button(/^Your e-mail was sent/)).toBeVisible();
  await expect.element(text()).not.toBeInTheDocument();
  const [reply, ...others] = await thread();
  expect(others.map(({ mailId }) => mailId)).toEqual(before.map(({ mailId }) => mailId));
  expect(reply).toMatchObject({ from: { userId: ann.user.userId }, preview: /^They are on their way/ });

  await press('Back');
  const { source } = reply!.from;
  if (source.__tpe !== 'EmailGatewaySource') throw new Error('Not sent from an account of the company');
  const answer = { from: source.account, gw: source.gwId, subject: 'From Jana', plaintextBody: 'And two more.' };
  const to = { to: ['finch@example.com'], cc: [], bcc: [], attachments: [], mailAttachments: [] };
  await runPromise(email.sendEmail(taskId, { ...answer, ...to, locale: 'en_US', addSignature: false }));
  await expect.element(button(/^Sent Unread Jana .* From Jana And two more/)).toBeVisible();
  await expect.element(button(/^Sent Me .* They are on their way/)).toBeVisible();
  await server.kill();
});

test('keeps the text when the user goes back by mistake, and when another composer opens above this one', async () => {
  const { server, ann, taskId, thread } = await setUp();
  await press('Forward');
  await text().fill('Do you know more?');
  await press('Back');
  await expect.element(question).toBeVisible();
  await press('Keep editing');

  const oldest = (await thread()).at(-1)!;
  await runPromise(ann.runtime.navigator.push({ __tpe: 'EmailDetail', taskId, mailId: oldest.mailId }));
  await press('Reply all');
  await expect.element(text()).toHaveValue('');
  await text().fill('Never mind');
  await press('Back');
  await press('Discard');
  await press('Back');
  await expect.element(text()).toHaveValue('Do you know more?');
  await expect.element(page.getByText('Add a recipient')).toBeVisible();
  await server.kill();
});

test('closes a composer below another screen once its e-mail has been sent, without asking the user', async () => {
  const { server, ann } = await setUp();
  await press('Reply');
  await text().fill('Thank you.');
  await server.simulateFault({ path: '/email/send', fault: 'held' });
  await press('Send');
  await expect.element(page.getByText('Sending')).toBeVisible();
  await runPromise(ann.runtime.navigator.push({ __tpe: 'Settings' }));
  await server.release();
  await expect.element(button(/^Your e-mail was sent/)).toBeVisible();
  await expect.element(text()).not.toBeInTheDocument();
  await expect.element(question).not.toBeInTheDocument();
  await server.kill();
});

test('does not ask whether to discard an e-mail that is being sent, and offers it again if sending fails', async () => {
  const { server, thread } = await setUp();
  const before = await thread();
  const sendAndLeave = async () => {
    await server.simulateFault({ path: '/email/conversation', fault: 'held' });
    await press('Send');
    await expect.element(page.getByText('Sending')).toBeVisible();
    await press('Back');
    await expect.element(text()).not.toBeInTheDocument();
    await expect.element(question).not.toBeInTheDocument();
    await server.release();
  };
  await press('Reply');
  await text().fill('Thank you.');
  await server.simulateFault({ path: '/email/send', fault: { status: 403 } });
  await sendAndLeave();
  await expect.element(button(/^Your e-mail was not sent/)).toBeVisible();
  await expect.element(button('Reply all')).toBeVisible(); // the composer does not open by itself
  await press(/^Your e-mail was not sent.* Open$/);
  await expect.element(text()).toHaveValue('Thank you.');
  await sendAndLeave();
  await expect.element(button(/^Your e-mail was sent/)).toBeVisible();
  expect(await thread()).toHaveLength(before.length + 1);
  await press('Back');
  await expect.element(button(/^Sent Me .* Thank you/)).toBeVisible();
  await server.kill();
});

test('shows which files are forwarded, also after sending has failed', async () => {
  const { server } = await setUp('rozbitý headset', /With attachment/);
  await press('Forward');
  await expect.element(button('To: Click to add')).toHaveFocus();
  await expect.element(page.getByText('photo.png', { exact: true }).last()).toBeVisible();
  // The composer shows the file name, and so does the covered screen of the original e-mail.
  expect(page.getByText('photo.png', { exact: true }).elements()).toHaveLength(2);

  await press('To: Click to add');
  await press(/^Autoservis/);
  await text().fill('Is it one of yours?');
  await server.simulateFault({ path: '/email/send', fault: { status: 403 } });
  await server.simulateFault({ path: '/email/conversation', fault: 'held' });
  await press('Send');
  for (const screen of ['Send', 'Forward', 'Complete task']) {
    await press('Back');
    await expect.element(button(screen)).not.toBeInTheDocument();
  }
  await server.release();
  await press(/^Your e-mail was not sent.*Open$/);
  await expect.element(page.getByText('photo.png', { exact: true })).toBeVisible();
  await server.kill();
});
