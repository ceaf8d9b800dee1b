import { expect, test } from 'vitest';
import { Result } from '../effect';
import * as RecentList from './RecentList';

type Numbers = RecentList.RecentList<number>;
type Step = (tail: Numbers) => Numbers;

const order: RecentList.RecentListOrder<number> = { compare: (a, b) => a - b, pageSize: 10 };
/** A page as the service sends it, newest first. */
const page = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, i) => to - i);
const push =
  (item: number): Step =>
  (tail) =>
    RecentList.addPushedItem(tail, item, order);
/** Adds the newest items to a list that has not changed since they were requested. */
const newest =
  (from: number, to: number): Step =>
  (tail) =>
    RecentList.addNewest(tail, tail, page(from, to), order);
const older =
  (from: number, to: number): Step =>
  (tail) =>
    RecentList.addOlderPage(tail, tail, Result.succeed(page(from, to)), order);
const after = (...steps: readonly Step[]) =>
  steps.reduce<Numbers>((tail, step) => step(tail), RecentList.markOlderLoading(RecentList.emptyRecentList));

test.each<[string, readonly Step[], number, number, string]>([
  ['a full page, with more to load', [newest(11, 20)], 11, 20, 'More'],
  ['a shorter page, which is the last one', [newest(11, 20), older(2, 10)], 2, 20, 'Complete'],
  ['a short newest page, which is also the last one', [newest(1, 3)], 1, 3, 'Complete'],
  ['push messages before the first page', [push(12), push(11), newest(10, 12)], 10, 12, 'Complete'],
  ['a push message while a page is loading', [push(21), newest(11, 20)], 11, 21, 'More'],
  ['the same push message twice', [newest(11, 20), push(21), push(21)], 11, 21, 'More'],
  ['missed push messages', [newest(11, 20), RecentList.markMissed, newest(15, 24)], 11, 24, 'More'],
  [
    'more missed push messages than fit on a page',
    [newest(1, 9), RecentList.markMissed, push(40), newest(30, 39)],
    30,
    40,
    'More',
  ],
  [
    'another interruption before the missed items were loaded',
    [newest(1, 9), RecentList.markMissed, push(30), RecentList.markMissed, newest(21, 30)],
    21,
    30,
    'More',
  ],
])('has neither duplicates nor gaps after %s', (_, steps, from, to, pages) => {
  const tail = after(...steps);
  expect([...tail.items].reverse()).toEqual(page(from, to));
  expect(tail).toMatchObject({ pages: { __tpe: pages } });
  expect(tail).not.toHaveProperty('missed');
});
