import { expect, test } from 'vitest';
import type { Id } from '../../core/Id';
import * as RecentList from '../../core/RecentList';
import type { TaskComment } from '../../services/api/TaskRouting';
import * as UnsentMessagesSyntax from '../../services/outbox/UnsentMessagesSyntax';
import { type CommentsState, emptyComments } from './CommentsState';
import * as Syntax from './CommentsStateSyntax';

const comment = (commentIdx: number) => ({ commentIdx, commentId: `c${commentIdx}` }) as unknown as TaskComment;
const pushed = (index: number) => (state: CommentsState) =>
  Syntax.addPushedComment(state, comment(index), `l${index}` as Id);
const newest =
  (...indexes: readonly number[]) =>
  (state: CommentsState) => {
    const asked = RecentList.markMissed(state);
    return RecentList.addNewest(asked, asked, indexes.map(comment), Syntax.commentOrder);
  };

test('detects missed comments, even if a later one was pushed', () => {
  const read = newest(9, 8, 7)(emptyComments);
  const isBehind = (state: CommentsState) => Syntax.markMissedComments(state, 11).missed !== undefined;
  expect([read, pushed(11)(read), pushed(11)(pushed(10)(read))].map(isBehind)).toEqual([true, true, false]);
});

test('detects comments that were missed while the first page was loading', () => {
  const asked = RecentList.markMissed(emptyComments);
  const read = RecentList.addNewest(pushed(11)(asked), asked, [comment(9)], Syntax.commentOrder);
  expect(read).toMatchObject({ items: [{ commentIdx: 9 }, { commentIdx: 11 }], missed: { after: { commentIdx: 9 } } });
});

test('keeps all comments when the service skips numbers', () => {
  const given = [12, 11, 10, 8, 7, 6, 5, 3, 2, 1];
  const read = newest(...given)(emptyComments);
  const more = pushed(14)(read);
  const again = newest(14, ...given.slice(0, 9))(more);
  expect([read, more, again].map(({ items }) => items.length)).toEqual([10, 11, 11]);
  expect([read, more, again].map(({ missed }) => missed !== undefined)).toEqual([false, true, false]);
});

test("keeps a sent comment until it is pushed, even after the task's screen was closed", () => {
  const write = (comments: CommentsState, id: string) =>
    UnsentMessagesSyntax.queueMessages(comments, { id: id as Id, content: UnsentMessagesSyntax.toTextContent(id) });
  const sending = ['l8', 'l9'].reduce(write, emptyComments);
  const read = pushed(8)(sending);
  expect(read).toMatchObject({ items: [{}], pending: [{ id: 'l9' }] });
  expect(Syntax.keepUnsentComments(read)).toEqual(read);
  expect(Syntax.keepUnsentComments(pushed(7)(emptyComments))).toBeUndefined();
});
