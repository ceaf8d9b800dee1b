import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { mountInSession } from '../../../test/inSession';
import { completePages } from '../../core/Pages';
import { makeSourceRef } from '../../core/SourceRef';
import { Effect } from '../../effect';
import type { TaskId, UserId } from '../../messages/shared/Ids';
import * as MessengerStateSyntax from '../../services/messenger/MessengerStateSyntax';
import { MessengerTaskBody } from './MessengerTaskBody';

test('lets the user open a conversation without messages', async () => {
  const [taskId, currentUserId] = ['task' as TaskId, 'me' as UserId];
  const conversation = MessengerStateSyntax.changeDisplay(MessengerStateSyntax.emptyConversation(false), {
    older: completePages,
  });
  const { source } = makeSourceRef({ communications: new Map([[taskId, conversation]]) });
  const push = vi.fn(() => Effect.void);
  mountInSession(
    <MessengerTaskBody
      taskId={taskId}
      currentUserId={currentUserId}
      users={new Map()}
      today={0}
      signal={() => Effect.void}
    />,
    { runtime: { messenger: { source }, navigator: { push } } },
  );
  await page.getByRole('button', { name: 'Open conversation' }).click();
  expect(push).toHaveBeenCalledExactlyOnceWith({ __tpe: 'MessengerChat', taskId });
});
