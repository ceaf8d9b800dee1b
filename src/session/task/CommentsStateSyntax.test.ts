import { expect, test } from 'vitest';
import type { Id } from '../../core/Id';
import type { UserId } from '../../messages/shared/Ids';
import type { TaskComment } from '../../services/api/TaskRouting';
import * as WrittenSyntax from '../../services/outbox/WrittenSyntax';
import { type CommentsState, noComments } from './CommentsState';
import * as Syntax from './CommentsStateSyntax';

const me = 'me' as UserId;
const comment = (commentIdx: number) =>
  ({ commentIdx, commentId: `c${commentIdx}`, by: { __tpe: 'Anonymous' } }) as unknown as TaskComment;
/** As the service answers: the newest first. */
const page = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, index) => comment(to - index));
const pushed = (index: number) => (state: CommentsState) => Syntax.received(state, comment(index), `l${index}` as Id);
const newest = (from: number, to: number) => (state: CommentsState) =>
  Syntax.newestRead(state, page(from, to), state, me);
const older = (from: number, to: number, before?: number) => (state: CommentsState) =>
  Syntax.olderRead(
    Syntax.loadOlder(state),
    page(from, to),
    state.comments.find(({ commentIdx }) => commentIdx === before),
  );

test.each<[string, readonly ((state: CommentsState) => CommentsState)[], string, string]>([
  ['a full page leaves more to read', [older(11, 20)], '11-20', 'More'],
  ['a shorter one is the last', [older(11, 20), older(2, 10, 11)], '2-20', 'Complete'],
  ['what was pushed before the first page stands once', [pushed(20), older(11, 20)], '11-20', 'More'],
  ['a page that was read twice too', [older(11, 20), newest(13, 22)], '11-22', 'More'],
  ['after a long silence older comments come anew', [older(1, 9), newest(20, 29)], '20-29', 'More'],
  ['but not what was pushed since', [older(1, 9), pushed(30), newest(20, 29)], '20-30', 'More'],
  ['nor does it hide what was missed before it', [older(1, 9), pushed(29), newest(20, 29)], '20-29', 'More'],
  ['a short newest page is all there is', [newest(1, 3)], '1-3', 'Complete'],
])('comments: %s', (_, steps, range, pages) => {
  const state = steps.reduce((held, step) => step(held), noComments);
  const indexes = state.comments.map(({ commentIdx }) => commentIdx);
  const [from, to] = range.split('-').map(Number) as [number, number];
  expect(indexes).toEqual(Array.from({ length: to - from + 1 }, (__, n) => from + n));
  expect(state.pages.__tpe).toBe(pages);
});

test('what was missed is missed, also when a later comment was pushed', () => {
  const read = older(1, 9)(noComments);
  const isBehind = (state: CommentsState) => Syntax.isBehind(state, 11);
  expect([read, pushed(11)(read), pushed(11)(pushed(10)(read))].map(isBehind)).toEqual([true, true, false]);
});

test('numbers that the service has left out take no comment away', () => {
  const given = [12, 11, 10, 8, 7, 6, 5, 3, 2, 1].map(comment);
  const read = Syntax.newestRead(noComments, given, noComments, me);
  const more = pushed(14)(read);
  const again = Syntax.newestRead(more, [comment(14), ...given.slice(0, 9)], more, me);
  expect([read, more, again].map(({ comments }) => comments.length)).toEqual([10, 11, 11]);
  expect([read, more, again].map((held) => Syntax.isBehind(held))).toEqual([false, true, false]);
});

test('an older page joins nothing once the comment after it is gone', () => {
  const before = older(11, 20)(noComments);
  const after = newest(40, 49)(Syntax.loadOlder(before));
  expect(Syntax.olderRead(after, page(1, 10), before.comments[0])).toBe(after);
});

test('what was written stands there until it is pushed, and waits for whoever leaves the task', () => {
  const write = (held: CommentsState, id: string) =>
    WrittenSyntax.add(held, { id: id as Id, content: WrittenSyntax.messageOf(id) });
  const sending = ['l8', 'l9'].reduce(write, noComments);
  const read = pushed(8)(sending);
  expect(read).toMatchObject({ comments: [{}], pending: [{ id: 'l9' }] });
  expect(Syntax.left(read)).toEqual({ ...noComments, pending: read.pending });
  expect(Syntax.left(pushed(7)(noComments))).toBeUndefined();
});
