import { Logger } from '../../core/Logger';
import { map, type Source } from '../../core/SourceRef';
import { Effect } from '../../effect';
import type { TaskId } from '../../messages/shared/Ids';
import type { MobileRuntime } from '../../services/MobileRuntime';
import type { MessengerConversationOps } from '../../services/messenger/MessengerConversationOps';
import { toMessengerTask } from '../../services/messenger/toMessengerTask';
import type { Session } from '../../session/Session';
import { findKnownTask } from '../../session/task/OpenTasks';
import { runOrNotify } from '../../ui/components/runOrNotify';
import { Labels } from '../../ui/labels/Labels';
import type { ShownConversation } from './conversationRows';

/**
 * A task's conversation, or undefined until it has been opened. Does not include the draft, so that typing does not
 * render the messages again.
 */
export const getConversationSource = (
  { messenger }: MobileRuntime,
  taskId: TaskId,
): Source<ShownConversation | undefined> =>
  map(messenger.source, ({ communications }) => {
    const chat = communications.get(taskId);
    if (!chat) return undefined;
    const { draft: _, takenBack: __, recentDrafts: ___, ...conversation } = chat;
    return conversation;
  });

/** Runs `act` on the conversation of a task, and opens the conversation first if necessary. */
export const runInConversation = <E>(
  { runtime: { messenger }, state }: Session,
  taskId: TaskId,
  act: (conversation: MessengerConversationOps) => Effect.Effect<unknown, E>,
): Effect.Effect<unknown, E> =>
  Effect.flatMap(messenger.conversation(taskId), (open) => {
    if (open) return act(open); // after a new login, the task may still be loading
    const task = findKnownTask(state.now(), taskId);
    const chat = task && toMessengerTask(task);
    return chat ? Effect.flatMap(messenger.openConversation(chat), act) : Effect.void;
  });

export const markAllRead = (session: Session, taskId: TaskId) =>
  runOrNotify(
    session,
    runInConversation(session, taskId, ({ markRead }) => markRead),
    Labels.notDone.markRead,
    'Could not mark all messages read',
    Logger.warn,
  );
