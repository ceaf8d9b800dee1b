import { type Changes, change } from '../../core/change';
import { compareIds, type Id, timestampMillis } from '../../core/Id';
import type { RequestFailure } from '../../core/RequestFailure';
import { same } from '../../core/same';
import { isBrowser } from '../../platform/Platform';
import type { Copy, Draft, Written } from './Written';

/** Changes fields of `Written`, and keeps all other fields of the object. */
const set = <D extends Draft>(input: D, changes: Changes<Written>): D =>
  change<Written>(input as Draft as Written, changes) as Draft as D;

/** Wraps a text as the content of a message or comment. */
export const messageOf = (content: string) => ({ __tpe: 'ClientTextContent', content, isPrivate: false }) as const;
export const textOf = ({ content }: Pick<Copy, 'content'>): string => {
  if (content.__tpe === 'TextNote') return content.textContent.content;
  return content.__tpe === 'ClientTextContent' ? content.content : '';
};
const isFile = ({ content }: Copy) => content.__tpe === 'FileNote' || content.__tpe === 'ClientFileContent';

const except = (copies: readonly Copy[], ids: readonly Id[]): readonly Copy[] =>
  copies.some(({ id }) => ids.includes(id)) ? copies.filter(({ id }) => !ids.includes(id)) : copies;

// Draft

const lines = (...texts: readonly string[]) => texts.filter((text) => text !== '').join('\n');
/** Removes a text from the draft if it fills whole lines there. Otherwise returns the draft unchanged. */
const without = (draft: string, text: string) => `\n${draft}\n`.replace(`\n${text}\n`, () => '\n').slice(1, -1);
/** Whether the draft still contains the text of a message that was moved back there. */
export const isInDraft = ({ draft }: Draft, copy: Copy): boolean => without(draft, textOf(copy)) !== draft;

/** The index where a text ends in the draft, or 0 if it does not fill whole lines there. */
const endOf = (draft: string, text: string) => {
  const start = `\n${draft}\n`.indexOf(`\n${text}\n`);
  return start < 0 ? 0 : start + text.length;
};
/** Inserts the texts of messages into the draft: below older texts that were moved back, and above everything else. */
const withBack = (typed: string, back: readonly Copy[], takenBack: readonly Copy[]): string =>
  back.reduce((draft, copy) => {
    const before = takenBack.filter(({ id }) => compareIds(id, copy.id) < 0);
    const end = Math.max(0, ...before.map((one) => endOf(draft, textOf(one))));
    return lines(draft.slice(0, end), textOf(copy), draft.slice(end && end + 1));
  }, typed);

/** The number of characters that differ between two texts, without their common beginning and end. */
const distance = (a: string, b: string): number => {
  const [short, long] = a.length < b.length ? [a, b] : [b, a];
  let start = 0;
  while (start < short.length && short[start] === long[start]) start++;
  let end = 0;
  while (end < short.length - start && short.at(-1 - end) === long.at(-1 - end)) end++;
  return long.length - start - end;
};

/** How long a phone may take to show a text that was moved back to the input (ms). Browsers show it at once. */
const timeToShow = isBrowser ? 0 : 1000;

/**
 * Stores what is typed. On a phone, a key may be pressed before a text that was moved back to the input has reached the
 * screen. The reported draft then lacks that text, so it is inserted again. After `timeToShow`, the user has seen the
 * text and may have deleted it.
 */
export const type = <D extends Draft>(input: D, draft: string): D => {
  const changed = (shown: { readonly draft: string }) => distance(shown.draft, draft);
  const now = Date.now();
  const shown = (input.cameBack ?? []).filter(({ at }) => now - at < timeToShow);
  const [nearest] = shown.sort((a, b) => changed(a) - changed(b));
  if (nearest && changed(nearest) > 0 && changed(nearest) < changed(input)) {
    const { copies } = nearest;
    return set(input, { draft: withBack(draft, copies, input.takenBack), cameBack: [{ draft, copies, at: now }] });
  }
  return set(input, { draft, takenBack: draft === '' ? [] : input.takenBack, cameBack: undefined });
};

/** Moves the text of a message back to the draft. */
export const returnToInput = <D extends Draft>(input: D, copy: Copy): D => {
  const takenBack = [...input.takenBack, copy];
  const cameBack = [...(input.cameBack ?? []), { draft: input.draft, copies: [], at: Date.now() }].map((before) => ({
    ...before,
    copies: [...before.copies, copy],
  }));
  return set(input, { draft: withBack(input.draft, [copy], takenBack), takenBack, cameBack });
};

/** Removes texts from the draft that were moved back there, but have arrived after all. Edited texts stay. */
export const clearArrived = <D extends Draft>(input: D, ...ids: readonly Id[]): D => {
  const there = input.takenBack.filter(({ id }) => ids.includes(id));
  if (there.length === 0) return input;
  const draft = there.reduce((rest, copy) => without(rest, textOf(copy)), input.draft);
  return set(input, { draft, takenBack: except(input.takenBack, ids), cameBack: undefined });
};

// Pending messages

/**
 * Splits a text into messages. A text that was moved back to the draft and not edited becomes the same message again,
 * with the id by which the server discards duplicates. The rest becomes a new message.
 */
const copiesIn = (text: string, back: readonly Copy[], make: (text: string) => Copy): readonly Copy[] => {
  if (text.trim() === '') return [];
  const first = back.find((copy) => `${text}\n`.startsWith(`${textOf(copy)}\n`));
  if (!first) return [make(text)];
  const rest = copiesIn(text.slice(textOf(first).length + 1), except(back, [first.id]), make);
  return [change<Copy>(first, { refusal: undefined }), ...rest];
};

/** Moves a text from the draft to the pending messages. What was typed since then stays in the draft. */
export const send = <W extends Written>(written: W, text: string, make: (text: string) => W['pending'][number]): W => {
  const copies = copiesIn(text, written.takenBack, make);
  const draft = without(written.draft, text);
  const ids = copies.map(({ id }) => id);
  const takenBack = draft === '' ? [] : except(written.takenBack, ids);
  const sent = (written.sent ?? 0) + 1;
  return set(written, { pending: [...written.pending, ...copies], draft, takenBack, cameBack: undefined, sent });
};

/** Adds pending messages without changing the draft, for example files. */
export const add = <W extends Written>(written: W, ...copies: W['pending']): W =>
  copies.length > 0 ? set(written, { pending: [...written.pending, ...copies] }) : written;

/** The oldest message that the server has neither accepted nor refused. */
export const nextToSend = (written: Written | undefined): Copy | undefined =>
  written?.pending.find(({ taken, refusal }) => !taken && !refusal);

export const changeCopy = <W extends Written>(written: W, id: Id, changes: Changes<Copy>): W =>
  set(written, { pending: written.pending.map((copy) => (copy.id === id ? change<Copy>(copy, changes) : copy)) });

export const markTaken = <W extends Written>(written: W, id: Id): W => changeCopy(written, id, { taken: true });
export const sendAgain = <W extends Written>(written: W, id: Id): W => changeCopy(written, id, { refusal: undefined });

/** Gives up a message that the server has not accepted. A text is moved back to the draft, a file is discarded. */
export const withdraw = <W extends Written>(written: W, id: Id, refusal?: RequestFailure): W => {
  const copy = written.pending.find((one) => one.id === id && !one.taken);
  if (!copy) return written;
  const left = set(written, { pending: except(written.pending, [id]) });
  return isFile(copy) ? left : returnToInput(left, change<Copy>(copy, { refusal }));
};

/** Marks a message as refused. It stays pending, and the user can resend it. */
export const keepWithReason = <W extends Written>(written: W, id: Id, refusal: RequestFailure): W =>
  written.pending.some((one) => one.id === id && one.taken) ? written : changeCopy(written, id, { refusal });

/**
 * Handles a refusal: a text is moved back to the draft, any other message stays pending with the reason. A hidden
 * message is removed, because it has probably arrived before and was refused as a duplicate.
 */
export const applyRefusal = <W extends Written>(written: W, id: Id, refusal: RequestFailure): W => {
  const copy = written.pending.find((one) => one.id === id);
  if (copy?.hiddenBy) return removeSeen(written, id);
  return copy?.content.__tpe === 'ClientTextContent'
    ? withdraw(written, id, refusal)
    : keepWithReason(written, id, refusal);
};

export const removeSeen = <W extends Written>(written: W, ...ids: readonly Id[]): W =>
  clearArrived(set(written, { pending: except(written.pending, ids) }), ...ids);

/** How wrong the device's clock may be (ms). Taken into account until the server's time is known. */
export const clockError = 86_400_000;
/** The earliest server time at which a message can have arrived, in Unix milliseconds. */
export const writtenAt = ({ id, vague }: Copy): number => timestampMillis(id) - (vague ? clockError : 0);

type Said = Pick<Copy, 'id' | 'content'>;

/**
 * Looks for pending messages among `news`, the user's own messages on a new page. Removes those that the server had
 * accepted when the page was requested (`asked`). Of the others, each of `news` hides the first one that is equal and
 * not newer.
 */
export const recognise = <W extends Written>(written: W, asked: Written, news: readonly Said[]): W => {
  const hidden = written.pending.filter(({ hiddenBy }) => hiddenBy);
  const copies = [...hidden, ...written.takenBack, ...written.pending];
  if (copies.length === 0) return written;
  const there = new Map<Id, Id>();
  for (const { id, content } of [...news].sort((a, b) => compareIds(a.id, b.id))) {
    const copy = copies.find(
      (one) =>
        !there.has(one.id) &&
        (one.hiddenBy ?? id) === id &&
        writtenAt(one) <= timestampMillis(id) &&
        same(one.content, content),
    );
    if (copy) there.set(copy.id, id);
  }
  const pending = written.pending.map((copy) => {
    const hiddenBy = there.get(copy.id);
    return hiddenBy ? change<Copy>(copy, { hiddenBy, refusal: undefined }) : copy;
  });
  const taken = asked.pending.filter((copy) => copy.taken).map(({ id }) => id);
  return clearArrived(removeSeen(set(written, { pending }), ...taken), ...there.keys());
};

/**
 * The draft and the unsent messages, to be kept when the screen closes and on the device. Undefined if there is none.
 */
export const whatToKeep = <W extends Written>(written: W): Pick<W, keyof Written> | undefined => {
  const { draft } = written;
  const pending = written.pending.filter(({ taken }) => !taken);
  const takenBack = written.takenBack.filter((copy) => isInDraft(written, copy));
  return pending.length > 0 || draft !== '' ? { pending, draft, takenBack } : undefined;
};
