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

const splice = <A>(list: readonly A[], at: number, removed: number, added: A | undefined) => [
  ...list.slice(0, at),
  ...(added === undefined ? [] : [added]),
  ...list.slice(at + removed),
];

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

/**
 * What leads from the list before to the edited one: removals first, then additions, then changed entries.
 * Entries never change places with each other, so those that only moved up follow from the removals.
 */
export const changes = <A>(sequence: OrderedSequence<A>): readonly EntryChange<A>[] => {
  const { before, entries } = sequence;
  if (Equal.equals(toList(sequence), listBefore(sequence))) return [];
  const kept = new Set(entries.map(({ key }) => key));
  const removed = before.filter(({ key }) => !kept.has(key)).map(({ value }) => ({ current: value }));
  const placed = entries.map((entry, idx) => ({ idx, update: entry.value, current: valueBefore(sequence, entry) }));
  return [
    ...removed,
    ...placed.flatMap(({ idx, update, current }) => (current === undefined ? [{ update, idx }] : [])),
    ...placed.flatMap(({ idx, update, current }) =>
      current === undefined || Equal.equals(current, update) ? [] : [{ current, update, idx }],
    ),
  ];
};

/** The edited list, or, if others have changed the list meanwhile, theirs with the changes that it lacks. */
export const merge = <A>(sequence: OrderedSequence<A>, theirs: readonly A[]): readonly A[] => {
  if (Equal.equals(theirs, listBefore(sequence))) return toList(sequence);
  return changes(sequence).reduce((list, { current, update, idx = 0 }) => {
    const at = list.findIndex((value) => Equal.equals(value, current ?? update));
    if (current === undefined) return at < 0 ? splice(list, idx, 0, update) : list;
    return at < 0 ? list : splice(list, at, 1, update);
  }, theirs);
};
