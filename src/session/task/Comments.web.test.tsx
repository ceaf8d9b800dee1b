import * as TestClock from 'effect/testing/TestClock';
import { expect, test } from 'vitest';
import { live, startPhone, until, untilInTime } from '../../../test/phone';
import { quietLog } from '../../../test/quietLog';
import type { Id } from '../../core/Id';
import { Effect } from '../../effect';
import * as TaskQuerySyntax from '../../messages/task/TaskQuerySyntax';
import * as Files from '../../platform/Files';
import { getIdNow } from '../../platform/IdSource';
import { uploadTo } from '../../services/files/uploadTo';
import * as WrittenSyntax from '../../services/outbox/WrittenSyntax';
import type { CommentsState } from './CommentsState';
import * as TaskStateSyntax from './TaskStateSyntax';

const logged = quietLog();

/** An open task about which fourteen things were said. */
const inDiscussion = Effect.gen(function* () {
  const ann = yield* startPhone('ann', { fresh: true });
  const { comments, openTasks, state } = ann.session;
  const query = { ...TaskQuerySyntax.empty, fullText: 'Kolín' };
  const { result } = yield* ann.routing.task.queryTasks(undefined, { query, count: 10 });
  const { id } = result.find(({ lastComment }) => lastComment === 14)!;
  yield* openTasks.open(id);
  yield* until(async () => expect(await Effect.runPromise(ann.asked(/task\/stream/))).not.toEqual([])); // it is pushed now
  const commentsNow = () => TaskStateSyntax.commentsOf(state.now().tasks, id);
  /** The first page. */
  const read = Effect.andThen(
    comments.loadOlder(id),
    until(() => expect(commentsNow().items).toHaveLength(10)),
  );
  return { ...ann, comments, commentsNow, id, read };
});

const said = ({ items }: Pick<CommentsState, 'items'>) =>
  items.map(({ content }) => 'content' in content && content.content);

test('comments are read from the newest back to the first', () =>
  live(
    Effect.gen(function* () {
      const { comments, commentsNow, id } = yield* inDiscussion;
      for (const [count, pages] of [
        [10, 'More'],
        [14, 'Complete'],
      ] as const) {
        yield* comments.loadOlder(id);
        yield* until(() => expect([commentsNow().items.length, commentsNow().pages.__tpe]).toEqual([count, pages]));
      }
      expect(commentsNow().items.map(({ commentIdx }) => commentIdx)).toEqual(
        Array.from({ length: 14 }, (_, n) => n + 1),
      );
    }),
  ));

test('a comment of which nothing was pushed is read, and stands there once', () =>
  live(
    Effect.gen(function* () {
      const { comments, commentsNow, id, read, server, session } = yield* inDiscussion;
      yield* read;
      yield* Effect.promise(server.cutSockets);
      yield* until(() => expect(session.state.now()).not.toHaveProperty('connectionId'));
      yield* comments.send(id, 'Done.');
      yield* until(() => expect(commentsNow()).toMatchObject({ pending: [{ taken: true }] }));
      yield* TestClock.adjust('3 seconds');
      yield* until(() => expect(commentsNow().pending).toEqual([]));
      expect(said(commentsNow()).slice(-2)).toEqual(['Sure.', 'Done.']);
    }),
  ));

test('what is said before the service can push it is there as soon as it can', () =>
  live(
    Effect.gen(function* () {
      const { commentsNow, id, read, fails, server, session, routing } = yield* inDiscussion;
      yield* read;
      yield* fails({ path: 'task/stream', fault: { status: 500 } });
      yield* Effect.promise(server.cutSockets);
      yield* until(() => expect(session.state.now()).not.toHaveProperty('connectionId'));
      yield* TestClock.adjust('5 seconds');
      yield* until(() => expect(logged()).toContainEqual(['Unable to request task details.', expect.any(String)]));
      const { workspaceId } = TaskStateSyntax.findTask(session.state.now().tasks, id)!;
      const content = { __tpe: 'ClientTextContent', content: 'Anybody there?', isPrivate: false } as const;
      yield* routing.task.addComment(workspaceId, id, [content, (yield* getIdNow) as Id]);
      yield* TestClock.adjust('5 seconds');
      yield* until(() => expect(commentsNow().items.at(-1)?.content).toEqual(content));
    }),
  ));

test('a comment that was pushed has arrived, though its answer is lost', () =>
  live(
    Effect.gen(function* () {
      const { comments, commentsNow, id, fails } = yield* inDiscussion;
      yield* fails({ path: '/comment$', fault: 'lost', times: 9 });
      yield* comments.send(id, 'Done.');
      yield* until(() =>
        expect(commentsNow()).toMatchObject({ items: [{ content: { content: 'Done.' } }], pending: [] }),
      );
    }),
  ));

test('a file stands there as soon as it is a comment, once, whether that is pushed or not', () =>
  live(
    Effect.gen(function* () {
      const { commentsNow, id, read, fails, server, session, outgoingFiles } = yield* inDiscussion;
      yield* read;
      const uri = '/cache/plan.txt';
      yield* Files.writeText(uri, 'Monday');
      const plan = { fileName: 'plan.txt', type: 'text/plain', uri, fileSize: 6, commentOn: id, about: '' };
      const send = Effect.flatMap(getIdNow, (fileId) =>
        outgoingFiles.send({ ...plan, ...uploadTo({ __tpe: 'TaskComment' }, fileId as Id) }),
      );
      const areThere = (count: number) =>
        until(() => {
          expect(commentsNow().items.filter(({ content }) => 'size' in content && content.size === 6)).toHaveLength(
            count,
          );
          expect(session.state.now().outgoingFiles).toEqual([]);
        });
      yield* fails({ path: '/comment$', fault: 'never' });
      yield* send;
      yield* areThere(1);
      yield* Effect.promise(server.cutSockets);
      yield* until(() => expect(session.state.now()).not.toHaveProperty('connectionId'));
      yield* send;
      yield* areThere(2);
    }),
  ));

test('comments without an answer arrive once and in their order, with the next connection', () =>
  live(
    Effect.gen(function* () {
      const { comments, commentsNow, id, fails, asked, server, session } = yield* inDiscussion;
      yield* Effect.promise(server.cutSockets);
      yield* until(() => expect(session.state.now()).not.toHaveProperty('connectionId'));
      yield* fails({ path: '/comment$', fault: 'lost', times: 3 });
      for (const text of ['One.', 'Two.']) yield* comments.send(id, text);
      yield* until(() => expect(Effect.runPromise(asked(/comment$/))).resolves.toHaveLength(3));
      expect(commentsNow()).toMatchObject({ pending: [{}, {}], draft: '' });
      yield* untilInTime(() => commentsNow().pending.length === 0);
      expect(said(commentsNow()).slice(-3)).toEqual(['Sure.', 'One.', 'Two.']);
    }),
  ));

test('a comment whose user goes offline before the answer arrives once too', () =>
  live(
    Effect.gen(function* () {
      const { comments, enter, id, fails, asked, session, routing } = yield* inDiscussion;
      yield* fails({ path: '/comment$', fault: 'never' });
      yield* comments.send(id, 'Done.');
      yield* until(() => expect(Effect.runPromise(asked(/comment$/))).resolves.toHaveLength(1));
      yield* session.signOut;
      const { state } = yield* enter;
      yield* until(() => expect(state.now().tasks.comments.size).toBe(0));
      const page = yield* routing.task.commentHistory(undefined, id, undefined, 2);
      expect(said({ items: page })).toEqual(['Done.', 'Sure.']);
    }),
  ));

test('a comment that has arrived is not told as unsent, though the task was closed before it was answered', () =>
  live(
    Effect.gen(function* () {
      const { comments, commentsNow, id, fails, asked, server, session, routing } = yield* inDiscussion;
      yield* Effect.promise(server.cutSockets);
      yield* until(() => expect(session.state.now()).not.toHaveProperty('connectionId'));
      yield* fails({ path: '/comment$', fault: 'lost', times: 3 });
      yield* comments.send(id, 'Done.');
      yield* until(() => expect(Effect.runPromise(asked(/comment$/))).resolves.toHaveLength(3));
      yield* routing.task.completeTask(undefined, id, { hashTags: new Set() });
      yield* TestClock.adjust('5 seconds');
      yield* until(() => expect(commentsNow()).toMatchObject({ pending: [], draft: '' }));
      expect((yield* asked(/comment$/)).length).toBeGreaterThan(3); // the repeat was refused
      expect(said(commentsNow()).slice(-2)).toEqual(['Sure.', 'Done.']);
    }),
  ));

test('a comment on a task that has been left is looked for in its workspace before it is told as unsent', () =>
  live(
    Effect.gen(function* () {
      const { comments, session, routing, fails, server } = yield* inDiscussion;
      const query = { ...TaskQuerySyntax.empty, fullText: 'order 4802' };
      const { result } = yield* routing.task.queryTasks(undefined, { query, count: 1 });
      const { id, workspaceId } = result[0]!;
      yield* session.openTasks.open(id, workspaceId);
      yield* Effect.promise(server.cutSockets);
      yield* until(() => expect(session.state.now()).not.toHaveProperty('connectionId'));
      yield* fails({ path: '/comment$', fault: 'lost' });
      yield* fails({ path: '/comment$', fault: { status: 409 } });
      yield* comments.send(id, 'Done.');
      yield* session.openTasks.leave(id);
      expect(session.state.now().tasks.comments.get(id)?.pending).toMatchObject([{ workspaceId }]);
      yield* until(() => expect(session.state.now().tasks.comments.get(id)).toBeUndefined());
    }),
  ));

test('a comment on a task that has not been read yet is recognised in its workspace', () =>
  live(
    Effect.gen(function* () {
      const { comments, session, routing, fails } = yield* inDiscussion;
      const query = { ...TaskQuerySyntax.empty, fullText: 'order 4802' };
      const { result } = yield* routing.task.queryTasks(undefined, { query, count: 1 });
      const { id, workspaceId } = result[0]!;
      yield* fails({ path: 'task/stream|task/details', fault: { status: 500 }, times: 99 });
      yield* session.openTasks.open(id, workspaceId);
      const written = () => TaskStateSyntax.commentsOf(session.state.now().tasks, id);
      yield* comments.send(id, 'Done.');
      yield* until(() => expect(written()).toMatchObject({ pending: [{ taken: true }] }));
      yield* TestClock.adjust('3 seconds');
      yield* until(() => expect(written().pending).toEqual([]));
      expect(said(written()).at(-1)).toBe('Done.');
    }),
  ));

test('of two equal comments the second arrives too, though its user leaves the task and comes back meanwhile', () =>
  live(
    Effect.gen(function* () {
      const { asked, comments, commentsNow, id, read, fails, server, session } = yield* inDiscussion;
      yield* fails({ path: '/comment$', fault: 'held' });
      yield* fails({ path: '/comment$', fault: 'unheard', times: 9 });
      for (const _ of [1, 2]) yield* comments.send(id, 'ok');
      yield* session.openTasks.leave(id);
      yield* Effect.promise(server.release);
      yield* until(async () => expect((await Effect.runPromise(asked(/comment$/))).length).toBeGreaterThan(1));
      yield* session.openTasks.open(id);
      yield* read;
      yield* untilInTime(() => commentsNow().pending.length === 0);
      expect(said(commentsNow()).slice(-3)).toEqual(['Sure.', 'ok', 'ok']);
    }),
  ));

test('of two equal comments the second is back in the input if it is refused after its user has left', () =>
  live(
    Effect.gen(function* () {
      const { asked, comments, commentsNow, id, read, fails, server, session } = yield* inDiscussion;
      yield* read;
      yield* fails({ path: '/comment$', fault: 'slow' });
      yield* fails({ path: '/comment$', fault: 'unheard', times: 3 });
      yield* fails({ path: '/comment$', fault: { status: 403 }, times: 9 });
      for (const _ of [1, 2]) yield* comments.send(id, 'ok');
      yield* until(async () => expect(await Effect.runPromise(asked(/comment$/))).toHaveLength(1));
      yield* Effect.promise(server.release);
      yield* until(() => expect(commentsNow()).toMatchObject({ items: { length: 11 }, pending: { length: 1 } }));
      yield* session.openTasks.leave(id);
      yield* untilInTime(() => commentsNow().pending.length === 0);
      expect(commentsNow()).toMatchObject({ draft: 'ok', takenBack: [{ refusal: {} }] });
    }),
  ));

test('a comment that gets no answer holds up none on other tasks', () =>
  live(
    Effect.gen(function* () {
      const { comments, commentsNow, id, fails, server, session, routing } = yield* inDiscussion;
      const query = { ...TaskQuerySyntax.empty, completed: 'Others' } as const;
      const { result } = yield* routing.task.queryTasks(undefined, { query, count: 9 });
      const { id: other, workspaceId, lastComment } = result.find((task) => task.id !== id && !task.result)!;
      yield* Effect.promise(server.cutSockets);
      yield* until(() => expect(session.state.now()).not.toHaveProperty('connectionId'));
      yield* fails({ path: `${id}/.*/comment$`, fault: 'lost', times: 99 });
      yield* comments.send(id, 'Done.');
      yield* comments.send(other, 'Hello.');
      const saidThere = routing.task.commentHistory(workspaceId, other, undefined, 99);
      yield* until(() => expect(Effect.runPromise(saidThere)).resolves.toHaveLength(lastComment + 1));
      expect(commentsNow().pending).toHaveLength(1);
    }),
  ));

test('a comment that was given up leaves the input if it has arrived, and arrives once if it is sent again', () =>
  live(
    Effect.gen(function* () {
      const { comments, commentsNow, id, read, fails, asked, server, session } = yield* inDiscussion;
      yield* read;
      const giveUp = Effect.suspend(() =>
        comments.change(id, (written) => WrittenSyntax.withdraw(written, written.pending[0]!.id)),
      );
      yield* Effect.promise(server.cutSockets);
      yield* until(() => expect(session.state.now()).not.toHaveProperty('connectionId'));
      yield* fails({ path: '/comment$', fault: 'never', times: 2 });
      for (const [text, count] of [
        ['One.', 1],
        ['Two.', 2],
      ] as const) {
        yield* comments.send(id, text);
        yield* until(() => expect(Effect.runPromise(asked(/comment$/))).resolves.toHaveLength(count));
        yield* giveUp;
      }
      expect(commentsNow()).toMatchObject({ draft: 'One.\nTwo.', pending: [] });
      yield* comments.send(id, 'Two.');
      yield* TestClock.adjust('5 seconds');
      yield* until(() => expect(commentsNow()).toMatchObject({ draft: '', pending: [] }));
      expect(said(commentsNow()).slice(-3)).toEqual(['Sure.', 'One.', 'Two.']);
    }),
  ));

test('a comment that has arrived stands there once with the next connection, though no answer ever comes', () =>
  live(
    Effect.gen(function* () {
      const { comments, commentsNow, id, read, fails, server, session } = yield* inDiscussion;
      yield* read;
      yield* Effect.promise(server.cutSockets);
      yield* until(() => expect(session.state.now()).not.toHaveProperty('connectionId'));
      yield* fails({ path: '/comment$', fault: 'lost', times: 99 });
      yield* comments.send(id, 'Done.');
      yield* TestClock.adjust('5 seconds');
      yield* until(() => expect(commentsNow().pending).toMatchObject([{ hiddenBy: expect.anything() }]));
      expect(said(commentsNow()).slice(-2)).toEqual(['Sure.', 'Done.']);
    }),
  ));
