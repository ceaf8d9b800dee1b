import { expect, test } from 'vitest';
import { HashSet } from '../effect';
import { isDeepEqual } from './isDeepEqual';

const make = () => ({
  name: 'Ann',
  at: [1, { of: 2 }],
  tags: new Set([{ tag: 'a' }, { tag: 'b' }]),
  by: new Map([['a', [1]]]),
  all: HashSet.make('a', 'b'),
});

test('treats separately created values as equal unless something in them differs', () => {
  const one = make();
  expect(isDeepEqual(one, make())).toBe(true);
  expect(isDeepEqual(one, { ...make(), tags: new Set([...one.tags].reverse()) })).toBe(true);
  const others: readonly object[] = [
    { ...make(), name: 'Eva' },
    { ...make(), more: undefined },
    { ...make(), at: [1, { of: 3 }] },
    { ...make(), at: [1] },
    { ...make(), tags: new Set([{ tag: 'a' }]) },
    { ...make(), tags: new Set([{ tag: 'a' }, { tag: 'c' }]) },
    { ...make(), by: new Map([['a', [2]]]) },
    { ...make(), by: new Map([['b', [1]]]) },
    { ...make(), all: HashSet.make('a') },
  ];
  for (const other of others)
    expect([isDeepEqual(one, other), isDeepEqual(other, one)], JSON.stringify(other)).toEqual([false, false]);
});

test('does not traverse objects that both values share', () => {
  const view = new Proxy(
    {},
    {
      ownKeys: () => {
        throw new Error('The object was traversed');
      },
    },
  );
  const make = () => ({ ref: view, list: [view], map: new Map([['a', view]]), set: new Set([view]) });
  expect(isDeepEqual(make(), make())).toBe(true);
});
