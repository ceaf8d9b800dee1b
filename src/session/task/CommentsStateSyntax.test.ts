import { expect, test } from 'vitest';
import type { Id } from '../../core/Id';
import * as Tail from '../../core/Tail';
import type { TaskComment } from '../../services/api/TaskRouting';
import * as WrittenSyntax from '../../services/outbox/WrittenSyntax';
import { type CommentsState, noComments } from './CommentsState';
import * as Syntax from './CommentsStateSyntax';

const comment = (commentIdx: number) => ({ commentIdx, commentId: `c${commentIdx}` }) as unknown as TaskComment;
const pushed = (index: number) => (state: CommentsState) => Syntax.addPushed(state, comment(index), `l${index}` as Id);
const newest =
  (...indexes: readonly number[]) =>
  (state: CommentsState) => {
    const asked = Tail.markMissed(state);
    return Tail.joinNewest(asked, asked, indexes.map(comment), Syntax.commentOrder);
  };

test('detects missed comments, even if a later one was pushed', () => {
  const read = newest(9, 8, 7)(noComments);
  const isBehind = (state: CommentsState) => Syntax.expectCount(state, 11).missed !== undefined;
  expect([read, pushed(11)(read), pushed(11)(pushed(10)(read))].map(isBehind)).toEqual([true, true, false]);
});

test('detects comments that were missed while the first page was loading', () => {
  const asked = Tail.markMissed(noComments);
  const read = Tail.joinNewest(pushed(11)(asked), asked, [comment(9)], Syntax.commentOrder);
  expect(read).toMatchObject({ items: [{ commentIdx: 9 }, { commentIdx: 11 }], missed: { after: { commentIdx: 9 } } });
});

test('keeps all comments when the service skips numbers', () => {
  const given = [12, 11, 10, 8, 7, 6, 5, 3, 2, 1];
  const read = newest(...given)(noComments);
  const more = pushed(14)(read);
  const again = newest(14, ...given.slice(0, 9))(more);
  expect([read, more, again].map(({ items }) => items.length)).toEqual([10, 11, 11]);
  expect([read, more, again].map(({ missed }) => missed !== undefined)).toEqual([false, true, false]);
});

test('keeps a sent comment until it is pushed, even after the task was closed', () => {
  const write = (comments: CommentsState, id: string) =>
    WrittenSyntax.add(comments, { id: id as Id, content: WrittenSyntax.messageOf(id) });
  const sending = ['l8', 'l9'].reduce(write, noComments);
  const read = pushed(8)(sending);
  expect(read).toMatchObject({ items: [{}], pending: [{ id: 'l9' }] });
  expect(Syntax.whatToKeep(read)).toEqual(read);
  expect(Syntax.whatToKeep(pushed(7)(noComments))).toBeUndefined();
});
