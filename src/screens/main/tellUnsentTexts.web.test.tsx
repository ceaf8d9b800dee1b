import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { openServer } from '../../../standin/client';
import { show, userOf } from '../../../test/mainScreen';
import { quietLog } from '../../../test/quietLog';
import { Effect } from '../../effect';
import * as TaskQuerySyntax from '../../messages/task/TaskQuerySyntax';
import { messengerTask } from '../../services/messenger/messengerTask';

quietLog();

test('who has left a customer before the answer was refused is told, and can send it again', async () => {
  const server = await openServer({ fresh: true, greets: true });
  const ann = await userOf('ann', server);
  const { routing, messenger } = ann.runtime;
  show(ann);
  await expect.element(page.getByRole('button', { name: 'Invite users' })).toBeVisible();
  await server.fault({ path: '/send$', fault: { status: 403 } });
  const answer = Effect.gen(function* () {
    const query = { ...TaskQuerySyntax.empty, fullText: 'order 4802' };
    const { result } = yield* routing.task.queryTasks(undefined, { query, count: 1 });
    const { setInput, send } = yield* messenger.openConversation(messengerTask(result[0]!)!);
    yield* setInput('On its way');
    yield* send;
  });
  await Effect.runPromise(answer);
  await expect.element(page.getByRole('alert')).toHaveTextContent('may not have reached the customer');
  await page.getByText('Open', { exact: true }).click();
  await page.getByRole('button', { name: 'Send again' }).click();
  await expect.element(page.getByText('Not sent')).not.toBeInTheDocument();
  await server.kill();
});
