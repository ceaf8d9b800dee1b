import { change, changeEntry, changeField, mapValues, withEntry, withoutKey } from '../../core/change';
import { compareIds, type Id, timestampMillis } from '../../core/Id';
import { completePages, morePages } from '../../core/Pages';
import type { ClientMessengerRoomReads } from '../../messages/communication/ClientMessengerRoomReads';
import type { MessengerMessage } from '../../messages/communication/MessengerMessage';
import * as MessengerMessageSourceSyntax from '../../messages/communication/MessengerMessageSourceSyntax';
import type { CommunicationMessageId, TaskId, UserId } from '../../messages/shared/Ids';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import { noUnsentMessages } from '../outbox/UnsentMessages';
import * as UnsentMessagesSyntax from '../outbox/UnsentMessagesSyntax';
import type {
  DisplayState,
  MessengerCommunicationState,
  MessengerState,
  PendingMessage,
  UnsentToCustomer,
} from './MessengerState';

type State = MessengerCommunicationState;
type Change = (state: State) => State;
type Messages = readonly MessengerMessage[];

// Messages

export const messagesOf = ({ display }: State, taskId: TaskId): readonly MessengerMessage[] =>
  display.groups.find(([id]) => id === taskId)?.[1] ?? [];

const allMessages = ({ display }: State): Messages => display.groups.flatMap(([, messages]) => messages);

/**
 * Ids of earlier messages that could be mistaken for a new message with this text: loaded messages with the same text,
 * and messages that were sent but not loaded yet.
 */
export const findEarlierMessages = (state: State, text: string): readonly CommunicationMessageId[] => [
  ...allMessages(state).flatMap(({ messageId, messageText = '' }) =>
    UnsentMessagesSyntax.isSameText(text, messageText) ? messageId : [],
  ),
  ...state.pending.flatMap(({ serverId }) => serverId ?? []),
];

export const changeDisplay = (state: State, changes: Partial<DisplayState>): State => ({
  ...state,
  display: { ...state.display, ...changes },
});

/**
 * Removes pending messages once they have been loaded from the server. A conversation that was already completed when
 * it was opened does not load new messages. There, pending messages are removed as soon as the server has stored them.
 */
const removeLoadedTexts = (state: State): State => {
  if (state.pending.length === 0) return state;
  const known = new Set(allMessages(state).map(({ messageId }) => messageId));
  const loadsNewMessages = state.display.newer.__tpe !== 'More';
  const settled = state.pending.filter(({ serverId }) => serverId && (!loadsNewMessages || known.has(serverId)));
  return UnsentMessagesSyntax.removeMessages(state, ...settled.map(({ id }) => id));
};

/** Sorts messages by age. Of several versions of a message, keeps the last one in the list. */
const sortUnique = (messages: Messages): Messages =>
  [...new Map(messages.map((message) => [message.messageId, message])).values()].sort((a, b) =>
    compareIds(a.messageId, b.messageId),
  );

/** Adds messages to the groups of their tasks. The task `ownTaskId` has a group even if it has no messages. */
const makeMessageMerger =
  (order: (messages: Messages, received: Messages) => Messages) =>
  (state: State, ownTaskId: TaskId, messages: Messages): State => {
    const groups = new Map([[ownTaskId, []], ...state.display.groups]);
    for (const taskId of new Set(messages.map((message) => message.taskId))) {
      const received = messages.filter((message) => message.taskId === taskId);
      groups.set(taskId, sortUnique(order(groups.get(taskId) ?? [], received)));
    }
    return removeLoadedTexts(changeDisplay(state, { groups: [...groups].sort(([a], [b]) => compareIds(a, b)) }));
  };

/** Adds messages from the latest response. They replace older versions of the same messages. */
export const mergeNewerMessages = makeMessageMerger((messages, received) => [...messages, ...received]);
/** Adds a page of older messages. Keeps messages that are already loaded, because a push may have updated them. */
export const mergeOlderMessages = makeMessageMerger((messages, received) => [...received, ...messages]);

export const closeInput = (state: State): State => change(state, { closed: true });

export const addTasks = (state: State, ownTaskId: TaskId, tasks: readonly ClientUserTask[]): State => {
  const isCompleted = tasks.some(({ id, result }) => id === ownTaskId && result?.[1].__tpe === 'ChatCompleted');
  const added = { ...state, tasks: new Map([...state.tasks, ...tasks.map((task) => [task.id, task] as const)]) };
  return isCompleted ? closeInput(added) : added;
};

// Read and delivery marks

export const setUserRead = (state: State, userRead?: CommunicationMessageId): State => change(state, { userRead });

/** Moves a read or delivery mark forward. Ignores an older message. */
export const advanceMark = (state: State, mark: keyof ClientMessengerRoomReads, to?: CommunicationMessageId): State => {
  const known = state[mark];
  return to && (!known || compareIds(known, to) < 0) ? { ...state, [mark]: to } : state;
};

export const applyReads = (state: State, reads: ClientMessengerRoomReads): State =>
  (['userRead', 'otherPartyRead', 'otherPartyDeliver'] as const).reduce(
    (marked, mark) => advanceMark(marked, mark, reads[mark]),
    state,
  );

// Draft and pending messages

/** The maximum length of a message, in characters. */
export const maxInputLength = 2000;

export const setInput = (state: State, text = ''): State => {
  // The cut must not leave half of an emoji, which takes two characters.
  const kept = text.length > maxInputLength ? text.slice(0, maxInputLength).replace(/[\uD800-\uDBFF]$/, '') : text;
  return UnsentMessagesSyntax.updateDraft(state, kept);
};

/**
 * Moves a pending message back to the draft, unless the draft would become too long. In a completed conversation, the
 * message is discarded.
 */
export const withdrawText = (state: State, id: Id): State => {
  if (state.closed) return UnsentMessagesSyntax.removeMessages(state, id);
  const next = UnsentMessagesSyntax.withdrawMessage(state, id);
  return next.draft.length > maxInputLength ? state : next;
};

/** Resends a failed message. If the server has stored it as failed, it stays in the list and a new message is sent. */
export const sendAgain = (state: State, taskId: TaskId, id: Id, make: (text: string) => PendingMessage): State => {
  const failed = messagesOf(state, taskId).find(
    (one) => one.messageId === id && one.__tpe === 'OutgoingMessengerMessage' && one.state.__tpe === 'FailedToSend',
  );
  const { messageText } = failed ?? {};
  return messageText === undefined
    ? UnsentMessagesSyntax.sendAgain(state, id)
    : UnsentMessagesSyntax.queueMessages(state, make(messageText));
};

/**
 * Records that the server has stored the pending message `localId` under the id `serverId`. The message may also come
 * from another device. Adds `serverId` to `others` in all other pending messages, so that none is mistaken for it.
 */
export const markSent = (state: State, localId: Id, serverId: CommunicationMessageId): State => {
  const isOurs = [...state.takenBack, ...state.pending].some(({ id }) => id === localId);
  const updateText = (text: PendingMessage): PendingMessage =>
    text.id === localId
      ? change<PendingMessage>(text, { isAccepted: true, serverId, refusal: undefined })
      : { ...text, others: [...new Set(text.others).add(serverId)] };
  const updated = { ...state, pending: state.pending.map(updateText), takenBack: state.takenBack.map(updateText) };
  return removeLoadedTexts(
    UnsentMessagesSyntax.removeArrivedTexts(isOurs ? advanceMark(updated, 'userRead', serverId) : updated, localId),
  );
};

/**
 * Looks for pending messages among loaded ones, in case both the response and the push message were lost. A pending
 * message matches one of the user's own messages if the text is equal and the loaded message is not older.
 */
export const matchLoadedMessages = (state: State, messages: Messages, me: UserId | undefined): State =>
  messages.reduce((conversation, message) => {
    const { messageId, messageText = '' } = message;
    const isMine =
      message.__tpe === 'OutgoingMessengerMessage' && MessengerMessageSourceSyntax.userIdOf(message.from) === me;
    const unsentTexts: readonly PendingMessage[] = [...conversation.takenBack, ...conversation.pending];
    const ours = unsentTexts.find(
      (text) =>
        (text.serverId ?? messageId) === messageId &&
        !text.others?.includes(messageId) &&
        UnsentMessagesSyntax.isSameText(UnsentMessagesSyntax.textOf(text), messageText) &&
        UnsentMessagesSyntax.earliestArrivalTime(text) <= timestampMillis(messageId),
    );
    return isMine && ours ? markSent(conversation, ours.id, messageId) : conversation;
  }, state);

// Conversations

export const emptyConversation = (closed: boolean): State => ({
  display: { groups: [], newer: closed ? morePages : completePages, older: morePages },
  ...noUnsentMessages,
  closed,
  tasks: new Map(),
});

export const openConversation = (
  { communications, closedWithUnsent }: MessengerState,
  taskId: TaskId,
  closed: boolean,
): MessengerState => ({
  communications: withEntry(communications, taskId, { ...emptyConversation(closed), ...closedWithUnsent.get(taskId) }),
  closedWithUnsent: withoutKey(closedWithUnsent, taskId),
});

export const updateIfOpen = (state: MessengerState, taskId: TaskId, by: Change): MessengerState =>
  changeField(state, 'communications', (all) => changeEntry(all, taskId, by));

/** The drafts and the pending messages of all conversations, whether they are open or closed. */
export const getAllConversations = ({
  communications,
  closedWithUnsent,
}: MessengerState): MessengerState['closedWithUnsent'] => new Map([...closedWithUnsent, ...communications]);

/** Changes the draft or the pending messages of a conversation, whether it is open or closed. */
export const updateUnsentTexts = (state: MessengerState, taskId: TaskId, by: Change): MessengerState =>
  state.communications.has(taskId)
    ? updateIfOpen(state, taskId, by)
    : changeField(state, 'closedWithUnsent', (all) =>
        withEntry(
          all,
          taskId,
          UnsentMessagesSyntax.selectUnsentMessages(by({ ...emptyConversation(false), ...all.get(taskId) })),
        ),
      );

export const closeConversation = (state: MessengerState, taskId: TaskId): MessengerState => {
  const conversation = state.communications.get(taskId);
  const closed = changeField(state, 'communications', (all) => withoutKey(all, taskId));
  return conversation ? updateUnsentTexts(closed, taskId, () => conversation) : closed;
};

/** The drafts and unsent messages of all conversations, to be stored on the device. */
export const collectUnsentTexts = (state: MessengerState): ReadonlyMap<TaskId, UnsentToCustomer> =>
  mapValues(getAllConversations(state), UnsentMessagesSyntax.selectUnsentMessages);
