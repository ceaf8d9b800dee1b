import { expect, test } from 'vitest';
import type { OrderedSequence } from './OrderedSequence';
import * as Sequence from './OrderedSequence';

type Edit = (sequence: OrderedSequence<string>) => OrderedSequence<string>;
const append =
  (value: string): Edit =>
  (sequence) =>
    Sequence.put(sequence, Sequence.nextKey(sequence), value);
const update =
  (key: number, value: string): Edit =>
  (sequence) =>
    Sequence.put(sequence, key, value);
const remove =
  (key: number): Edit =>
  (sequence) =>
    Sequence.remove(sequence, key);

test.each<{
  title: string;
  before: string;
  edits: readonly Edit[];
  changes: readonly Sequence.EntryChange<string>[];
  /** The list after changes by a colleague, and the result of applying the edits to it. */
  merged?: readonly [theirs: string, result: string];
}>([
  {
    title: 'omits entries whose index only shifted because of a removal',
    before: 'ABC',
    edits: [remove(1)],
    changes: [{ current: 'B' }],
    merged: ['AXBC', 'AXC'],
  },
  {
    title: 'includes the index that a changed entry has after a removal',
    before: 'ABC',
    edits: [remove(0), update(2, 'Z')],
    changes: [{ current: 'A' }, { current: 'C', update: 'Z', idx: 1 }],
    merged: ['ABCD', 'BZD'],
  },
  {
    title: 'keeps additions in order, and omits those that others have made too',
    before: 'A',
    edits: [append('X'), append('Y')],
    changes: [
      { update: 'X', idx: 1 },
      { update: 'Y', idx: 2 },
    ],
    merged: ['AX', 'AXY'],
  },
  { title: 'finds no change if an entry is put back', before: 'A', edits: [remove(0), append('A')], changes: [] },
  {
    title: 'finds two changes if two entries swap their values',
    before: 'AB',
    edits: [update(0, 'B'), update(1, 'A')],
    changes: [
      { current: 'A', update: 'B', idx: 0 },
      { current: 'B', update: 'A', idx: 1 },
    ],
    merged: ['BA', 'BA'],
  },
  {
    title: 'finds a change if an entry takes the value of a removed one',
    before: 'AB',
    edits: [update(0, 'B'), remove(1)],
    changes: [{ current: 'B' }, { current: 'A', update: 'B', idx: 0 }],
    merged: ['B', 'B'],
  },
  {
    title: 'adds an edited entry again if others have removed it',
    before: 'AB',
    edits: [update(1, 'X')],
    changes: [{ current: 'B', update: 'X', idx: 1 }],
    merged: ['A', 'AX'],
  },
])('$title', ({ before, edits, changes, merged }) => {
  const sequence = edits.reduce((list, edit) => edit(list), Sequence.fromList([...before]));
  expect(Sequence.findChanges(sequence)).toEqual(changes);
  if (!merged) return;
  const rebased = Sequence.rebase(sequence, [...merged[0]]);
  expect(Sequence.toList(rebased).join('')).toBe(merged[1]);
  expect(new Set(rebased.entries.map(({ key }) => key)).size).toBe(rebased.entries.length);
});
