import { expect, test } from 'vitest';
import { makeSourceRef } from '../../core/SourceRef';
import { Effect } from '../../effect';
import type { CustomerConfigId } from '../../messages/shared/Ids';
import type { OutgoingUpload } from '../../services/files/OutgoingFiles';
import { initialMainScreenState } from '../../session/MainScreenState';
import type { Session } from '../../session/Session';
import { notifyUnsentFiles } from './notifyUnsentFiles';

test.each([
  ['reports a file that was not sent', 'another task', ['Not sent: plan.txt. Try again.']],
  ['does not cover the form of a new task with a notice about its file, since the task will list it', 'task', []],
])('%s', async (_, createdId, shown) => {
  const notices: string[] = [];
  const main = initialMainScreenState('company' as CustomerConfigId, 0);
  const forms = new Map([['form', { tried: [{ id: createdId }] }]]);
  const failed = { id: 'file', taskId: 'task', fileName: 'plan.txt', progress: { __tpe: 'Failed', reason: 'Broken' } };
  const session = {
    state: makeSourceRef({
      ...main,
      navigationState: [{ __tpe: 'TaskAdd', taskId: 'form' }],
      tasks: { ...main.tasks, forms },
    }),
    notices: { showNotice: (text: string) => Effect.sync(() => notices.push(text)) },
    runtime: { outgoingFiles: makeSourceRef([failed as unknown as OutgoingUpload]), navigator: {} },
  } as unknown as Session;
  await Effect.runPromise(Effect.timeoutOption(notifyUnsentFiles(session), 50));
  expect(notices).toEqual(shown);
});
