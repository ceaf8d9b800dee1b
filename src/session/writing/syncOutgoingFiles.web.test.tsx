import * as TestClock from 'effect/testing/TestClock';
import { beforeEach, expect, test, vi } from 'vitest';
import { workspaces } from '../../../standin/company/configuration';
import { type Phone, runWithTestClock, startPhone, until } from '../../../test/phone';
import { silenceConsole } from '../../../test/silenceConsole';
import type { Id } from '../../core/Id';
import { Effect } from '../../effect';
import * as ContactQuerySyntax from '../../messages/contact/ContactQuerySyntax';
import * as RoomIdSyntax from '../../messages/messaging/RoomIdSyntax';
import type { FileId } from '../../messages/shared/Ids';
import * as TaskQuerySyntax from '../../messages/task/TaskQuerySyntax';
import * as Files from '../../platform/Files';
import { getIdNow } from '../../platform/IdSource';
import { chatPath } from '../../services/api/MessagingRouting';
import { makeUploadTarget } from '../../services/files/makeUploadTarget';
import { toFileContent } from '../../services/files/sendFile';
import { LocalStorageRuntime } from '../../services/LocalStorageRuntime';

silenceConsole();
vi.mocked(LocalStorageRuntime.loadDrafts).mockRestore();
beforeEach(() => localStorage.clear());

const uri = '/cache/plan.txt';
const picked = { fileName: 'plan.txt', type: 'text/plain', uri, fileSize: 4 };

const query = { ...TaskQuerySyntax.empty, completed: 'Others' } as const;

/** Attaches a file to a task, and sends another one to a colleague. */
const sendBoth = ({ session, routing, outgoingFiles }: Phone) =>
  Effect.gen(function* () {
    yield* Files.writeText(uri, 'plan');
    const { userId, state } = session;
    const [task] = (yield* routing.task.queryTasks(undefined, { query, count: 1 })).result;
    const { id: taskId, workspaceId, due } = task!;
    const files = [...task!.files, toFileContent(picked, (yield* getIdNow) as FileId)];
    const awaited = yield* routing.task.editTask(workspaceId, taskId, [{ __tpe: 'UpdateFiles', files }]);
    const fileId = [...awaited.values()][0]!;
    const to = [...state.now().userAuxTeam.users.keys()].find((id) => id !== userId)!;
    const room = { __tpe: 'UserPrivateRoom', from: userId, to } as const;
    const path = `/task/${taskId}/${due.due}/file/${fileId}`;
    yield* outgoingFiles.send({ ...picked, id: fileId, path, taskId, about: 'Plans' });
    yield* outgoingFiles.send({
      ...{ ...picked, id: (yield* getIdNow) as Id, path: `/${chatPath(room)}/file`, room, about: 'A colleague' },
    });
    return { fileId, room };
  });

const posted = /^POST .*\/file(\/|$)/;
const arrive = (
  { getRequests, session, outgoingFiles }: Phone,
  { fileId, room }: Effect.Success<ReturnType<typeof sendBoth>>,
) =>
  until(() => {
    expect(outgoingFiles.now()).toEqual([]);
    const { items = [], pending = [] } =
      session.state.now().messaging.chats.get(RoomIdSyntax.toChatId(room, session.userId)) ?? {};
    expect([...items, ...pending].filter(({ content }) => 'fileName' in content)).toHaveLength(1);
    return expect(Effect.runPromise(getRequests(posted))).resolves.toContainEqual(expect.stringContaining(fileId));
  });

test('continues uploads while the user is offline, and sends each file once', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const ann = yield* startPhone('ann', { fresh: true });
      yield* ann.simulateFault({ path: '/file', fault: 'held', times: 2 });
      const sent = yield* sendBoth(ann);
      yield* until(() => expect(Effect.runPromise(ann.getRequests(posted))).resolves.toHaveLength(2));
      yield* ann.session.signOut;
      const session = yield* ann.startSession;
      expect(session.state.now().outgoingFiles).toHaveLength(2);
      yield* ann.release;
      yield* arrive({ ...ann, session }, sent);
      expect(yield* ann.getRequests(posted)).toHaveLength(2);
    }),
  ));

test('continues uploads even if the app ends right after their start, unless the files are gone', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const ann = yield* startPhone('ann', { fresh: true });
      yield* ann.session.resumeWriting;
      yield* ann.simulateFault({ path: '/file', fault: 'never', times: 2 });
      const sent = yield* sendBoth(ann);
      const key = `writing/${ann.session.userId}`;
      yield* until(() => expect(localStorage.getItem(key)).toContain('A colleague'));
      const again = yield* startPhone('ann', { beside: ann.server });
      yield* arrive(again, sent);

      yield* Files.remove(uri);
      const another = yield* startPhone('ann', { beside: ann.server });
      const gone = { progress: { __tpe: 'Failed', reason: 'FileGone' } };
      yield* until(() => expect(another.session.state.now().outgoingFiles).toMatchObject([gone, gone]));
    }),
  ));

test('leaves connections for other requests while many files are being uploaded', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { simulateFault, outgoingFiles, getRequests, routing } = yield* startPhone('ann', { fresh: true });
      yield* Files.writeText(uri, 'plan');
      yield* simulateFault({ path: '/file-upload', fault: 'never', times: 6 });
      for (let sent = 0; sent < 6; sent++) {
        const target = makeUploadTarget({ __tpe: 'TaskComment' }, (yield* getIdNow) as Id);
        yield* outgoingFiles.send({ ...picked, ...target, about: 'Plans' });
      }
      yield* until(() => expect(Effect.runPromise(getRequests(/file-upload/))).resolves.toHaveLength(2));
      expect((yield* routing.task.queryTasks(undefined, { query, count: 1 })).result).toHaveLength(1);
    }),
  ));

test('stops uploads when another user signs in', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const ann = yield* startPhone('ann', { fresh: true });
      yield* ann.simulateFault({ path: '/file', fault: 'lost', times: 2 });
      yield* sendBoth(ann);
      yield* until(() => expect(Effect.runPromise(ann.getRequests(posted))).resolves.toHaveLength(2));
      yield* ann.session.signOut;
      const jana = yield* ann.startSessionAs('jana');
      yield* TestClock.adjust('1 minute');
      expect(jana.state.now().outgoingFiles).toEqual([]);
      expect(yield* ann.getRequests(posted)).toHaveLength(2);
    }),
  ));

test('posts a file as one comment, even if the service fails or the app is terminated before the response', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const ann = yield* startPhone('ann', { fresh: true });
      yield* ann.session.resumeWriting;
      yield* Files.writeText(uri, 'plan');
      const { result } = yield* ann.routing.task.queryTasks(undefined, { query, count: 1 });
      const { id: commentOn, workspaceId } = result[0]!;
      const send = ({ outgoingFiles }: Phone) =>
        Effect.flatMap(getIdNow, (id) =>
          outgoingFiles.send({
            ...picked,
            ...makeUploadTarget({ __tpe: 'TaskComment' }, id as Id),
            commentOn,
            about: 'Plans',
          }),
        );
      yield* ann.simulateFault({ path: '/comment$', fault: 'never' });
      yield* send(ann);
      yield* until(() => expect(Effect.runPromise(ann.getRequests(/comment$/))).resolves.toHaveLength(1));
      yield* TestClock.adjust('1 second');
      yield* until(() => expect(localStorage.getItem(`writing/${ann.session.userId}`)).toContain('Plans'));

      const again = yield* startPhone('ann', { beside: ann.server });
      yield* again.session.resumeWriting;
      yield* until(() => expect(again.outgoingFiles.now()).toEqual([]));
      expect(yield* again.getRequests(/comment$/)).toHaveLength(1);
      yield* again.simulateFault({ path: '/comment$', fault: { status: 500 } });
      yield* send(again);
      yield* until(() => expect(Effect.runPromise(again.getRequests(/comment$/))).resolves.toHaveLength(2));
      yield* TestClock.adjust('5 seconds');
      yield* until(() => expect(again.outgoingFiles.now()).toEqual([]));
      const comments = yield* again.routing.task.commentHistory(workspaceId, commentOn, undefined, 9);
      expect(comments.filter(({ content }) => 'fileName' in content)).toHaveLength(2);
      yield* TestClock.adjust('1 second');
      yield* until(() => expect(Effect.runPromise(Files.exists(uri))).resolves.toBe(false));
    }),
  ));

test('shows an outgoing file while the comment of the previous one is being loaded', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const ann = yield* startPhone('ann', { fresh: true });
      yield* Files.writeText(uri, 'plan');
      const { result } = yield* ann.routing.task.queryTasks(undefined, { query, count: 1 });
      const send = Effect.flatMap(getIdNow, (id) => {
        const where = { ...makeUploadTarget({ __tpe: 'TaskComment' }, id as Id), commentOn: result[0]!.id };
        return Effect.as(ann.outgoingFiles.send({ ...picked, ...where, about: 'Plans' }), id);
      });
      yield* ann.simulateFault({ path: '/comment/history', fault: 'held' });
      const first = yield* send;
      yield* until(() => expect(Effect.runPromise(ann.getRequests(/history/))).resolves.toHaveLength(1));
      yield* ann.simulateFault({ path: '/file-upload', fault: 'held' });
      const next = yield* send;
      const shown = () => ann.session.state.now().outgoingFiles.map(({ id }) => id);
      yield* until(() => expect(shown()).toEqual([first, next]));
    }),
  ));

test("finds the comment of a sent file in its task's workspace, even if the task has been completed since", () =>
  runWithTestClock(
    Effect.gen(function* () {
      const ann = yield* startPhone('ann', { fresh: true });
      const { routing, outgoingFiles, simulateFault, getRequests } = ann;
      yield* Files.writeText(uri, 'plan');
      const { result } = yield* routing.task.queryTasks(workspaces.support.id, { query, count: 99 });
      const { id: commentOn, workspaceId } = result.find((task) => task.workspaceId && !task.result)!;
      yield* simulateFault({ path: '/comment$', fault: 'lost', times: 3 });
      const id = (yield* getIdNow) as Id;
      const where = { ...makeUploadTarget({ __tpe: 'TaskComment' }, id), commentOn, workspaceId: workspaceId! };
      yield* outgoingFiles.send({ ...picked, ...where, about: 'Plans' });
      yield* until(() => expect(Effect.runPromise(getRequests(/comment$/))).resolves.toHaveLength(3));
      yield* routing.task.completeTask(workspaceId, commentOn, { hashTags: new Set() });
      yield* TestClock.adjust('5 seconds');
      yield* until(() => expect(outgoingFiles.now().map(({ progress }) => progress.__tpe)).not.toEqual(['Uploading']));
      expect(outgoingFiles.now().filter(({ progress }) => progress.__tpe === 'Failed')).toEqual([]);
    }),
  ));

test('sends a file even if the service accepts each upload id only once, and an upload has broken off', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const ann = yield* startPhone('ann', { fresh: true });
      const { routing, outgoingFiles, simulateFault } = ann;
      yield* Files.writeText(uri, 'plan');
      const { result } = yield* routing.task.queryTasks(undefined, { query, count: 1 });
      const { id: commentOn, workspaceId } = result[0]!;
      const id = (yield* getIdNow) as Id;
      yield* simulateFault({ path: '/file-upload', fault: 'lost' });
      yield* outgoingFiles.send({ ...picked, ...makeUploadTarget({ __tpe: 'TaskComment' }, id), commentOn, about: '' });
      const uploads = ann.getRequests(/file-upload/);
      yield* until(() => expect(Effect.runPromise(uploads)).resolves.toHaveLength(1));
      const path = (yield* uploads)[0]!.replace('POST ', '');
      yield* simulateFault({ path, fault: { status: 409 }, times: 9 });
      yield* TestClock.adjust('5 seconds');
      yield* until(() => expect(outgoingFiles.now().map(({ progress }) => progress.__tpe)).not.toEqual(['Uploading']));
      expect(outgoingFiles.now().filter(({ progress }) => progress.__tpe === 'Failed')).toEqual([]);
      const comments = yield* routing.task.commentHistory(workspaceId, commentOn, undefined, 9);
      expect(comments.filter(({ content }) => 'fileName' in content)).toHaveLength(1);
    }),
  ));

test('posts a file as one note, even if the connection breaks and the user goes offline', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const ann = yield* startPhone('ann', { fresh: true });
      const { addressBook, simulateFault, getRequests, outgoingFiles, routing, session } = ann;
      yield* Files.writeText(uri, 'plan');
      const { addressBookId } = session.state.now().addressBook;
      const first = { query: ContactQuerySyntax.empty, count: 1 };
      const [contact] = (yield* routing.addressBook.queryContacts(addressBookId, first)).result;
      const { notes } = (yield* addressBook.openContact(addressBookId, contact!.id))!;
      yield* simulateFault({ path: '/file-upload', fault: 'lost' });
      yield* simulateFault({ path: '/note/file', fault: 'lost', times: 3 });
      yield* notes.addFileNote(picked, 'A customer');
      yield* until(() => expect(Effect.runPromise(getRequests(/file-upload/))).resolves.toHaveLength(1));
      yield* session.signOut;
      yield* TestClock.adjust('5 seconds');
      yield* ann.startSession;
      yield* TestClock.adjust('5 seconds');
      yield* until(() => expect(outgoingFiles.now()).toEqual([])); // a push message reports the note
      const { result } = yield* routing.addressBook.noteHistory(contact!.id, addressBookId, { query: {}, count: 99 });
      const isPlan = ({ content }: (typeof result)[number]) =>
        content.__tpe === 'FileNote' && content.fileContent.fileName === picked.fileName;
      expect(result.filter(isPlan)).toHaveLength(1);
    }),
  ));
