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

/** What a text that is written now cannot be: the messages that say the same, and those that are not loaded yet. */
export const saidBefore = (state: State, text: string): readonly CommunicationMessageId[] => [
  ...allMessages(state).flatMap(({ messageId, messageText }) => (messageText === text ? messageId : [])),
  ...state.pending.flatMap(({ sentAs }) => sentAs ?? []),
];

export const changeDisplay = (state: State, changes: Partial<DisplayState>): State => ({
  ...state,
  display: { ...state.display, ...changes },
});

/** A copy goes when its message is there, or as soon as it is sent where no new messages are awaited. */
const settle = (state: State): State => {
  if (state.pending.length === 0) return state;
  const known = new Set(allMessages(state).map(({ messageId }) => messageId));
  const awaited = state.display.newer.__tpe !== 'More';
  const settled = state.pending.filter(({ sentAs }) => sentAs && (!awaited || known.has(sentAs)));
  return WrittenSyntax.removeSeen(state, ...settled.map(({ id }) => id));
};

/** Of two versions of a message the later one in the list counts. */
const inOrder = (messages: Messages): Messages =>
  [...new Map(messages.map((message) => [message.messageId, message])).values()].sort((a, b) =>
    compareIds(a.messageId, b.messageId),
  );

/** The conversation's own task always has a group, if only an empty one. */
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

/** For messages that were asked for after those held. */
export const putMessages = join((messages, received) => [...messages, ...received]);
/** For pages of the history: what a push has brought since they were asked for is newer than they are. */
export const addMessages = join((messages, received) => [...received, ...messages]);

export const closeInput = (state: State): State => change(state, { closed: true });

export const addTasks = (state: State, own: TaskId, tasks: readonly ClientUserTask[]): State => {
  const isCompleted = tasks.some(({ id, result }) => id === own && result?.[1].__tpe === 'ChatCompleted');
  const added = { ...state, tasks: new Map([...state.tasks, ...tasks.map((task) => [task.id, task] as const)]) };
  return isCompleted ? closeInput(added) : added;
};

// Marks

export const setUserRead = (state: State, userRead?: CommunicationMessageId): State => change(state, { userRead });

/** Marks only move forward. */
export const advanceMark = (state: State, mark: keyof ClientMessengerRoomReads, to?: CommunicationMessageId): State => {
  const known = state[mark];
  return to && (!known || compareIds(known, to) < 0) ? { ...state, [mark]: to } : state;
};

export const applyReads = (state: State, reads: ClientMessengerRoomReads): State =>
  (['userRead', 'otherPartyRead', 'otherPartyDeliver'] as const).reduce(
    (marked, mark) => advanceMark(marked, mark, reads[mark]),
    state,
  );

// What the user writes

/** The longest text that can be sent, in characters. */
export const inputLimit = 2000;

export const setInput = (state: State, text = ''): State => {
  // The cut must not leave half an emoji.
  const kept = text.length > inputLimit ? text.slice(0, inputLimit).replace(/[\uD800-\uDBFF]$/, '') : text;
  return WrittenSyntax.type(state, kept);
};

/** The text of a copy returns to the input, or to nowhere once that is closed. It stays while there is no room. */
export const withdraw = (state: State, id: Id): State => {
  if (state.closed) return WrittenSyntax.removeSeen(state, id);
  const next = WrittenSyntax.withdraw(state, id);
  return next.draft.length > inputLimit ? state : next;
};

/** What could not be sent is sent again. What the service has kept as such stays, and is written anew. */
export const sendAgain = (state: State, taskId: TaskId, id: Id, make: (text: string) => PendingMessage): State => {
  const failed = messagesOf(state, taskId).find(
    (one) => one.messageId === id && one.__tpe === 'OutgoingMessengerMessage' && one.state.__tpe === 'FailedToSend',
  );
  const { messageText } = failed ?? {};
  return messageText === undefined ? WrittenSyntax.sendAgain(state, id) : WrittenSyntax.add(state, make(messageText));
};

/**
 * The server has a text, mostly one of ours. Its answer tells so, or a push, which also helps when the answer was lost. All
 * others here remember the message, so that no equal one is taken for it.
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
 * Messages that the server has. Some may be ours, if neither the answer nor the push arrived: those that are newer than
 * our copies.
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

/** Changes a conversation that is open. */
export const changeOpen = (state: MessengerState, taskId: TaskId, by: Change): MessengerState =>
  changeIn(state, 'communications', (all) => changeAt(all, taskId, by));

/** The conversations in which something may be written, also those that have been closed since. */
export const allOf = ({ communications, unsent }: MessengerState): ReadonlyMap<TaskId, State> =>
  new Map([...unsent, ...communications]);

/** Changes what was written in a conversation, whether it is open or not. */
export const changeWritten = (state: MessengerState, taskId: TaskId, by: Change): MessengerState =>
  state.communications.has(taskId)
    ? changeOpen(state, taskId, by)
    : changeIn(state, 'unsent', (all) => put(all, taskId, unsentOf(by(all.get(taskId) ?? emptyConversation(true)))));

/** What would be missed if the app ended now. */
export const writtenIn = (state: MessengerState): ReadonlyMap<TaskId, WrittenToCustomer> =>
  mapValues(allOf(state), WrittenSyntax.whatToKeep);
