/** A sorted list. `same` tells whether two values are versions of the same item, such as before and after an edit. */
interface SortedVector<A> {
  readonly items: readonly A[];
  readonly compare: (a: A, b: A) => number;
  readonly same: (a: A, b: A) => boolean;
}

const withSplice = <A>(items: readonly A[], at: number, remove: number, ...values: A[]) => [
  ...items.slice(0, at),
  ...values,
  ...items.slice(at + remove),
];

/**
 * Inserts a value at its sorted position, replacing the previous version of the same item there. If different items can
 * compare as equal, use `upsert`, since `insert` may overlook the previous version.
 */
export const insert = <A>(vector: SortedVector<A>, value: A): SortedVector<A> => {
  const { items, compare, same } = vector;
  if (items.length === 0) return { ...vector, items: [value] };
  let low = 0;
  let high = items.length - 1;
  while (low < high) {
    const middle = (low + high) >> 1;
    const order = compare(items[middle]!, value);
    if (order === 0) low = high = middle;
    else if (order < 0) low = middle + 1;
    else high = Math.max(low, middle - 1);
  }
  const order = compare(items[low]!, value);
  if (order < 0) return { ...vector, items: withSplice(items, low + 1, 0, value) };
  return { ...vector, items: withSplice(items, low, order === 0 && same(items[low]!, value) ? 1 : 0, value) };
};

/** Inserts a value in order and removes the previous version of the same item, even from another position. */
export const upsert = <A>(vector: SortedVector<A>, value: A): SortedVector<A> => {
  const { items, compare, same } = vector;
  const at = items.findIndex((item) => same(item, value));
  if (at === -1) return insert(vector, value);
  if (compare(items[at]!, value) === 0) return { ...vector, items: withSplice(items, at, 1, value) };
  return insert({ ...vector, items: withSplice(items, at, 1) }, value);
};
