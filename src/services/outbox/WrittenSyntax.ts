import { type Changes, change } from '../../core/change';
import { compareIds, type Id, timestampMillis } from '../../core/Id';
import type { RequestFailure } from '../../core/RequestFailure';
import { same } from '../../core/same';
import { isBrowser } from '../../platform/Platform';
import type { Copy, Draft, Written } from './Written';

/** Whatever else is held beside it stays. */
const set = <D extends Draft>(input: D, changes: Changes<Written>): D =>
  change<Written>(input as Draft as Written, changes) as Draft as D;

/** A text as messages and comments hold it. */
export const messageOf = (content: string) => ({ __tpe: 'ClientTextContent', content, isPrivate: false }) as const;
export const textOf = ({ content }: Pick<Copy, 'content'>): string => {
  if (content.__tpe === 'TextNote') return content.textContent.content;
  return content.__tpe === 'ClientTextContent' ? content.content : '';
};
const isFile = ({ content }: Copy) => content.__tpe === 'FileNote' || content.__tpe === 'ClientFileContent';

const except = (copies: readonly Copy[], ids: readonly Id[]): readonly Copy[] =>
  copies.some(({ id }) => ids.includes(id)) ? copies.filter(({ id }) => !ids.includes(id)) : copies;

// What stands in an input

const lines = (...texts: readonly string[]) => texts.filter((text) => text !== '').join('\n');
/** The same if the text does not stand there in lines of its own. */
const without = (draft: string, text: string) => `\n${draft}\n`.replace(`\n${text}\n`, () => '\n').slice(1, -1);
/** Whether a text that has come back stands there unchanged. */
export const isInDraft = ({ draft }: Draft, copy: Copy): boolean => without(draft, textOf(copy)) !== draft;

/** Where it ends if it stands there in lines of its own, else 0. */
const endOf = (draft: string, text: string) => {
  const start = `\n${draft}\n`.indexOf(`\n${text}\n`);
  return start < 0 ? 0 : start + text.length;
};
/** Each stands below those that were written before it, and above all else. */
const withBack = (typed: string, back: readonly Copy[], takenBack: readonly Copy[]): string =>
  back.reduce((draft, copy) => {
    const before = takenBack.filter(({ id }) => compareIds(id, copy.id) < 0);
    const end = Math.max(0, ...before.map((one) => endOf(draft, textOf(one))));
    return lines(draft.slice(0, end), textOf(copy), draft.slice(end && end + 1));
  }, typed);

/** How many letters one press has changed, if it made the one of the other. */
const distance = (a: string, b: string): number => {
  const [short, long] = a.length < b.length ? [a, b] : [b, a];
  let start = 0;
  while (start < short.length && short[start] === long[start]) start++;
  let end = 0;
  while (end < short.length - start && short.at(-1 - end) === long.at(-1 - end)) end++;
  return long.length - start - end;
};

/** How long texts that came back may take to reach a phone's screen, in milliseconds. A browser shows them at once. */
const timeToShow = isBrowser ? 0 : 1000;

/**
 * A phone may still tell a letter that was typed before texts that came back had reached its screen. They then come back
 * once more, else they would be lost. Later, whoever types over them has seen them.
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

/** A text returns to the input. */
export const returnToInput = <D extends Draft>(input: D, copy: Copy): D => {
  const takenBack = [...input.takenBack, copy];
  const cameBack = [...(input.cameBack ?? []), { draft: input.draft, copies: [], at: Date.now() }].map((before) => ({
    ...before,
    copies: [...before.copies, copy],
  }));
  return set(input, { draft: withBack(input.draft, [copy], takenBack), takenBack, cameBack });
};

/** Texts that had come back have arrived after all. Where they still stand unchanged in the input, they leave it. */
export const clearArrived = <D extends Draft>(input: D, ...ids: readonly Id[]): D => {
  const there = input.takenBack.filter(({ id }) => ids.includes(id));
  if (there.length === 0) return input;
  const draft = there.reduce((rest, copy) => without(rest, textOf(copy)), input.draft);
  return set(input, { draft, takenBack: except(input.takenBack, ids), cameBack: undefined });
};

// What is sent

/** What had come back goes again as the copies that it was, so that it arrives once. The rest is a new one. */
const copiesIn = (text: string, back: readonly Copy[], make: (text: string) => Copy): readonly Copy[] => {
  if (text.trim() === '') return [];
  const first = back.find((copy) => `${text}\n`.startsWith(`${textOf(copy)}\n`));
  if (!first) return [make(text)];
  const rest = copiesIn(text.slice(textOf(first).length + 1), except(back, [first.id]), make);
  return [change<Copy>(first, { refusal: undefined }), ...rest];
};

/** The input is empty then, unless something else has been typed there since. */
export const send = <W extends Written>(written: W, text: string, make: (text: string) => W['pending'][number]): W => {
  const copies = copiesIn(text, written.takenBack, make);
  const draft = without(written.draft, text);
  const ids = copies.map(({ id }) => id);
  const takenBack = draft === '' ? [] : except(written.takenBack, ids);
  const sent = (written.sent ?? 0) + 1;
  return set(written, { pending: [...written.pending, ...copies], draft, takenBack, cameBack: undefined, sent });
};

/** Something that was not typed in the input, or not only there. */
export const add = <W extends Written>(written: W, ...copies: W['pending']): W =>
  copies.length > 0 ? set(written, { pending: [...written.pending, ...copies] }) : written;

/** The next one that the service should be given. */
export const nextToSend = (written: Written | undefined): Copy | undefined =>
  written?.pending.find(({ taken, refusal }) => !taken && !refusal);

export const changeCopy = <W extends Written>(written: W, id: Id, changes: Changes<Copy>): W =>
  set(written, { pending: written.pending.map((copy) => (copy.id === id ? change<Copy>(copy, changes) : copy)) });

export const markTaken = <W extends Written>(written: W, id: Id): W => changeCopy(written, id, { taken: true });
export const sendAgain = <W extends Written>(written: W, id: Id): W => changeCopy(written, id, { refusal: undefined });

/** The user gives up what the service does not have, or it is refused. A text returns to the input; a file just goes. */
export const withdraw = <W extends Written>(written: W, id: Id, refusal?: RequestFailure): W => {
  const copy = written.pending.find((one) => one.id === id && !one.taken);
  if (!copy) return written;
  const left = set(written, { pending: except(written.pending, [id]) });
  return isFile(copy) ? left : returnToInput(left, change<Copy>(copy, { refusal }));
};

/** It stands there with its reason, to be sent again. */
export const keepWithReason = <W extends Written>(written: W, id: Id, refusal: RequestFailure): W =>
  written.pending.some((one) => one.id === id && one.taken) ? written : changeCopy(written, id, { refusal });

/** Texts return to the input. What is hidden seems to have arrived, and to be refused because it came again. */
export const applyRefusal = <W extends Written>(written: W, id: Id, refusal: RequestFailure): W => {
  const copy = written.pending.find((one) => one.id === id);
  if (copy?.hiddenBy) return removeSeen(written, id);
  return copy?.content.__tpe === 'ClientTextContent'
    ? withdraw(written, id, refusal)
    : keepWithReason(written, id, refusal);
};

export const removeSeen = <W extends Written>(written: W, ...ids: readonly Id[]): W =>
  clearArrived(set(written, { pending: except(written.pending, ids) }), ...ids);

/** By how much a phone's clock may be wrong, in milliseconds. It counts until the service has told its time. */
export const clockError = 86_400_000;
/** When the service can have got it at the earliest. */
export const writtenAt = ({ id, vague }: Copy): number => timestampMillis(id) - (vague ? clockError : 0);

type Said = Pick<Copy, 'id' | 'content'>;

/**
 * The user's own messages of a page that was read. They are the copies that the service had when it was asked for the page;
 * of the others, each message may be the first that says the same and was written before.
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

/** What stays when the place is left, and what phones keep: only what the user would miss. */
export const whatToKeep = <W extends Written>(written: W): Pick<W, keyof Written> | undefined => {
  const { draft } = written;
  const pending = written.pending.filter(({ taken }) => !taken);
  const takenBack = written.takenBack.filter((copy) => isInDraft(written, copy));
  return pending.length > 0 || draft !== '' ? { pending, draft, takenBack } : undefined;
};
