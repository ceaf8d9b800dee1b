import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { openServer } from '../../../standin/client';
import { ccId } from '../../../standin/company/configuration';
import { show, userOf } from '../../../test/mainScreen';
import { quietLog } from '../../../test/quietLog';
import { Effect } from '../../effect';
import * as ContactQuerySyntax from '../../messages/contact/ContactQuerySyntax';
import * as TaskQuerySyntax from '../../messages/task/TaskQuerySyntax';
import type { MobileRuntime } from '../../services/MobileRuntime';
import { messengerTask } from '../../services/messenger/messengerTask';

quietLog();

const answerCustomer = ({ routing, messenger }: MobileRuntime) =>
  Effect.gen(function* () {
    const query = { ...TaskQuerySyntax.empty, fullText: 'order 4802' };
    const { result } = yield* routing.task.queryTasks(undefined, { query, count: 1 });
    const { setInput, send } = yield* messenger.openConversation(messengerTask(result[0]!)!);
    yield* setInput('On its way');
    yield* send;
  });
const writeNote = ({ routing, addressBook }: MobileRuntime) =>
  Effect.gen(function* () {
    const query = { ...ContactQuerySyntax.empty, fullText: 'whitfield' };
    const { result } = yield* routing.addressBook.queryContacts(ccId, { query, count: 1 });
    const { notes, contact } = (yield* addressBook.openContact(ccId, result[0]!.id))!;
    yield* contact.update((held) => held && { ...held, selectedTab: 'Note' });
    yield* notes.write({ text: 'On its way', hashTags: new Set() });
    yield* notes.sendDraft;
  });

test.each([
  ['a customer', answerCustomer, 'may not have reached the customer'],
  ['a contact', writeNote, 'Your note may not have been saved'],
])('who has left %s before their text was refused is told, and can send it again', async (_, write, told) => {
  const server = await openServer({ fresh: true, greets: true });
  const ann = await userOf('ann', server);
  show(ann);
  await expect.element(page.getByRole('button', { name: 'Invite users' })).toBeVisible();
  await server.fault({ path: '/send$|/note/', fault: { status: 403 } });
  await Effect.runPromise(write(ann.runtime));
  await expect.element(page.getByRole('button', { name: told })).toBeVisible();
  await page.getByText('Open', { exact: true }).click();
  await page.getByRole('button', { name: 'Send again' }).click();
  await expect.element(page.getByText('Not sent')).not.toBeInTheDocument();
  await server.kill();
});
