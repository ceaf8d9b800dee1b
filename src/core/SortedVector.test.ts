import { expect, test } from 'vitest';
import { insert, upsert } from './SortedVector';

type Item = readonly [order: number, key: string];
const vector = (...items: Item[]) => ({
  items,
  compare: (a: Item, b: Item) => a[0] - b[0],
  same: (a: Item, b: Item) => a[1] === b[1],
});
const abc = vector([1, 'a'], [3, 'b'], [3, 'c']);
const shown = ({ items }: { readonly items: readonly Item[] }) =>
  items.map(([order, key]) => `${order}${key}`).join(' ');

test.each([
  ['inserts into an empty list', insert(vector(), [1, 'x']), '1x'],
  ['inserts before all items', insert(abc, [0, 'x']), '0x 1a 3b 3c'],
  ['inserts between two items', insert(abc, [2, 'x']), '1a 2x 3b 3c'],
  ['inserts after all items', insert(abc, [4, 'x']), '1a 3b 3c 4x'],
  ['inserts another item of equal order', insert(abc, [3, 'x']), '1a 3x 3b 3c'],
  ['replaces the same item', insert(abc, [3, 'b']), '1a 3b 3c'],
  ['moves an item whose order has changed', upsert(abc, [5, 'a']), '3b 3c 5a'],
  ['replaces an item behind others of equal order', upsert(abc, [3, 'c']), '1a 3b 3c'],
])('%s', (_, result, expected) => expect(shown(result)).toBe(expected));

test('keeps the list sorted after any sequence of insertions', () => {
  let sorted = vector();
  for (let i = 0; i < 200; i++) sorted = { ...sorted, ...insert(sorted, [(i * 7919) % 61, `k${i}`]) } as typeof sorted;
  expect(sorted.items).toHaveLength(200);
  expect(sorted.items.every(([order], i) => i === 0 || sorted.items[i - 1]![0] <= order)).toBe(true);
});
