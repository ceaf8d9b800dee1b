import { expect, test } from 'vitest';
import { Result } from '../effect';
import * as Tail from './Tail';

type Numbers = Tail.Tail<number>;
type Step = (tail: Numbers) => Numbers;

const order: Tail.TailOrder<number> = { compare: (a, b) => a - b, pageSize: 10 };
/** As services send them: the newest first. */
const page = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, i) => to - i);
const push =
  (item: number): Step =>
  (tail) =>
    Tail.push(tail, item, order);
/** Pages that meet the list as it was when they were asked for. */
const newest =
  (from: number, to: number): Step =>
  (tail) =>
    Tail.joinNewest(tail, tail, page(from, to), order);
const older =
  (from: number, to: number): Step =>
  (tail) =>
    Tail.joinOlder(tail, tail, Result.succeed(page(from, to)), order);
const after = (...steps: readonly Step[]) =>
  steps.reduce<Numbers>((tail, step) => step(tail), Tail.askOlder(Tail.emptyTail));

test.each<[string, readonly Step[], number, number, string]>([
  ['a full page leaves more to read', [newest(11, 20)], 11, 20, 'More'],
  ['a shorter one is the last', [newest(11, 20), older(2, 10)], 2, 20, 'Complete'],
  ['also if it is the newest', [newest(1, 3)], 1, 3, 'Complete'],
  ['what was pushed before the first page', [push(12), push(11), newest(10, 12)], 10, 12, 'Complete'],
  ['pushed while it was on its way', [push(21), newest(11, 20)], 11, 21, 'More'],
  ['pushed twice', [newest(11, 20), push(21), push(21)], 11, 21, 'More'],
  ['missed', [newest(11, 20), Tail.markMissed, newest(15, 24)], 11, 24, 'More'],
  ['missed, and more than a page of them', [newest(1, 9), Tail.markMissed, push(40), newest(30, 39)], 30, 40, 'More'],
  [
    'missed again before they were read',
    [newest(1, 9), Tail.markMissed, push(30), Tail.markMissed, newest(21, 30)],
    21,
    30,
    'More',
  ],
])('a list has each item once and no gap: %s', (_, steps, from, to, pages) => {
  const tail = after(...steps);
  expect([...tail.items].reverse()).toEqual(page(from, to));
  expect(tail).toMatchObject({ pages: { __tpe: pages } });
  expect(tail).not.toHaveProperty('missed');
});
