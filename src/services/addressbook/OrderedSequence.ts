import { array, type Codec, int32, record } from '../../core/Codec';
import { same } from '../../core/same';

/** An entry keeps its key, by which it is known again however it was changed. */
export interface Entry<A> {
  readonly key: number;
  readonly value: A;
}
/** A list under edit, beside the list as it was before. */
export interface OrderedSequence<A> {
  readonly before: readonly Entry<A>[];
  readonly entries: readonly Entry<A>[];
}

export const sequence = <A>(codec: Codec<A>): Codec<OrderedSequence<A>> => {
  const entries = array<Entry<A>>(record('Entry', { key: int32, value: codec }) as unknown as Codec<Entry<A>>);
  return record('OrderedSequence', { before: entries, entries });
};

/** What happened to one entry: added without `current`, removed without `update`, otherwise changed. */
export interface EntryChange<A> {
  readonly current?: A;
  readonly update?: A;
  /** Its place in the edited list. */
  readonly idx?: number;
}

export const fromList = <A>(list: readonly A[]): OrderedSequence<A> => {
  const entries = list.map((value, key) => ({ key, value }));
  return { before: entries, entries };
};

export const toList = <A>({ entries }: OrderedSequence<A>): readonly A[] => entries.map(({ value }) => value);

const listBefore = <A>({ before }: OrderedSequence<A>) => toList({ before, entries: before });

/** Under which the next entry is added. */
export const nextKey = <A>({ before, entries }: OrderedSequence<A>): number =>
  1 + Math.max(-1, ...[...before, ...entries].map(({ key }) => key));

/** Changes an entry. One that is not known yet comes last. */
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

/** The entry's value before the edit. */
export const valueBefore = <A>({ before }: OrderedSequence<A>, { key }: Entry<A>): A | undefined =>
  before.find((entry) => entry.key === key)?.value;

type Equality<A> = (a: A, b: A) => boolean;

/**
 * What a list still lacks of the edit: removals first, then additions, then changed entries. It may be the list before,
 * or what others have made of that meanwhile. Entries never change places with each other, so those that only moved up
 * follow from the removals.
 */
export const changes = <A>(
  sequence: OrderedSequence<A>,
  theirs = listBefore(sequence),
  equals: Equality<A> = same,
): readonly EntryChange<A>[] => {
  const { before, entries } = sequence;
  if (entries.length === theirs.length && entries.every(({ value }, at) => equals(value, theirs[at]!))) return [];

  const rest = [...theirs];
  /** Finds each of their entries once. */
  const take = (value: A) => {
    const at = rest.findIndex((other) => equals(other, value));
    if (at >= 0) rest.splice(at, 1);
    return at >= 0;
  };
  const placed = entries.map((entry, idx) => ({ idx, update: entry.value, current: valueBefore(sequence, entry) }));
  const touched = placed.filter(({ current, update }) => {
    const untouched = current !== undefined && equals(current, update);
    if (untouched) take(update);
    return !untouched;
  });
  const kept = new Set(entries.map(({ key }) => key));
  const removed = before.flatMap(({ key, value }) => (!kept.has(key) && take(value) ? [{ current: value }] : []));
  const changed = touched.flatMap(({ idx, update, current }) =>
    current !== undefined && take(current) ? [{ current, update, idx }] : [],
  );
  const found = new Set(changed.map(({ idx }) => idx));
  const added = touched.flatMap(({ idx, update }) => (found.has(idx) || take(update) ? [] : [{ update, idx }]));
  return [...removed, ...added, ...changed];
};

/** Goes on from what others have made of the list. What is still there keeps its key. */
export const rebase = <A>(
  sequence: OrderedSequence<A>,
  theirs: readonly A[],
  equals: Equality<A> = same,
): OrderedSequence<A> => {
  let next = nextKey(sequence);
  let known = [...sequence.before, ...sequence.entries];
  const before = theirs.map((value) => {
    const key = known.find((entry) => equals(entry.value, value))?.key ?? next++;
    known = known.filter((entry) => entry.key !== key);
    return { key, value };
  });
  const entries = changes(sequence, theirs, equals).reduce<readonly Entry<A>[]>((list, { current, idx }) => {
    const gone = current === undefined ? -1 : list.findIndex(({ value }) => equals(value, current));
    const others = list.filter((_, at) => at !== gone);
    return idx === undefined ? others : [...others.slice(0, idx), sequence.entries[idx]!, ...others.slice(idx)];
  }, before);
  return { before, entries };
};
