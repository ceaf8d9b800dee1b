import * as TestClock from 'effect/testing/TestClock';
import { expect, test } from 'vitest';
import { advanceClockUntil, runWithTestClock, startPhone, until } from '../../../test/phone';
import { silenceConsole } from '../../../test/silenceConsole';
import type { Id } from '../../core/Id';
import { Effect } from '../../effect';
import * as TaskQuerySyntax from '../../messages/task/TaskQuerySyntax';
import * as Files from '../../platform/Files';
import { getIdNow } from '../../platform/IdSource';
import { makeUploadTarget } from '../../services/files/makeUploadTarget';
import * as UnsentMessagesSyntax from '../../services/outbox/UnsentMessagesSyntax';
import type { CommentsState } from './CommentsState';
import * as TaskStateSyntax from './TaskStateSyntax';

const logged = silenceConsole();

/** An open task with fourteen comments. */
const inDiscussion = Effect.gen(function* () {
  const ann = yield* startPhone('ann', { fresh: true });
  const { comments, openTasks, state } = ann.session;
  const query = { ...TaskQuerySyntax.empty, fullText: 'Kolín' };
  const { result } = yield* ann.routing.task.queryTasks(undefined, { query, count: 10 });
  const { id } = result.find(({ lastComment }) => lastComment === 14)!;
  yield* openTasks.open(id);
  // Push messages arrive once the stream is open.
  yield* until(async () => expect(await Effect.runPromise(ann.getRequests(/task\/stream/))).not.toEqual([]));
  const commentsNow = () => TaskStateSyntax.findComments(state.now().tasks, id);
  /** Loads the first page. */
  const read = Effect.andThen(
    comments.loadOlder(id),
    until(() => expect(commentsNow().items).toHaveLength(10)),
  );
  return { ...ann, comments, commentsNow, id, read };
});

const said = ({ items }: Pick<CommentsState, 'items'>) =>
  items.map(({ content }) => 'content' in content && content.content);

test('loads comments page by page, from the newest back to the first', () =>
  runWithTestClock(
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

test('loads a sent comment that was not pushed, and shows it once', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { comments, commentsNow, id, read, server, session } = yield* inDiscussion;
      yield* read;
      yield* Effect.promise(server.cutSockets);
      yield* until(() => expect(session.state.now()).not.toHaveProperty('connectionId'));
      yield* comments.send(id, 'Done.');
      yield* until(() => expect(commentsNow()).toMatchObject({ pending: [{ isAccepted: true }] }));
      yield* TestClock.adjust('3 seconds');
      yield* until(() => expect(commentsNow().pending).toEqual([]));
      expect(said(commentsNow()).slice(-2)).toEqual(['Sure.', 'Done.']);
    }),
  ));

test('loads comments that were made before the push stream could be opened', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { commentsNow, id, read, simulateFault, server, session, routing } = yield* inDiscussion;
      yield* read;
      yield* simulateFault({ path: 'task/stream', fault: { status: 500 } });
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

test('counts a pushed comment as sent, even if the response is lost', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { comments, commentsNow, id, simulateFault } = yield* inDiscussion;
      yield* simulateFault({ path: '/comment$', fault: 'lost', times: 9 });
      yield* comments.send(id, 'Done.');
      yield* until(() =>
        expect(commentsNow()).toMatchObject({ items: [{ content: { content: 'Done.' } }], pending: [] }),
      );
    }),
  ));

test('replaces an outgoing file with its comment, whether or not the comment is pushed', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { commentsNow, id, read, simulateFault, server, session, outgoingFiles } = yield* inDiscussion;
      yield* read;
      const uri = '/cache/plan.txt';
      yield* Files.writeText(uri, 'Monday');
      const plan = { fileName: 'plan.txt', type: 'text/plain', uri, fileSize: 6, commentOn: id, about: '' };
      const send = Effect.flatMap(getIdNow, (fileId) =>
        outgoingFiles.send({ ...plan, ...makeUploadTarget({ __tpe: 'TaskComment' }, fileId as Id) }),
      );
      const areThere = (count: number) =>
        until(() => {
          expect(commentsNow().items.filter(({ content }) => 'size' in content && content.size === 6)).toHaveLength(
            count,
          );
          expect(session.state.now().outgoingFiles).toEqual([]);
        });
      yield* simulateFault({ path: '/comment$', fault: 'never' });
      yield* send;
      yield* areThere(1);
      yield* Effect.promise(server.cutSockets);
      yield* until(() => expect(session.state.now()).not.toHaveProperty('connectionId'));
      yield* send;
      yield* areThere(2);
    }),
  ));

test('delivers comments once and in order after a reconnect, even if responses were lost', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { comments, commentsNow, id, simulateFault, getRequests, server, session } = yield* inDiscussion;
      yield* Effect.promise(server.cutSockets);
      yield* until(() => expect(session.state.now()).not.toHaveProperty('connectionId'));
      yield* simulateFault({ path: '/comment$', fault: 'lost', times: 3 });
      for (const text of ['One.', 'Two.']) yield* comments.send(id, text);
      yield* until(() => expect(Effect.runPromise(getRequests(/comment$/))).resolves.toHaveLength(3));
      expect(commentsNow()).toMatchObject({ pending: [{}, {}], draft: '' });
      yield* advanceClockUntil(() => commentsNow().pending.length === 0);
      expect(said(commentsNow()).slice(-3)).toEqual(['Sure.', 'One.', 'Two.']);
    }),
  ));

test('sends a comment only once if the user goes offline before the response', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { comments, startSession, id, simulateFault, getRequests, session, routing } = yield* inDiscussion;
      yield* simulateFault({ path: '/comment$', fault: 'never' });
      yield* comments.send(id, 'Done.');
      yield* until(() => expect(Effect.runPromise(getRequests(/comment$/))).resolves.toHaveLength(1));
      yield* session.signOut;
      const { state } = yield* startSession;
      yield* until(() => expect(state.now().tasks.comments.size).toBe(0));
      const page = yield* routing.task.commentHistory(undefined, id, undefined, 2);
      expect(said({ items: page })).toEqual(['Done.', 'Sure.']);
    }),
  ));

test('does not report a delivered comment as unsent when only its retry was refused', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { comments, commentsNow, id, simulateFault, getRequests, server, session, routing } = yield* inDiscussion;
      yield* Effect.promise(server.cutSockets);
      yield* until(() => expect(session.state.now()).not.toHaveProperty('connectionId'));
      yield* simulateFault({ path: '/comment$', fault: 'lost', times: 3 });
      yield* comments.send(id, 'Done. ');
      yield* until(() => expect(Effect.runPromise(getRequests(/comment$/))).resolves.toHaveLength(3));
      yield* routing.task.completeTask(undefined, id, { hashTags: new Set() });
      yield* TestClock.adjust('5 seconds');
      yield* until(() => expect(commentsNow()).toMatchObject({ pending: [], draft: '' }));
      expect((yield* getRequests(/comment$/)).length).toBeGreaterThan(3); // the retry was refused
      expect(said(commentsNow()).slice(-2)).toEqual(['Sure.', 'Done.']);
    }),
  ));

test('looks for a comment in the right workspace before reporting it as unsent, even if the screen was closed', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { comments, session, routing, simulateFault, server } = yield* inDiscussion;
      const query = { ...TaskQuerySyntax.empty, fullText: 'order 4802' };
      const { result } = yield* routing.task.queryTasks(undefined, { query, count: 1 });
      const { id, workspaceId } = result[0]!;
      yield* session.openTasks.open(id, workspaceId);
      yield* Effect.promise(server.cutSockets);
      yield* until(() => expect(session.state.now()).not.toHaveProperty('connectionId'));
      yield* simulateFault({ path: '/comment$', fault: 'lost' });
      yield* simulateFault({ path: '/comment$', fault: { status: 409 } });
      yield* comments.send(id, 'Done.');
      yield* session.openTasks.close(id);
      expect(session.state.now().tasks.comments.get(id)?.pending).toMatchObject([{ workspaceId }]);
      yield* until(() => expect(session.state.now().tasks.comments.get(id)).toBeUndefined());
    }),
  ));

test('recognises a delivered comment on a task that is not loaded yet', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { comments, session, routing, simulateFault } = yield* inDiscussion;
      const query = { ...TaskQuerySyntax.empty, fullText: 'order 4802' };
      const { result } = yield* routing.task.queryTasks(undefined, { query, count: 1 });
      const { id, workspaceId } = result[0]!;
      yield* simulateFault({ path: 'task/stream|task/details', fault: { status: 500 }, times: 99 });
      yield* session.openTasks.open(id, workspaceId);
      const written = () => TaskStateSyntax.findComments(session.state.now().tasks, id);
      yield* comments.send(id, 'Done.');
      yield* until(() => expect(written()).toMatchObject({ pending: [{ isAccepted: true }] }));
      yield* TestClock.adjust('3 seconds');
      yield* until(() => expect(written().pending).toEqual([]));
      expect(said(written()).at(-1)).toBe('Done.');
    }),
  ));

test('sends both of two equal comments, even if the user closes and reopens the screen while they are pending', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { getRequests, comments, commentsNow, id, read, simulateFault, server, session } = yield* inDiscussion;
      yield* simulateFault({ path: '/comment$', fault: 'held' });
      yield* simulateFault({ path: '/comment$', fault: 'unheard', times: 9 });
      for (const _ of [1, 2]) yield* comments.send(id, 'ok');
      yield* session.openTasks.close(id);
      yield* Effect.promise(server.release);
      yield* until(async () => expect((await Effect.runPromise(getRequests(/comment$/))).length).toBeGreaterThan(1));
      yield* session.openTasks.open(id);
      yield* read;
      yield* advanceClockUntil(() => commentsNow().pending.length === 0);
      expect(said(commentsNow()).slice(-3)).toEqual(['Sure.', 'ok', 'ok']);
    }),
  ));

test('returns the second of two equal comments to the draft if it is refused after the screen was closed', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { getRequests, comments, commentsNow, id, read, simulateFault, server, session } = yield* inDiscussion;
      yield* read;
      yield* simulateFault({ path: '/comment$', fault: 'slow' });
      yield* simulateFault({ path: '/comment$', fault: 'unheard', times: 3 });
      yield* simulateFault({ path: '/comment$', fault: { status: 403 }, times: 9 });
      for (const _ of [1, 2]) yield* comments.send(id, 'ok');
      yield* until(async () => expect(await Effect.runPromise(getRequests(/comment$/))).toHaveLength(1));
      yield* Effect.promise(server.release);
      yield* until(() => expect(commentsNow()).toMatchObject({ items: { length: 11 }, pending: { length: 1 } }));
      yield* session.openTasks.close(id);
      yield* advanceClockUntil(() => commentsNow().pending.length === 0);
      expect(commentsNow()).toMatchObject({ draft: 'ok', takenBack: [{ refusal: {} }] });
    }),
  ));

test('does not delay comments on other tasks while a comment gets no response', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { comments, commentsNow, id, simulateFault, server, session, routing } = yield* inDiscussion;
      const query = { ...TaskQuerySyntax.empty, completed: 'Others' } as const;
      const { result } = yield* routing.task.queryTasks(undefined, { query, count: 9 });
      const { id: other, workspaceId, lastComment } = result.find((task) => task.id !== id && !task.result)!;
      yield* Effect.promise(server.cutSockets);
      yield* until(() => expect(session.state.now()).not.toHaveProperty('connectionId'));
      yield* simulateFault({ path: `${id}/.*/comment$`, fault: 'lost', times: 99 });
      yield* comments.send(id, 'Done.');
      yield* comments.send(other, 'Hello.');
      const saidThere = routing.task.commentHistory(workspaceId, other, undefined, 99);
      yield* until(() => expect(Effect.runPromise(saidThere)).resolves.toHaveLength(lastComment + 1));
      expect(commentsNow().pending).toHaveLength(1);
    }),
  ));

test('removes a withdrawn comment from the draft if it was delivered, and does not duplicate it if it is resent', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { comments, commentsNow, id, read, simulateFault, getRequests, server, session } = yield* inDiscussion;
      yield* read;
      const giveUp = Effect.suspend(() =>
        comments.change(id, (written) => UnsentMessagesSyntax.withdrawMessage(written, written.pending[0]!.id)),
      );
      yield* Effect.promise(server.cutSockets);
      yield* until(() => expect(session.state.now()).not.toHaveProperty('connectionId'));
      yield* simulateFault({ path: '/comment$', fault: 'never', times: 2 });
      for (const [text, count] of [
        ['One.', 1],
        ['Two.', 2],
      ] as const) {
        yield* comments.send(id, text);
        yield* until(() => expect(Effect.runPromise(getRequests(/comment$/))).resolves.toHaveLength(count));
        yield* giveUp;
      }
      expect(commentsNow()).toMatchObject({ draft: 'One.\nTwo.', pending: [] });
      yield* comments.send(id, 'Two.');
      yield* TestClock.adjust('5 seconds');
      yield* until(() => expect(commentsNow()).toMatchObject({ draft: '', pending: [] }));
      expect(said(commentsNow()).slice(-3)).toEqual(['Sure.', 'One.', 'Two.']);
    }),
  ));

test('shows a delivered comment once after a reconnect, even if it never gets a response', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { comments, commentsNow, id, read, simulateFault, server, session } = yield* inDiscussion;
      yield* read;
      yield* Effect.promise(server.cutSockets);
      yield* until(() => expect(session.state.now()).not.toHaveProperty('connectionId'));
      yield* simulateFault({ path: '/comment$', fault: 'lost', times: 99 });
      yield* comments.send(id, 'Done.');
      yield* TestClock.adjust('5 seconds');
      yield* until(() => expect(commentsNow().pending).toMatchObject([{ hiddenBy: expect.anything() }]));
      expect(said(commentsNow()).slice(-2)).toEqual(['Sure.', 'Done.']);
    }),
  ));
