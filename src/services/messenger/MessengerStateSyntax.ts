import { change, changeAt, changeIn, mapValues, put, without } from '../../core/change';
import { compareIds, timestampMillis } from '../../core/Id';
import { complete, more } from '../../core/Pages';
import { same } from '../../core/same';
import type { ClientMessengerRoomReads } from '../../messages/communication/ClientMessengerRoomReads';
import type { MessengerMessage } from '../../messages/communication/MessengerMessage';
import type { CommunicationMessageId, TaskId, UserId } from '../../messages/shared/Ids';
import type { ClientUserTask } from '../../messages/task/ClientUserTask';
import type {
  DisplayState,
  MessengerCommunicationState,
  MessengerState,
  PendingMessage,
  WrittenToCustomer,
} from './MessengerState';

type State = MessengerCommunicationState;
type Change = (state: State) => State;

// Messages

export const messagesOf = ({ display }: State, taskId: TaskId): readonly MessengerMessage[] =>
  display.groups.find(([id]) => id === taskId)?.[1] ?? [];

export const messageIds = ({ display }: State): ReadonlySet<CommunicationMessageId> =>
  new Set(display.groups.flatMap(([, messages]) => messages.map(({ messageId }) => messageId)));

export const changeDisplay = (state: State, changes: Partial<DisplayState>): State => ({
  ...state,
  display: { ...state.display, ...changes },
});

/**
 * A pending message goes when the one that the server made of it is there,
 * or as soon as it is sent where no new messages are awaited.
 */
const settle = (state: State): State => {
  if (state.pending.length === 0) return state;
  const held = messageIds(state);
  const awaited = state.display.newer.__tpe !== 'More';
  return { ...state, pending: state.pending.filter(({ sentAs }) => !sentAs || (awaited && !held.has(sentAs))) };
};

type Messages = readonly MessengerMessage[];
/** Of two versions of a message the later one in the list counts. */
const inOrder = (messages: Messages): Messages =>
  [...new Map(messages.map((message) => [message.messageId, message])).values()].sort((a, b) =>
    compareIds(a.messageId, b.messageId),
  );

/** The conversation's own task always has a group, if only an empty one. */
const join =
  (order: (held: Messages, received: Messages) => Messages) =>
  (state: State, own: TaskId, messages: Messages): State => {
    const groups = new Map([[own, []], ...state.display.groups]);
    for (const taskId of new Set(messages.map((message) => message.taskId))) {
      const received = messages.filter((message) => message.taskId === taskId);
      groups.set(taskId, inOrder(order(groups.get(taskId) ?? [], received)));
    }
    return settle(changeDisplay(state, { groups: [...groups].sort(([a], [b]) => compareIds(a, b)) }));
  };

/** For messages that were asked for after those held. */
export const putMessages = join((held, received) => [...held, ...received]);
/** For pages of the history: what a push has brought since they were asked for is newer than they are. */
export const addMessages = join((held, received) => [...received, ...held]);

export const closeInput = (state: State): State => ({ ...state, input: { ...state.input, closed: true } });

export const addTasks = (state: State, own: TaskId, tasks: readonly ClientUserTask[]): State => {
  const isCompleted = tasks.some(({ id, result }) => id === own && result?.[1].__tpe === 'ChatCompleted');
  const added = { ...state, tasks: new Map([...state.tasks, ...tasks.map((task) => [task.id, task] as const)]) };
  return isCompleted ? closeInput(added) : added;
};

// Marks

export const setUserRead = (state: State, userRead?: CommunicationMessageId): State => change(state, { userRead });

/** Marks only move forward. */
export const advance = (state: State, mark: keyof ClientMessengerRoomReads, to?: CommunicationMessageId): State => {
  const held = state[mark];
  return to && (!held || compareIds(held, to) < 0) ? { ...state, [mark]: to } : state;
};

export const applyReads = (state: State, reads: ClientMessengerRoomReads): State =>
  (['userRead', 'otherPartyRead', 'otherPartyDeliver'] as const).reduce(
    (marked, mark) => advance(marked, mark, reads[mark]),
    state,
  );

// What the user writes

/** The longest text that can be sent, in characters. */
export const inputLimit = 2000;

export const setInput = (state: State, text = ''): State => {
  const { closed } = state.input;
  // The cut must not leave half an emoji.
  const kept = text.length > inputLimit ? text.slice(0, inputLimit).replace(/[\uD800-\uDBFF]$/, '') : text;
  return { ...state, input: kept ? { text: kept, closed } : { closed } };
};

const changePending = (state: State, localId: CommunicationMessageId, changes: Partial<PendingMessage>): State => ({
  ...state,
  pending: state.pending.map((message) =>
    message.messageId === localId && !message.sentAs ? { ...message, ...changes } : message,
  ),
});

const notSent = { state: { __tpe: 'FailedToSend', error: 'UndefinedError' } } as const;
export const sendFailed = (state: State, localId: CommunicationMessageId): State =>
  changePending(state, localId, notSent);

/**
 * The text of a copy returns to the input, before what has been typed there since, or to nowhere once that is closed.
 * It stays while there is no room.
 */
export const takeBack = (state: State, localId: CommunicationMessageId): State => {
  const copy = state.pending.find(({ messageId }) => messageId === localId);
  const { text, closed } = state.input;
  const joined = closed ? text : [copy?.messageText, text].filter(Boolean).join('\n');
  if (!copy || (joined && joined.length > inputLimit)) return state;
  return setInput({ ...state, pending: state.pending.filter((message) => message !== copy) }, joined);
};

/** The server has a message of ours. Its answer tells so, or a push, which also helps when the answer was lost. */
export const sent = (state: State, localId: CommunicationMessageId, sentAs: CommunicationMessageId): State =>
  state.pending.some(({ messageId }) => messageId === localId)
    ? settle(changePending(advance(state, 'userRead', sentAs), localId, { sentAs, state: { __tpe: 'Sending' } }))
    : state;

const day = 86_400_000;
/** When the server can have got a message of ours at the earliest. */
export const writtenAt = ({ pending }: State, localId: CommunicationMessageId): number =>
  timestampMillis(localId) - (pending.some(({ messageId, vague }) => messageId === localId && vague) ? day : 0);

/**
 * Messages that the server has. Some may be ours, if neither the answer nor the push arrived: those that are newer than
 * our copies.
 */
export const recognise = (state: State, messages: Messages): State => {
  if (state.pending.length === 0) return state;
  const known = messageIds(state);
  return messages.reduce((held, { messageId, ...message }) => {
    const isKnown = known.has(messageId) || held.pending.some(({ sentAs }) => sentAs === messageId);
    if (isKnown || message.__tpe !== 'OutgoingMessengerMessage') return held;
    const { messageText, from } = message;
    const ours = held.pending.find(
      (one) =>
        !one.sentAs &&
        one.messageText === messageText &&
        same(one.from, from) &&
        writtenAt(held, one.messageId) <= timestampMillis(messageId),
    );
    return ours ? sent(held, ours.messageId, messageId) : held;
  }, state);
};

// Conversations

export const initial = (closed: boolean): State => ({
  display: { groups: [], newer: closed ? more : complete, older: more },
  pending: [],
  input: { closed },
  tasks: new Map(),
});

const unsentOf = ({ pending, input }: State): State | undefined => {
  const unsent = pending.filter(({ sentAs }) => !sentAs);
  return unsent.length > 0 || input.text ? { ...initial(true), pending: unsent, input } : undefined;
};

export const open = ({ communications, unsent }: MessengerState, taskId: TaskId, closed: boolean): MessengerState => {
  const { pending, input } = unsent.get(taskId) ?? initial(closed);
  return {
    communications: put(communications, taskId, { ...initial(closed), pending, input: { ...input, closed } }),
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

/** Changes what was written in a conversation, also when it has been closed since. */
export const changeWritten = (state: MessengerState, taskId: TaskId, by: Change): MessengerState => {
  const held = state.unsent.get(taskId);
  return held
    ? changeIn(state, 'unsent', (all) => put(all, taskId, unsentOf(by(held))))
    : changeOpen(state, taskId, by);
};

export const isPending = (
  { communications, unsent }: MessengerState,
  taskId: TaskId,
  localId: CommunicationMessageId,
): boolean =>
  (unsent.get(taskId) ?? communications.get(taskId))?.pending.some(({ messageId }) => messageId === localId) ?? false;

/** The message to send, if there is one. */
export type Started = readonly [MessengerState, PendingMessage | undefined];

/** A new message of the user, under an id that was made here. */
export interface Own {
  readonly localId: CommunicationMessageId;
  readonly userId: UserId;
  readonly vague: boolean;
}
const ownMessage = (taskId: TaskId, { localId, userId, vague }: Own, messageText: string): PendingMessage => ({
  __tpe: 'OutgoingMessengerMessage',
  messageId: localId,
  taskId,
  messageText,
  attachments: new Set(),
  from: { __tpe: 'UserSource', userId },
  state: { __tpe: 'Sending' },
  vague,
});
const write = (state: MessengerState, taskId: TaskId, own: Own, messageText: string): Started => {
  const message = ownMessage(taskId, own, messageText);
  return [changeOpen(state, taskId, (held) => ({ ...held, pending: [...held.pending, message] })), message];
};

/** The text leaves the input and is shown among the messages at once. */
export const startSending = (state: MessengerState, taskId: TaskId, own: Own): Started => {
  const text = state.communications.get(taskId)?.input.text;
  return text === undefined ? [state, undefined] : write(changeOpen(state, taskId, setInput), taskId, own, text);
};

/** Only what could not be sent is sent again. What the service has kept as such stays, and is written anew. */
export const startAgain = (state: MessengerState, taskId: TaskId, id: CommunicationMessageId, own: Own): Started => {
  const held = state.communications.get(taskId);
  const hasFailed = (message: MessengerMessage) =>
    message.messageId === id && message.__tpe === 'OutgoingMessengerMessage' && message.state.__tpe === 'FailedToSend';
  const copy = held?.pending.find(hasFailed);
  if (copy) {
    return [changeOpen(state, taskId, (open) => changePending(open, id, { state: { __tpe: 'Sending' } })), copy];
  }
  const text = held && messagesOf(held, taskId).find(hasFailed)?.messageText;
  return text === undefined ? [state, undefined] : write(state, taskId, own, text);
};

/** What would be missed if the app ended now. */
export const writtenIn = ({ communications, unsent }: MessengerState): ReadonlyMap<TaskId, WrittenToCustomer> =>
  mapValues(new Map([...unsent, ...communications]), (state) => {
    const left = unsentOf(state);
    if (!left) return undefined;
    const pending = left.pending.map(({ messageId, messageText = '', vague = false }) => ({
      ...{ localId: messageId, text: messageText, vague },
    }));
    return { ...(left.input.text && { text: left.input.text }), pending };
  });

/** Nobody knows what became of messages that were on their way: the user can send them again, until they are seen. */
export const withWritten = (
  state: MessengerState,
  written: ReadonlyMap<TaskId, WrittenToCustomer>,
  userId: UserId,
): MessengerState =>
  change(state, {
    unsent: new Map(
      [...written].map(([taskId, { text, pending }]) => {
        const messages = pending.map(({ text, ...copy }) => ({
          ...ownMessage(taskId, { ...copy, userId }, text),
          ...notSent,
        }));
        return [taskId, setInput({ ...initial(true), pending: messages }, text)];
      }),
    ),
  });
