import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { mountInSession } from '../../../test/inSession';
import { changeField } from '../../core/change';
import { Effect } from '../../effect';
import type { TaskId } from '../../messages/shared/Ids';
import { emptyComments } from '../../session/task/CommentsState';
import type { OpenTask } from '../../session/task/TaskState';
import * as TaskStateSyntax from '../../session/task/TaskStateSyntax';
import { Labels } from '../../ui/labels/Labels';
import { taskCommentScreen } from './TaskCommentScreen';

test('says that a draft came too late if the task is gone, but lets the user go on writing while it is being loaded', async () => {
  const taskId = 'task' as TaskId;
  const { screen: Comments } = taskCommentScreen;
  const session = { comments: { loadOlder: () => Effect.void } };
  const { state } = mountInSession(<Comments route={{ __tpe: 'TaskComments', taskId }} />, { session });
  const open = (opened: OpenTask) =>
    Effect.runPromise(
      state.update((main) =>
        changeField(main, 'tasks', (tasks) => ({
          ...TaskStateSyntax.openTask(tasks, taskId, opened),
          comments: new Map([[taskId, { ...emptyComments, draft: 'Half a comment' }]]),
        })),
      ),
    );
  const tooLate = page.getByText(Labels.task.unsentText);
  await open({ failure: { reason: 'Overtaken', message: '' } });
  await expect.element(tooLate).toBeVisible();
  for (const loading of [{}, { failure: { reason: 'NotArrived', message: '' } }] as const) {
    await open(loading);
    await expect.element(page.getByRole('textbox')).toHaveValue('Half a comment');
    await expect.element(tooLate).not.toBeInTheDocument();
  }
});
