import { type Changes, change } from '../../core/change';
import { compareIds, type Id, timestampMillis } from '../../core/Id';
import { isDeepEqual } from '../../core/isDeepEqual';
import type { RequestFailure } from '../../core/RequestFailure';
import { isBrowser } from '../../platform/Platform';
import type { OutgoingMessage, UnsentMessages } from './UnsentMessages';

/** Changes fields of `UnsentMessages`, and keeps all other fields of the object. */
const changeFields = <W extends UnsentMessages>(state: W, changes: Changes<UnsentMessages>): W =>
  change<UnsentMessages>(state, changes) as W;

/** Converts text to the content of a message or comment. */
export const toTextContent = (content: string) => ({ __tpe: 'ClientTextContent', content, isPrivate: false }) as const;
export const textOf = ({ content }: Pick<OutgoingMessage, 'content'>): string => {
  if (content.__tpe === 'TextNote') return content.textContent.content;
  return content.__tpe === 'ClientTextContent' ? content.content : '';
};
/**
 * Prepares a text for comparison with the service's copy. Keyboards often add a blank at the end, and the service may
 * remove blanks or store line breaks as `\r\n`.
 */
export const normaliseBlanks = (text: string): string =>
  text.trim().replace(/\s+/g, (blanks) => blanks.replace(/[^\n]/g, '') || ' ');
/** Whether two texts have the same words and lines. */
export const isSameText = (a: string, b: string): boolean => normaliseBlanks(a) === normaliseBlanks(b);
export const isSameContent = (a: OutgoingMessage['content'], b: OutgoingMessage['content']): boolean => {
  const text = textOf({ content: a });
  return text === '' ? isDeepEqual(a, b) : isSameText(text, textOf({ content: b }));
};
const isFile = ({ content }: OutgoingMessage) => content.__tpe === 'FileNote' || content.__tpe === 'ClientFileContent';

const withoutIds = (messages: readonly OutgoingMessage[], ids: readonly Id[]): readonly OutgoingMessage[] =>
  messages.some(({ id }) => ids.includes(id)) ? messages.filter(({ id }) => !ids.includes(id)) : messages;

// Draft

const joinLines = (...texts: readonly string[]) => texts.filter((text) => text !== '').join('\n');
/** Removes `text` from the draft. Returns the draft unchanged if it does not contain `text` as whole lines. */
const removeText = (draft: string, text: string) => `\n${draft}\n`.replace(`\n${text}\n`, () => '\n').slice(1, -1);
/** Whether the draft still contains the text of a message that was moved back there. */
export const isInDraft = ({ draft }: UnsentMessages, message: OutgoingMessage): boolean =>
  removeText(draft, textOf(message)) !== draft;

/** The index where `text` ends in the draft, or 0 if the draft does not contain `text` as whole lines. */
const findTextEnd = (draft: string, text: string) => {
  const start = `\n${draft}\n`.indexOf(`\n${text}\n`);
  return start < 0 ? 0 : start + text.length;
};
/** Inserts the text of a message at the top of the draft, but below older messages that were moved back before. */
const insertReturnedText = (draft: string, message: OutgoingMessage, takenBack: readonly OutgoingMessage[]): string => {
  const before = takenBack.filter(({ id }) => compareIds(id, message.id) < 0);
  const end = Math.max(0, ...before.map((one) => findTextEnd(draft, textOf(one))));
  return joinLines(draft.slice(0, end), textOf(message), draft.slice(end && end + 1));
};

/** Returns the length of the longer string, not counting the beginning and the end that both strings share. */
const countChangedCharacters = (a: string, b: string): number => {
  const [short, long] = a.length < b.length ? [a, b] : [b, a];
  let start = 0;
  while (start < short.length && short[start] === long[start]) start++;
  let end = 0;
  while (end < short.length - start && short.at(-1 - end) === long.at(-1 - end)) end++;
  return long.length - start - end;
};

/** How long (ms) a phone may take to show text that was moved back to the input. Browsers show it at once. */
const screenDelayMs = isBrowser ? 0 : 1000;

/**
 * Stores the draft as typed. On phones, text that was moved back to the input appears with a delay. If the user types
 * during this delay, `draft` lacks that text, so it is inserted again. After `screenDelayMs`, the user has seen the
 * text, so if it is missing, the user has deleted it.
 */
export const updateDraft = <W extends UnsentMessages>(input: W, draft: string): W => {
  const countChanges = (shown: { readonly draft: string }) => countChangedCharacters(shown.draft, draft);
  const now = Date.now();
  const shown = (input.recentDrafts ?? []).filter(({ at }) => now - at < screenDelayMs);
  const [nearest] = shown.sort((a, b) => countChanges(a) - countChanges(b));
  const { takenBack } = input;
  if (nearest && countChanges(nearest) > 0 && countChanges(nearest) < countChanges(input)) {
    const { takenBackCount } = nearest;
    const missing = takenBack.slice(takenBackCount);
    return changeFields(input, {
      draft: missing.reduce((text, message) => insertReturnedText(text, message, takenBack), draft),
      recentDrafts: [{ draft, takenBackCount, at: now }],
    });
  }
  return changeFields(input, { draft, takenBack: draft === '' ? [] : takenBack, recentDrafts: undefined });
};

/** Moves the text of a message back to the draft. */
export const returnToInput = <W extends UnsentMessages>(input: W, message: OutgoingMessage): W => {
  const { draft, takenBack, recentDrafts = [] } = input;
  return changeFields(input, {
    draft: insertReturnedText(draft, message, takenBack),
    takenBack: [...takenBack, message],
    recentDrafts: [...recentDrafts, { draft, takenBackCount: takenBack.length, at: Date.now() }],
  });
};

/**
 * Call this when messages have reached the server. Removes their texts from the draft if they were moved back there.
 * Texts that the user has edited stay.
 */
export const removeArrivedTexts = <W extends UnsentMessages>(input: W, ...ids: readonly Id[]): W => {
  const arrived = input.takenBack.filter(({ id }) => ids.includes(id));
  if (arrived.length === 0) return input;
  const draft = arrived.reduce((rest, message) => removeText(rest, textOf(message)), input.draft);
  return changeFields(input, { draft, takenBack: withoutIds(input.takenBack, ids), recentDrafts: undefined });
};

// Pending messages

/**
 * Converts the text to send into messages. If it begins with messages that were moved back to the draft and not edited,
 * these keep their ids, so that the server can discard duplicates. The rest becomes a new message.
 */
const splitIntoMessages = (
  text: string,
  returnedMessages: readonly OutgoingMessage[],
  make: (text: string) => OutgoingMessage,
): readonly OutgoingMessage[] => {
  if (text.trim() === '') return [];
  const first = returnedMessages.find((message) => `${text}\n`.startsWith(`${textOf(message)}\n`));
  if (!first) return [make(text)];
  const rest = splitIntoMessages(text.slice(textOf(first).length + 1), withoutIds(returnedMessages, [first.id]), make);
  return [change<OutgoingMessage>(first, { refusal: undefined }), ...rest];
};

/** Moves `text` from the draft to the pending messages. Text that the user has typed since stays in the draft. */
export const queueText = <W extends UnsentMessages>(
  state: W,
  text: string,
  make: (text: string) => W['pending'][number],
): W => {
  const messages = splitIntoMessages(text, state.takenBack, make);
  const draft = removeText(state.draft, text);
  const ids = messages.map(({ id }) => id);
  const takenBack = draft === '' ? [] : withoutIds(state.takenBack, ids);
  const sendCount = (state.sendCount ?? 0) + 1;
  return changeFields(state, {
    pending: [...state.pending, ...messages],
    draft,
    takenBack,
    recentDrafts: undefined,
    sendCount,
  });
};

/** Adds pending messages, for example files, without changing the draft. */
export const queueMessages = <W extends UnsentMessages>(state: W, ...messages: W['pending']): W =>
  messages.length > 0 ? changeFields(state, { pending: [...state.pending, ...messages] }) : state;

/** The oldest message that the server has neither accepted nor refused. */
export const nextToSend = (state: UnsentMessages | undefined): OutgoingMessage | undefined =>
  state?.pending.find(({ isAccepted, refusal }) => !isAccepted && !refusal);

export const changePending = <W extends UnsentMessages>(state: W, id: Id, changes: Changes<OutgoingMessage>): W =>
  changeFields(state, {
    pending: state.pending.map((message) => (message.id === id ? change<OutgoingMessage>(message, changes) : message)),
  });

export const markAccepted = <W extends UnsentMessages>(state: W, id: Id): W =>
  changePending(state, id, { isAccepted: true });
export const sendAgain = <W extends UnsentMessages>(state: W, id: Id): W =>
  changePending(state, id, { refusal: undefined });

/** Stops sending a message, unless the server has accepted it. Moves text back to the draft, but discards a file. */
export const withdrawMessage = <W extends UnsentMessages>(state: W, id: Id, refusal?: RequestFailure): W => {
  const message = state.pending.find((one) => one.id === id && !one.isAccepted);
  if (!message) return state;
  const withoutMessage = changeFields(state, { pending: withoutIds(state.pending, [id]) });
  return isFile(message)
    ? withoutMessage
    : returnToInput(withoutMessage, change<OutgoingMessage>(message, { refusal }));
};

/** Marks a message as refused. It stays pending, and the user can resend it. */
export const markRefused = <W extends UnsentMessages>(state: W, id: Id, refusal: RequestFailure): W =>
  state.pending.some((one) => one.id === id && one.isAccepted) ? state : changePending(state, id, { refusal });

/**
 * Handles a message that the server has refused. The text of a message or comment is moved back to the draft. Notes and
 * files stay pending, with the reason. A hidden message is removed: it was probably refused as a duplicate.
 */
export const applyRefusal = <W extends UnsentMessages>(state: W, id: Id, refusal: RequestFailure): W => {
  const message = state.pending.find((one) => one.id === id);
  if (message?.hiddenBy) return removeMessages(state, id);
  return message?.content.__tpe === 'ClientTextContent'
    ? withdrawMessage(state, id, refusal)
    : markRefused(state, id, refusal);
};

export const removeMessages = <W extends UnsentMessages>(state: W, ...ids: readonly Id[]): W =>
  removeArrivedTexts(changeFields(state, { pending: withoutIds(state.pending, ids) }), ...ids);

/** How far off the device's clock may be (ms). Only matters while the server's time is unknown. */
export const maxClockErrorMs = 86_400_000;
/** The earliest server time at which a message can have arrived, in Unix milliseconds. */
export const earliestArrivalTime = ({ id, vague }: OutgoingMessage): number =>
  timestampMillis(id) - (vague ? maxClockErrorMs : 0);

type LoadedMessage = Pick<OutgoingMessage, 'id' | 'content'>;

/**
 * Updates the pending messages when a page with the user's own messages is loaded. Each message on the page hides one
 * pending message that has the same content and is not newer. Pending messages that the server had accepted before the
 * page was requested are removed.
 */
export const matchLoadedMessages = <W extends UnsentMessages>(
  state: W,
  stateAtRequest: UnsentMessages,
  ownMessages: readonly LoadedMessage[],
): W => {
  const hidden = state.pending.filter(({ hiddenBy }) => hiddenBy);
  const candidates = [...hidden, ...state.takenBack, ...state.pending];
  if (candidates.length === 0) return state;
  const matches = new Map<Id, Id>();
  for (const { id, content } of [...ownMessages].sort((a, b) => compareIds(a.id, b.id))) {
    const match = candidates.find(
      (one) =>
        !matches.has(one.id) &&
        (one.hiddenBy ?? id) === id &&
        earliestArrivalTime(one) <= timestampMillis(id) &&
        isSameContent(one.content, content),
    );
    if (match) matches.set(match.id, id);
  }
  const pending = state.pending.map((message) => {
    const hiddenBy = matches.get(message.id);
    return hiddenBy ? change<OutgoingMessage>(message, { hiddenBy, refusal: undefined }) : message;
  });
  const acceptedIds = stateAtRequest.pending.filter((message) => message.isAccepted).map(({ id }) => id);
  return removeArrivedTexts(removeMessages(changeFields(state, { pending }), ...acceptedIds), ...matches.keys());
};

/** The draft and the unsent messages, to keep when the screen closes and to store on the device. Undefined if none. */
export const selectUnsentMessages = <W extends UnsentMessages>(state: W): Pick<W, keyof UnsentMessages> | undefined => {
  const { draft } = state;
  const pending = state.pending.filter(({ isAccepted }) => !isAccepted);
  const takenBack = state.takenBack.filter((message) => isInDraft(state, message));
  return pending.length > 0 || draft !== '' ? { pending, draft, takenBack } : undefined;
};
