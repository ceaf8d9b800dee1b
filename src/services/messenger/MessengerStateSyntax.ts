import { change, changeAt, changeIn, mapValues, put, without } from '../../core/change';
import { compareIds, type Id, timestampMillis } from '../../core/Id';
import { complete, more } from '../../core/Pages';
import type { ClientMessengerRoomReads } from '../../messages/communication/ClientMessengerRoomReads';
import type { MessengerMessage } from '../../messages/communication/MessengerMessage';
import * as MessengerMessageSourceSyntax from '../../messages/communication/MessengerMessageSourceSyntax';
import type { CommunicationMessageId, TaskId, UserId } from '../../messages/shared/Ids';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import { nothingWritten } from '../outbox/Written';
import * as WrittenSyntax from '../outbox/WrittenSyntax';
import type {
  DisplayState,
  MessengerCommunicationState,
  MessengerState,
  PendingMessage,
  WrittenToCustomer,
} from './MessengerState';

type State = MessengerCommunicationState;
type Change = (state: State) => State;
type Messages = readonly MessengerMessage[];

// Messages

export const messagesOf = ({ display }: State, taskId: TaskId): readonly MessengerMessage[] =>
  display.groups.find(([id]) => id === taskId)?.[1] ?? [];

const allMessages = ({ display }: State): Messages => display.groups.flatMap(([, messages]) => messages);

/** Messages that must not be mistaken for a new text: loaded ones with equal text, and sent ones not loaded yet. */
export const saidBefore = (state: State, text: string): readonly CommunicationMessageId[] => [
  ...allMessages(state).flatMap(({ messageId, messageText }) => (messageText === text ? messageId : [])),
  ...state.pending.flatMap(({ sentAs }) => sentAs ?? []),
];

export const changeDisplay = (state: State, changes: Partial<DisplayState>): State => ({
  ...state,
  display: { ...state.display, ...changes },
});

/**
 * Removes pending texts whose messages are loaded. A completed conversation does not load new messages, so its texts
 * are removed as soon as they are sent.
 */
const settle = (state: State): State => {
  if (state.pending.length === 0) return state;
  const known = new Set(allMessages(state).map(({ messageId }) => messageId));
  const awaited = state.display.newer.__tpe !== 'More';
  const settled = state.pending.filter(({ sentAs }) => sentAs && (!awaited || known.has(sentAs)));
  return WrittenSyntax.removeSeen(state, ...settled.map(({ id }) => id));
};

/** Sorts messages by age. Of several versions of a message, keeps the last one in the list. */
const inOrder = (messages: Messages): Messages =>
  [...new Map(messages.map((message) => [message.messageId, message])).values()].sort((a, b) =>
    compareIds(a.messageId, b.messageId),
  );

/** Adds messages to the groups of their tasks. The conversation's own task always has a group, even an empty one. */
const join =
  (order: (messages: Messages, received: Messages) => Messages) =>
  (state: State, own: TaskId, messages: Messages): State => {
    const groups = new Map([[own, []], ...state.display.groups]);
    for (const taskId of new Set(messages.map((message) => message.taskId))) {
      const received = messages.filter((message) => message.taskId === taskId);
      groups.set(taskId, inOrder(order(groups.get(taskId) ?? [], received)));
    }
    return settle(changeDisplay(state, { groups: [...groups].sort(([a], [b]) => compareIds(a, b)) }));
  };

/** Adds messages that were requested after the loaded ones, and so replace older versions of them. */
export const putMessages = join((messages, received) => [...messages, ...received]);
/** Adds a page of older messages. Loaded versions stay: they may come from a push after the page was requested. */
export const addMessages = join((messages, received) => [...received, ...messages]);

export const closeInput = (state: State): State => change(state, { closed: true });

export const addTasks = (state: State, own: TaskId, tasks: readonly ClientUserTask[]): State => {
  const isCompleted = tasks.some(({ id, result }) => id === own && result?.[1].__tpe === 'ChatCompleted');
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

// Draft and pending texts

/** The longest text that can be sent, in characters. */
export const inputLimit = 2000;

export const setInput = (state: State, text = ''): State => {
  // The cut must not leave half of an emoji, which takes two characters.
  const kept = text.length > inputLimit ? text.slice(0, inputLimit).replace(/[\uD800-\uDBFF]$/, '') : text;
  return WrittenSyntax.type(state, kept);
};

/** Moves a pending text back to the draft if it fits there. In a completed conversation, the text is discarded. */
export const withdraw = (state: State, id: Id): State => {
  if (state.closed) return WrittenSyntax.removeSeen(state, id);
  const next = WrittenSyntax.withdraw(state, id);
  return next.draft.length > inputLimit ? state : next;
};

/** Resends a failed text. If the server has stored it as a failed message, that stays, and a new text is sent. */
export const sendAgain = (state: State, taskId: TaskId, id: Id, make: (text: string) => PendingMessage): State => {
  const failed = messagesOf(state, taskId).find(
    (one) => one.messageId === id && one.__tpe === 'OutgoingMessengerMessage' && one.state.__tpe === 'FailedToSend',
  );
  const { messageText } = failed ?? {};
  return messageText === undefined ? WrittenSyntax.sendAgain(state, id) : WrittenSyntax.add(state, make(messageText));
};

/**
 * Records that the text `localId` became the message `sentAs`, as a response or a push says. The text may also come
 * from another device. All other pending texts remember the message, so that it is not mistaken for one of them.
 */
export const markSent = (state: State, localId: Id, sentAs: CommunicationMessageId): State => {
  const isOurs = [...state.takenBack, ...state.pending].some(({ id }) => id === localId);
  const learn = (copy: PendingMessage): PendingMessage =>
    copy.id === localId
      ? change<PendingMessage>(copy, { taken: true, sentAs, refusal: undefined })
      : { ...copy, others: [...new Set(copy.others).add(sentAs)] };
  const learnt = { ...state, pending: state.pending.map(learn), takenBack: state.takenBack.map(learn) };
  return settle(WrittenSyntax.clearArrived(isOurs ? advanceMark(learnt, 'userRead', sentAs) : learnt, localId));
};

/**
 * Finds pending texts among loaded messages, in case both the response and the push were lost. A text matches the
 * user's own message if that is equal and not older than the text.
 */
export const recognise = (state: State, messages: Messages, me: UserId | undefined): State =>
  messages.reduce((conversation, message) => {
    const { messageId, messageText } = message;
    const isMine =
      message.__tpe === 'OutgoingMessengerMessage' && MessengerMessageSourceSyntax.userIdOf(message.from) === me;
    const copies: readonly PendingMessage[] = [...conversation.takenBack, ...conversation.pending];
    const ours = copies.find(
      (copy) =>
        (copy.sentAs ?? messageId) === messageId &&
        !copy.others?.includes(messageId) &&
        WrittenSyntax.textOf(copy) === messageText &&
        WrittenSyntax.writtenAt(copy) <= timestampMillis(messageId),
    );
    return isMine && ours ? markSent(conversation, ours.id, messageId) : conversation;
  }, state);

// Conversations

export const emptyConversation = (closed: boolean): State => ({
  display: { groups: [], newer: closed ? more : complete, older: more },
  ...nothingWritten,
  closed,
  tasks: new Map(),
});

const unsentOf = (state: State): State | undefined => {
  const written = WrittenSyntax.whatToKeep(state);
  return written && { ...emptyConversation(false), ...written };
};

export const open = ({ communications, unsent }: MessengerState, taskId: TaskId, closed: boolean): MessengerState => {
  const { display } = emptyConversation(closed);
  const left = unsent.get(taskId) ?? emptyConversation(closed);
  return {
    communications: put(communications, taskId, settle({ ...left, display, closed })),
    unsent: without(unsent, taskId),
  };
};

export const close = ({ communications, unsent }: MessengerState, taskId: TaskId): MessengerState => {
  const state = communications.get(taskId);
  return {
    communications: without(communications, taskId),
    unsent: state ? put(unsent, taskId, unsentOf(state)) : unsent,
  };
};

/** Changes a conversation if it is open. */
export const changeOpen = (state: MessengerState, taskId: TaskId, by: Change): MessengerState =>
  changeIn(state, 'communications', (all) => changeAt(all, taskId, by));

/** All conversations that may have a draft or unsent texts, whether they are open or closed. */
export const allOf = ({ communications, unsent }: MessengerState): ReadonlyMap<TaskId, State> =>
  new Map([...unsent, ...communications]);

/** Changes the draft or the pending texts of a conversation, whether it is open or closed. */
export const changeWritten = (state: MessengerState, taskId: TaskId, by: Change): MessengerState =>
  state.communications.has(taskId)
    ? changeOpen(state, taskId, by)
    : changeIn(state, 'unsent', (all) => put(all, taskId, unsentOf(by(all.get(taskId) ?? emptyConversation(true)))));

/** The drafts and unsent texts of all conversations, to be stored on the device. */
export const writtenIn = (state: MessengerState): ReadonlyMap<TaskId, WrittenToCustomer> =>
  mapValues(allOf(state), WrittenSyntax.whatToKeep);
