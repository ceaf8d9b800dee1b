import { type Changes, change } from '../../core/change';
import { compareIds, type Id, timestampMillis } from '../../core/Id';
import { isDeepEqual } from '../../core/isDeepEqual';
import type { RequestFailure } from '../../core/RequestFailure';
import { isBrowser } from '../../platform/Platform';
import type { Draft, OutgoingMessage, UnsentMessages } from './UnsentMessages';

/** Changes fields of `UnsentMessages`, and keeps all other fields of the object. */
const changeFields = <D extends Draft>(input: D, changes: Changes<UnsentMessages>): D =>
  change<UnsentMessages>(input as Draft as UnsentMessages, changes) as Draft as D;

/** Wraps a text as the content of a message or comment. */
export const toTextContent = (content: string) => ({ __tpe: 'ClientTextContent', content, isPrivate: false }) as const;
export const textOf = ({ content }: Pick<OutgoingMessage, 'content'>): string => {
  if (content.__tpe === 'TextNote') return content.textContent.content;
  return content.__tpe === 'ClientTextContent' ? content.content : '';
};
const isFile = ({ content }: OutgoingMessage) => content.__tpe === 'FileNote' || content.__tpe === 'ClientFileContent';

const withoutIds = (copies: readonly OutgoingMessage[], ids: readonly Id[]): readonly OutgoingMessage[] =>
  copies.some(({ id }) => ids.includes(id)) ? copies.filter(({ id }) => !ids.includes(id)) : copies;

// Draft

const joinLines = (...texts: readonly string[]) => texts.filter((text) => text !== '').join('\n');
/** Removes a text from the draft if it fills whole lines there. Otherwise returns the draft unchanged. */
const removeText = (draft: string, text: string) => `\n${draft}\n`.replace(`\n${text}\n`, () => '\n').slice(1, -1);
/** Whether the draft still contains the text of a message that was moved back there. */
export const isInDraft = ({ draft }: Draft, copy: OutgoingMessage): boolean =>
  removeText(draft, textOf(copy)) !== draft;

/** The index where a text ends in the draft, or 0 if it does not fill whole lines there. */
const findTextEnd = (draft: string, text: string) => {
  const start = `\n${draft}\n`.indexOf(`\n${text}\n`);
  return start < 0 ? 0 : start + text.length;
};
/** Inserts the texts of messages into the draft: below older texts that were moved back, and above everything else. */
const insertReturnedTexts = (
  typed: string,
  back: readonly OutgoingMessage[],
  takenBack: readonly OutgoingMessage[],
): string =>
  back.reduce((draft, copy) => {
    const before = takenBack.filter(({ id }) => compareIds(id, copy.id) < 0);
    const end = Math.max(0, ...before.map((one) => findTextEnd(draft, textOf(one))));
    return joinLines(draft.slice(0, end), textOf(copy), draft.slice(end && end + 1));
  }, typed);

/** The number of characters that differ between two texts, without their common beginning and end. */
const countChangedCharacters = (a: string, b: string): number => {
  const [short, long] = a.length < b.length ? [a, b] : [b, a];
  let start = 0;
  while (start < short.length && short[start] === long[start]) start++;
  let end = 0;
  while (end < short.length - start && short.at(-1 - end) === long.at(-1 - end)) end++;
  return long.length - start - end;
};

/** How long a phone may take to show a text that was moved back to the input (ms). Browsers show it at once. */
const screenDelayMs = isBrowser ? 0 : 1000;

/**
 * Stores what is typed. On a phone, a key may be pressed before a text that was moved back to the input has reached the
 * screen. The reported draft then lacks that text, so it is inserted again. After `screenDelayMs`, the user has seen the
 * text and may have deleted it.
 */
export const updateDraft = <D extends Draft>(input: D, draft: string): D => {
  const changed = (shown: { readonly draft: string }) => countChangedCharacters(shown.draft, draft);
  const now = Date.now();
  const shown = (input.recentDrafts ?? []).filter(({ at }) => now - at < screenDelayMs);
  const [nearest] = shown.sort((a, b) => changed(a) - changed(b));
  if (nearest && changed(nearest) > 0 && changed(nearest) < changed(input)) {
    const { copies } = nearest;
    return changeFields(input, {
      draft: insertReturnedTexts(draft, copies, input.takenBack),
      recentDrafts: [{ draft, copies, at: now }],
    });
  }
  return changeFields(input, { draft, takenBack: draft === '' ? [] : input.takenBack, recentDrafts: undefined });
};

/** Moves the text of a message back to the draft. */
export const returnToInput = <D extends Draft>(input: D, copy: OutgoingMessage): D => {
  const takenBack = [...input.takenBack, copy];
  const recentDrafts = [...(input.recentDrafts ?? []), { draft: input.draft, copies: [], at: Date.now() }].map(
    (before) => ({
      ...before,
      copies: [...before.copies, copy],
    }),
  );
  return changeFields(input, { draft: insertReturnedTexts(input.draft, [copy], takenBack), takenBack, recentDrafts });
};

/** Removes texts from the draft that were moved back there, but have arrived after all. Edited texts stay. */
export const removeArrivedTexts = <D extends Draft>(input: D, ...ids: readonly Id[]): D => {
  const there = input.takenBack.filter(({ id }) => ids.includes(id));
  if (there.length === 0) return input;
  const draft = there.reduce((rest, copy) => removeText(rest, textOf(copy)), input.draft);
  return changeFields(input, { draft, takenBack: withoutIds(input.takenBack, ids), recentDrafts: undefined });
};

// Pending messages

/**
 * Splits a text into messages. A text that was moved back to the draft and not edited becomes the same message again,
 * with the id by which the server discards duplicates. The rest becomes a new message.
 */
const splitIntoMessages = (
  text: string,
  back: readonly OutgoingMessage[],
  make: (text: string) => OutgoingMessage,
): readonly OutgoingMessage[] => {
  if (text.trim() === '') return [];
  const first = back.find((copy) => `${text}\n`.startsWith(`${textOf(copy)}\n`));
  if (!first) return [make(text)];
  const rest = splitIntoMessages(text.slice(textOf(first).length + 1), withoutIds(back, [first.id]), make);
  return [change<OutgoingMessage>(first, { refusal: undefined }), ...rest];
};

/** Moves a text from the draft to the pending messages. What was typed since then stays in the draft. */
export const queueText = <W extends UnsentMessages>(
  written: W,
  text: string,
  make: (text: string) => W['pending'][number],
): W => {
  const copies = splitIntoMessages(text, written.takenBack, make);
  const draft = removeText(written.draft, text);
  const ids = copies.map(({ id }) => id);
  const takenBack = draft === '' ? [] : withoutIds(written.takenBack, ids);
  const sendCount = (written.sendCount ?? 0) + 1;
  return changeFields(written, {
    pending: [...written.pending, ...copies],
    draft,
    takenBack,
    recentDrafts: undefined,
    sendCount,
  });
};

/** Adds pending messages without changing the draft, for example files. */
export const queueMessages = <W extends UnsentMessages>(written: W, ...copies: W['pending']): W =>
  copies.length > 0 ? changeFields(written, { pending: [...written.pending, ...copies] }) : written;

/** The oldest message that the server has neither accepted nor refused. */
export const nextToSend = (written: UnsentMessages | undefined): OutgoingMessage | undefined =>
  written?.pending.find(({ isAccepted, refusal }) => !isAccepted && !refusal);

export const changePending = <W extends UnsentMessages>(written: W, id: Id, changes: Changes<OutgoingMessage>): W =>
  changeFields(written, {
    pending: written.pending.map((copy) => (copy.id === id ? change<OutgoingMessage>(copy, changes) : copy)),
  });

export const markAccepted = <W extends UnsentMessages>(written: W, id: Id): W =>
  changePending(written, id, { isAccepted: true });
export const sendAgain = <W extends UnsentMessages>(written: W, id: Id): W =>
  changePending(written, id, { refusal: undefined });

/** Gives up a message that the server has not accepted. A text is moved back to the draft, a file is discarded. */
export const withdrawMessage = <W extends UnsentMessages>(written: W, id: Id, refusal?: RequestFailure): W => {
  const copy = written.pending.find((one) => one.id === id && !one.isAccepted);
  if (!copy) return written;
  const left = changeFields(written, { pending: withoutIds(written.pending, [id]) });
  return isFile(copy) ? left : returnToInput(left, change<OutgoingMessage>(copy, { refusal }));
};

/** Marks a message as refused. It stays pending, and the user can resend it. */
export const markRefused = <W extends UnsentMessages>(written: W, id: Id, refusal: RequestFailure): W =>
  written.pending.some((one) => one.id === id && one.isAccepted) ? written : changePending(written, id, { refusal });

/**
 * Handles a refusal: a text is moved back to the draft, any other message stays pending with the reason. A hidden
 * message is removed, because it has probably arrived before and was refused as a duplicate.
 */
export const applyRefusal = <W extends UnsentMessages>(written: W, id: Id, refusal: RequestFailure): W => {
  const copy = written.pending.find((one) => one.id === id);
  if (copy?.hiddenBy) return removePending(written, id);
  return copy?.content.__tpe === 'ClientTextContent'
    ? withdrawMessage(written, id, refusal)
    : markRefused(written, id, refusal);
};

export const removePending = <W extends UnsentMessages>(written: W, ...ids: readonly Id[]): W =>
  removeArrivedTexts(changeFields(written, { pending: withoutIds(written.pending, ids) }), ...ids);

/** How wrong the device's clock may be (ms). Taken into account until the server's time is known. */
export const maxClockErrorMs = 86_400_000;
/** The earliest server time at which a message can have arrived, in Unix milliseconds. */
export const earliestArrivalTime = ({ id, vague }: OutgoingMessage): number =>
  timestampMillis(id) - (vague ? maxClockErrorMs : 0);

type StoredMessage = Pick<OutgoingMessage, 'id' | 'content'>;

/**
 * Looks for pending messages among `news`, the user's own messages on a new page. Removes those that the server had
 * accepted when the page was requested (`asked`). Of the others, each of `news` hides the first one that is equal and
 * not newer.
 */
export const matchStoredMessages = <W extends UnsentMessages>(
  written: W,
  asked: UnsentMessages,
  news: readonly StoredMessage[],
): W => {
  const hidden = written.pending.filter(({ hiddenBy }) => hiddenBy);
  const copies = [...hidden, ...written.takenBack, ...written.pending];
  if (copies.length === 0) return written;
  const there = new Map<Id, Id>();
  for (const { id, content } of [...news].sort((a, b) => compareIds(a.id, b.id))) {
    const copy = copies.find(
      (one) =>
        !there.has(one.id) &&
        (one.hiddenBy ?? id) === id &&
        earliestArrivalTime(one) <= timestampMillis(id) &&
        isDeepEqual(one.content, content),
    );
    if (copy) there.set(copy.id, id);
  }
  const pending = written.pending.map((copy) => {
    const hiddenBy = there.get(copy.id);
    return hiddenBy ? change<OutgoingMessage>(copy, { hiddenBy, refusal: undefined }) : copy;
  });
  const taken = asked.pending.filter((copy) => copy.isAccepted).map(({ id }) => id);
  return removeArrivedTexts(removePending(changeFields(written, { pending }), ...taken), ...there.keys());
};

/**
 * The draft and the unsent messages, to be kept when the screen closes and on the device. Undefined if there is none.
 */
export const selectUnsentMessages = <W extends UnsentMessages>(
  written: W,
): Pick<W, keyof UnsentMessages> | undefined => {
  const { draft } = written;
  const pending = written.pending.filter(({ isAccepted }) => !isAccepted);
  const takenBack = written.takenBack.filter((copy) => isInDraft(written, copy));
  return pending.length > 0 || draft !== '' ? { pending, draft, takenBack } : undefined;
};
