import { array, type Codec, int32, record } from '../../core/Codec';
import { isDeepEqual } from '../../core/isDeepEqual';

/** A list entry. Its key stays the same when its value is edited. */
export interface Entry<A> {
  readonly key: number;
  readonly value: A;
}
/** A list that the user edits, with its original entries in `before`. */
export interface OrderedSequence<A> {
  readonly before: readonly Entry<A>[];
  readonly entries: readonly Entry<A>[];
}

export const sequenceCodec = <A>(codec: Codec<A>): Codec<OrderedSequence<A>> => {
  const entries = array<Entry<A>>(record('Entry', { key: int32, value: codec }) as unknown as Codec<Entry<A>>);
  return record('OrderedSequence', { before: entries, entries });
};

/** One change to a list. An added entry has no `current` value, a removed entry has no `update`. */
export interface EntryChange<A> {
  readonly current?: A;
  readonly update?: A;
  /** The entry's index in the edited list. Absent if the entry was removed. */
  readonly idx?: number;
}

export const fromList = <A>(list: readonly A[]): OrderedSequence<A> => {
  const entries = list.map((value, key) => ({ key, value }));
  return { before: entries, entries };
};

export const toList = <A>({ entries }: OrderedSequence<A>): readonly A[] => entries.map(({ value }) => value);

const listBefore = <A>({ before }: OrderedSequence<A>) => toList({ before, entries: before });

/** An unused key for a new entry. */
export const nextKey = <A>({ before, entries }: OrderedSequence<A>): number =>
  1 + Math.max(-1, ...[...before, ...entries].map(({ key }) => key));

/** Replaces the entry with this key, or appends a new one. */
export const put = <A>({ before, entries }: OrderedSequence<A>, key: number, value: A): OrderedSequence<A> => ({
  before,
  entries: entries.some((entry) => entry.key === key)
    ? entries.map((entry) => (entry.key === key ? { key, value } : entry))
    : [...entries, { key, value }],
});

export const remove = <A>({ before, entries }: OrderedSequence<A>, key: number): OrderedSequence<A> => ({
  before,
  entries: entries.filter((entry) => entry.key !== key),
});

/** The entry's original value, or undefined if the user has added the entry. */
export const valueBefore = <A>({ before }: OrderedSequence<A>, { key }: Entry<A>): A | undefined =>
  before.find((entry) => entry.key === key)?.value;

type Equality<A> = (a: A, b: A) => boolean;

/**
 * Finds the user's changes that are missing in `theirs`, the list that colleagues may have changed. Returns removals
 * first, then additions, then edited entries. Users cannot reorder entries, so an entry that only moved because of a
 * removal counts as unchanged.
 */
export const findChanges = <A>(
  sequence: OrderedSequence<A>,
  theirs = listBefore(sequence),
  equals: Equality<A> = isDeepEqual,
): readonly EntryChange<A>[] => {
  const { before, entries } = sequence;
  if (entries.length === theirs.length && entries.every(({ value }, at) => equals(value, theirs[at]!))) return [];

  const rest = [...theirs];
  /** Removes a value from `rest`, so that it is matched only once. Returns false if `rest` does not contain it. */
  const takeMatch = (value: A) => {
    const at = rest.findIndex((other) => equals(other, value));
    if (at >= 0) rest.splice(at, 1);
    return at >= 0;
  };
  const placed = entries.map((entry, idx) => ({ idx, update: entry.value, current: valueBefore(sequence, entry) }));
  const touched = placed.filter(({ current, update }) => {
    const untouched = current !== undefined && equals(current, update);
    if (untouched) takeMatch(update);
    return !untouched;
  });
  const kept = new Set(entries.map(({ key }) => key));
  const removed = before.flatMap(({ key, value }) => (!kept.has(key) && takeMatch(value) ? [{ current: value }] : []));
  const changed = touched.filter(({ current }) => current !== undefined && takeMatch(current));
  const added = touched.filter((one) => !changed.includes(one) && !takeMatch(one.update));
  return [...removed, ...added.map(({ update, idx }) => ({ update, idx })), ...changed];
};

/** Applies the user's changes to `theirs`, the list as others have changed it. Entries that remain keep their keys. */
export const rebase = <A>(
  sequence: OrderedSequence<A>,
  theirs: readonly A[],
  equals: Equality<A> = isDeepEqual,
): OrderedSequence<A> => {
  let next = nextKey(sequence);
  let known = [...sequence.before, ...sequence.entries];
  const before = theirs.map((value) => {
    const key = known.find((entry) => equals(entry.value, value))?.key ?? next++;
    known = known.filter((entry) => entry.key !== key);
    return { key, value };
  });
  const entries = findChanges(sequence, theirs, equals).reduce<readonly Entry<A>[]>((list, { current, idx }) => {
    const removedIndex = current === undefined ? -1 : list.findIndex(({ value }) => equals(value, current));
    const others = list.filter((_, at) => at !== removedIndex);
    return idx === undefined ? others : [...others.slice(0, idx), sequence.entries[idx]!, ...others.slice(idx)];
  }, before);
  return { before, entries };
};
