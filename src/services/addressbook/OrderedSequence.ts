import { Equal } from '../../effect';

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

export const append = <A>(sequence: OrderedSequence<A>, value: A): OrderedSequence<A> => {
  const { before, entries } = sequence;
  const key = 1 + Math.max(-1, ...[...before, ...entries].map((entry) => entry.key));
  return { before, entries: [...entries, { key, value }] };
};

/** A place beyond the end changes nothing, here and in `remove`. */
export const update = <A>({ before, entries }: OrderedSequence<A>, index: number, value: A): OrderedSequence<A> => ({
  before,
  entries: entries.map((entry, at) => (at === index ? { ...entry, value } : entry)),
});

export const remove = <A>({ before, entries }: OrderedSequence<A>, index: number): OrderedSequence<A> => ({
  before,
  entries: entries.filter((_, at) => at !== index),
});

/** The entry's value before the edit. */
export const valueBefore = <A>({ before }: OrderedSequence<A>, { key }: Entry<A>): A | undefined =>
  before.find((entry) => entry.key === key)?.value;

type Same<A> = (a: A, b: A) => boolean;

/**
 * What a list still lacks of the edit: removals first, then additions, then changed entries. It may be the list before,
 * or what others have made of that meanwhile. Entries never change places with each other, so those that only moved up
 * follow from the removals.
 */
export const changes = <A>(
  sequence: OrderedSequence<A>,
  theirs = listBefore(sequence),
  same: Same<A> = Equal.equals,
): readonly EntryChange<A>[] => {
  const { before, entries } = sequence;
  if (entries.length === theirs.length && entries.every(({ value }, at) => same(value, theirs[at]!))) return [];

  const rest = [...theirs];
  /** Finds each of their entries once. */
  const take = (value: A) => {
    const at = rest.findIndex((other) => same(other, value));
    if (at >= 0) rest.splice(at, 1);
    return at >= 0;
  };
  const placed = entries.map((entry, idx) => ({ idx, update: entry.value, current: valueBefore(sequence, entry) }));
  const touched = placed.filter(({ current, update }) => {
    const untouched = current !== undefined && same(current, update);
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

/** Their list with all of the edit in it. */
export const merge = <A>(sequence: OrderedSequence<A>, theirs: readonly A[], same: Same<A> = Equal.equals) =>
  changes(sequence, theirs, same).reduce((list, { current, update, idx }) => {
    const gone = current === undefined ? -1 : list.findIndex((value) => same(value, current));
    const others = list.filter((_, at) => at !== gone);
    return update === undefined ? others : [...others.slice(0, idx), update, ...others.slice(idx)];
  }, theirs);
