import * as TestClock from 'effect/testing/TestClock';
import { beforeEach, expect, test, vi } from 'vitest';
import { toRequestOwner } from '../../standin/changes/notify';
import { auxes, ccId, workspaces } from '../../standin/company/configuration';
import { makeTask, noScreens } from '../../test/desk';
import { advanceClockUntil, type Phone, runWithTestClock, startPhone, until } from '../../test/phone';
import { silenceConsole } from '../../test/silenceConsole';
import type { Id } from '../core/Id';
import { morePages } from '../core/Pages';
import type { Source } from '../core/SourceRef';
import { Effect, Fiber, HashMap, Option } from '../effect';
import * as ContactQuerySyntax from '../messages/contact/ContactQuerySyntax';
import type { ClientRoomMessageId } from '../messages/messaging/ClientRoomMessage';
import type { E164, RoomGroupId, TaskId } from '../messages/shared/Ids';
import type { ClientUserTask } from '../messages/task/ClientUserTask';
import * as TaskQuerySyntax from '../messages/task/TaskQuerySyntax';
import { taskDefaults } from '../messages/task/taskDefaults';
import * as ActivityManager from '../platform/ActivityManagerModule';
import * as Files from '../platform/Files';
import { getIdNow } from '../platform/IdSource';
import * as Opening from '../platform/Opening';
import { taskAttachment } from '../services/files/DownloadFileRequest';
import { makeUploadTarget } from '../services/files/makeUploadTarget';
import { sendFile } from '../services/files/sendFile';
import { openFile } from '../ui/components/files/openFile';
import { initialTaskNotificationState } from './feed/TaskNotificationState';
import * as TaskStateSyntax from './task/TaskStateSyntax';

vi.mock('../platform/ActivityManagerModule', { spy: true });
vi.mock('../platform/Opening', { spy: true });

const logged = silenceConsole();
beforeEach(() => {
  for (const shown of [vi.mocked(Opening.openFile), vi.mocked(ActivityManager.outgoingCall)]) {
    shown.mockReturnValue(Effect.void);
  }
});

const start = <A, E>(work: Effect.Effect<A, E>) => Effect.forkChild(work, { startImmediately: true });
const latest = <A,>(source: Source<A>): A => Effect.runSync(Effect.flatMap(source.subscribe, ({ next }) => next));
const stateOf = ({ session }: Phone) => Effect.runSync(session.state.get);
/** The aux state (such as lunch) or workspace of the first user, as shown to the second user. */
const placeOf = ({ session }: Phone, { userStates }: Phone) =>
  Option.getOrUndefined(HashMap.get(latest(userStates.userStates)!, session.userId))?.name;

const twoColleagues = Effect.gen(function* () {
  const ann = yield* startPhone('ann', { fresh: true });
  return { ann, petr: yield* startPhone('petr', { beside: ann.server }) };
});

test('loads users, notifications and tasks after signing in', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { session } = yield* startPhone('ann');
      yield* until(() => {
        const { userAuxTeam, taskNotifications, tasks } = Effect.runSync(session.state.get);
        expect(userAuxTeam.usersLoaded).toBe(true);
        expect(userAuxTeam.users.has(session.userId)).toBe(true);
        expect(userAuxTeam.downloadedAvatars.size).toBeGreaterThan(0);
        expect(taskNotifications.notificationTasks.size).toBeGreaterThan(0);
        expect(tasks.taskList.items.length).toBeGreaterThan(0);
      });
      expect(logged()).toEqual([['WS opened', expect.anything(), '/user/ws/websocket']]);
    }),
  ));

test('shows lists as empty if the service responds with 404 because they have no items yet', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const phone = yield* startPhone('ann', { fresh: true });
      const { session, addressBook, simulateFault } = phone;
      const { userId, chats, comments, feed, openTasks } = session;
      yield* phone.navigator.register(noScreens);
      yield* makeTask(phone, 'New');
      const query = { ...TaskQuerySyntax.empty, fullText: 'New' };
      const taskId = (yield* phone.routing.task.queryTasks(undefined, { query, count: 1 })).result[0]!.id;
      yield* openTasks.open(taskId);
      const to = [...stateOf(phone).userAuxTeam.users.keys()].find((id) => id !== userId)!;
      const contactList = yield* addressBook.contactList(stateOf(phone).addressBook.addressBookId);

      const paths = '/messaging/private/|/comment/history/|/feeds/|/contact/query/';
      yield* simulateFault({ path: paths, fault: { status: 404 }, times: 99 });
      yield* chats.open({ __tpe: 'UserPrivateRoom', from: userId, to });
      yield* comments.loadOlder(taskId);
      yield* session.state.part('taskNotifications').set(initialTaskNotificationState);
      yield* feed.loadNewest;
      yield* Effect.andThen(contactList.setSearchText('?'), contactList.loadMore);
      yield* until(() => {
        const { messaging, tasks, taskNotifications } = stateOf(phone);
        const lists = [messaging.chats.get(to), TaskStateSyntax.findComments(tasks, taskId), taskNotifications];
        expect([...lists, latest(contactList.contactListData)].map((list) => list?.pages.__tpe)).toEqual(
          Array(4).fill('Complete'),
        );
      });
    }),
  ));

test("shows a colleague's new state at once, and keeps the last choice even if an earlier response is lost", () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { ann, petr } = yield* twoColleagues;
      const { userId } = ann.session;
      const isIn = (place: string) => until(() => expect(placeOf(ann, petr)).toBe(place));
      yield* isIn('Customer care');

      yield* ann.simulateFault({ path: '/user/aux/', fault: 'never' });
      const toLunch = yield* start(ann.userStates.setAux(userId, auxes.lunch.id, ann.session.untilOutcomeKnown));
      yield* isIn('Lunch');
      yield* ann.userStates.setWorkspace(userId, workspaces.care.id, ann.session.untilOutcomeKnown);
      yield* Fiber.join(toLunch);
      yield* isIn('Customer care');
      expect(yield* ann.getRequests(/aux/)).toHaveLength(1);

      yield* ann.simulateFault({ path: '/user/aux/', fault: { status: 500 } });
      expect(
        yield* Effect.flip(ann.userStates.setAux(userId, auxes.lunch.id, ann.session.untilOutcomeKnown)),
      ).toMatchObject({
        reason: 'Broken',
      });
      yield* ann.simulateFault({ path: '/user/aux/', fault: 'lost' });
      yield* ann.userStates.setAux(userId, auxes.break.id, ann.session.untilOutcomeKnown);
      yield* isIn('Break');
    }),
  ));

test.each([
  ['never', 0],
  ['slow', 57_000],
] as const)('keeps the task list up to date even if an earlier subscription got no response: %s', (fault, time) =>
  runWithTestClock(
    Effect.gen(function* () {
      const ann = yield* startPhone('ann', { fresh: true });
      const { userId, taskList } = ann.session;
      /** Waits for this many subscription requests. A list sends two: for all tasks, then only for the loaded tasks. */
      const waitForSubscriptions = (count: number) =>
        until(() => expect(Effect.runPromise(ann.getRequests(/monitor/))).resolves.toHaveLength(count));
      yield* waitForSubscriptions(2);
      yield* ann.simulateFault({ path: 'task/monitor', fault });
      yield* taskList.selectQuery();
      yield* waitForSubscriptions(3);
      yield* taskList.selectQuery();
      yield* waitForSubscriptions(5);
      yield* TestClock.adjust('3 seconds'); // long enough to resend the earlier request, which must not happen
      yield* ann.release; // only now does the service handle the `slow` request

      const task: ClientUserTask = {
        ...{ ...taskDefaults, id: (yield* getIdNow) as TaskId, label: 'Water the plants', due: { due: 0 } },
        ...{ owner: toRequestOwner(userId), assignee: { __tpe: 'Assigned', userId } },
        tpe: { __tpe: 'CommonTask', requireConfirm: false, endOfDay: false },
      };
      const { id } = yield* ann.routing.task.createTask(workspaces.care.id, { task, linked: [] });
      yield* TestClock.adjust(time);
      yield* until(() => expect(TaskStateSyntax.findTask(stateOf(ann).tasks, id)).toBeDefined());
    }),
  ),
);

test('misses no changes that colleagues make while a page of the task list is loading', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { ann, petr } = yield* twoColleagues;
      const { taskList } = ann.session;
      const tasks = () => stateOf(ann).tasks;
      const { queryId, query } = [...tasks().savedQueries.values()].find(({ label }) => label === 'E-mails and chats')!;
      const all = (yield* ann.routing.task.queryTasks(undefined, { query, count: 99 })).result;
      const ids = (tasks: readonly ClientUserTask[]) => tasks.map(({ id }) => id);
      const petrs = new Set(ids(yield* petr.routing.task.taskDetails(undefined, ids(all))));
      const firstFrom = (at: number) => all.slice(at).find(({ id }) => petrs.has(id))!;

      const asked = () => Effect.runPromise(ann.getRequests(/task\/query/));
      /** Changes a task after the service has written its response, but before the response arrives. */
      const changeWhileLoading = (task: ClientUserTask, label: string, ask: Effect.Effect<unknown, unknown>) =>
        Effect.gen(function* () {
          const before = (yield* Effect.promise(asked)).length;
          yield* ann.simulateFault({ path: 'task/query', fault: 'held' });
          const asking = yield* start(ask);
          yield* until(async () => expect((await asked()).length).toBeGreaterThan(before));
          yield* petr.routing.task.editTask(task.workspaceId, task.id, [{ __tpe: 'UpdateLabel', label }]);
          yield* ann.release;
          yield* Fiber.join(asking);
          yield* until(() => expect(tasks().taskList.items.map((listed) => listed.label)).toContain(label));
          yield* until(() => expect(tasks().taskList.pages).toBe(morePages));
        });
      yield* changeWhileLoading(firstFrom(1), 'Changed while first read', taskList.selectQuery(queryId));
      yield* changeWhileLoading(firstFrom(1), 'Changed while read again', taskList.open);
      yield* changeWhileLoading(firstFrom(12), 'Changed while more was read', taskList.loadMore);
    }),
  ));

test('shows colleagues that the user is on the phone, and opens only calls that the service has confirmed', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { ann, petr } = yield* twoColleagues;
      const number = '+420601999888' as E164;
      const call = ann.callService.callNumber(number);
      yield* until(() => expect(ann.loggedUser.now()).toHaveProperty('appId'));
      yield* call;
      yield* until(() => expect(stateOf(petr).userAuxTeam.mobileOffHook).toContain(ann.session.userId));
      expect(ActivityManager.outgoingCall).toHaveBeenCalledExactlyOnceWith(expect.any(String), number);

      yield* ann.simulateFault({ path: 'call/dial', fault: 'lost' });
      expect(yield* Effect.flip(call)).toMatchObject({ message: expect.stringContaining('MaxAttemptsExceeded') });
      expect(yield* ann.getRequests(/dial/)).toHaveLength(2);

      yield* ann.simulateFault({ path: 'call/dial', fault: 'held' });
      const calling = yield* start(call);
      yield* ann.session.signOut;
      yield* ann.release;
      yield* Fiber.await(calling);
      expect(ActivityManager.outgoingCall).toHaveBeenCalledTimes(1);
    }),
  ));

test('counts a call with a lost response as begun if the user is now on the phone', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { session, loggedUser, callService, simulateFault } = yield* startPhone('ann', { fresh: true });
      yield* until(() => expect(loggedUser.now()).toHaveProperty('appId'));
      const call = (number: E164) => session.calls.dialReliably(number, callService.callNumber(number));
      yield* simulateFault({ path: 'call/dial', fault: 'lost' });
      yield* call('+420601999888' as E164);
      yield* simulateFault({ path: 'call/dial', fault: 'lost' });
      const another = yield* start(Effect.flip(call('+420601999777' as E164))); // fails: the user was already on the phone before
      yield* advanceClockUntil(() => another.pollUnsafe() !== undefined);
      expect(yield* Fiber.join(another)).toMatchObject({ reason: 'Unanswered' });
    }),
  ));

const invitedAnn = Effect.gen(function* () {
  const ann = yield* startPhone('ann', { fresh: true });
  const invitation = () =>
    [...ann.session.state.now().messaging.roomNotifications.values()].find(({ __tpe }) => __tpe === 'RoomInvitation');
  const answer = { roomId: invitation()!.room as RoomGroupId, roomName: 'Lunch', accepted: false };
  return { ...ann, invitation, answer };
});

test('counts an answer to an invitation as sent if the response is lost but the invitation has disappeared', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { session, simulateFault, getRequests, invitation, answer } = yield* invitedAnn;
      yield* simulateFault({ path: 'unsubscribe', fault: 'lost' });
      yield* session.answerInvitation(answer);
      expect(yield* getRequests(/unsubscribe/)).toHaveLength(2);
      expect(invitation()).toBeUndefined();
    }),
  ));

test('removes an invitation to a room that no longer exists', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { session, simulateFault, invitation, answer } = yield* invitedAnn;
      yield* simulateFault({ path: 'subscribe', fault: { status: 404 } });
      yield* Effect.flip(session.answerInvitation({ ...answer, accepted: true }));
      expect(invitation()).toBeUndefined();
      expect(session.state.now().messaging.rooms.has(answer.roomId)).toBe(false);
    }),
  ));

test('downloads a file completely or not at all, and opens it only if its user is still on the same screen', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { ann, petr } = yield* twoColleagues;
      yield* Files.writeText('/cache/plan.txt', 'Monday');
      const picked = { fileName: 'plan.txt', type: 'text/plain', uri: '/cache/plan.txt', fileSize: 6 };
      const to = makeUploadTarget({ __tpe: 'TaskComment' }, (yield* getIdNow) as Id);
      const file = yield* sendFile(ann.httpService, { file: picked, ...to, showProgress: () => Effect.void });

      const folder = `${Files.cacheDirectory}/task-attachments`;
      yield* Files.remove(folder);
      const open = petr.fileDownload.open(taskAttachment(file));
      for (const fault of [{ status: 500 }, 'lost'] as const) {
        yield* petr.simulateFault({ path: '/task/file/', fault });
        yield* Effect.flip(open);
      }
      const full = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
        throw new DOMException('No space left', 'QuotaExceededError');
      });
      expect(yield* Effect.flip(open)).toMatchObject({ reason: 'Broken' }); // not reported as a lost connection
      full.mockRestore();
      expect(yield* Files.list(folder)).toEqual([]);
      yield* open;
      const stored = `${folder}/${file.fileId}/plan.txt`;
      expect(yield* Files.readText(stored)).toBe('Monday');
      expect(Opening.openFile).toHaveBeenCalledExactlyOnceWith(stored, 'text/plain');

      const press = openFile(petr.session, taskAttachment(file));
      const leaveScreen = petr.session.state.part('navigationState').set([{ __tpe: 'Tasks' }]);
      const signInAsOther = Effect.andThen(petr.session.signOut, petr.startSessionAs('jana'));
      for (const [leave, requests, isKept] of [
        [leaveScreen, 5, true],
        [signInAsOther, 6, false],
      ] as const) {
        yield* Files.remove(folder);
        yield* petr.simulateFault({ path: '/task/file/', fault: 'held' });
        const opening = yield* start(press);
        yield* until(() => expect(Effect.runPromise(petr.getRequests(/file/))).resolves.toHaveLength(requests));
        yield* leave;
        yield* petr.release;
        yield* Fiber.await(opening);
        expect(Opening.openFile).toHaveBeenCalledTimes(1);
        expect(yield* Files.exists(stored)).toBe(isKept);
      }
    }),
  ));

test('catches up on everything that was missed while disconnected, without duplicates', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const { ann, petr } = yield* twoColleagues;
      const unseen = () => stateOf(petr).taskNotifications.unseenCount;
      yield* until(() => expect(stateOf(petr).taskNotifications.loaded).toBe(true));
      const before = unseen();

      yield* Effect.promise(() => petr.server.sendFrame('{broken'));
      yield* Effect.promise(() => petr.server.sendFrame('{"__tpe":"UserStateUpdate","data":{"__tpe":"secret"}}'));
      yield* petr.simulateFault({ path: '/user/ws', fault: { status: 500 } });
      yield* Effect.promise(petr.server.expireTokens);
      yield* Effect.promise(petr.server.cutSockets);
      yield* until(() => expect(stateOf(petr)).not.toHaveProperty('connectionId'));
      expect(JSON.stringify(logged())).not.toContain('secret');

      const { routing, userStates, session } = ann;
      const toPetr = { __tpe: 'UserPrivateRoom', from: session.userId, to: petr.session.userId } as const;
      yield* userStates.setAux(session.userId, auxes.lunch.id, session.untilOutcomeKnown);
      yield* routing.messaging.sendText(toPetr, (yield* getIdNow) as ClientRoomMessageId, 'Are you there?');
      const query = { ...TaskQuerySyntax.empty, assignedTo: new Set([toPetr.to]), completed: 'Others' } as const;
      const [task] = (yield* routing.task.queryTasks(undefined, { query, count: 1 })).result;
      const content = { __tpe: 'ClientTextContent', content: 'Please look', isPrivate: false } as const;
      yield* routing.task.addComment(task!.workspaceId, task!.id, [content, (yield* getIdNow) as Id]);

      for (const [lost, pause] of [[1, '5 seconds'] as const, [2, '10 seconds'] as const]) {
        yield* until(() => expect(logged().filter(([line]) => line === 'WS closed')).toHaveLength(lost));
        yield* TestClock.adjust(pause);
      }
      yield* until(() => {
        const { messaging, taskNotifications } = stateOf(petr);
        expect(placeOf(ann, petr)).toBe('Lunch');
        expect(messaging.privateUnread.get(toPetr.from)).toMatchObject({ count: 1 });
        expect(taskNotifications.notifications[0]?.tpe.taskId).toBe(task!.id);
        expect(unseen()).toBe(before + 1);
      });
    }),
  ));

test("does not show the previous user's data to the next user, even if responses arrive late", () =>
  runWithTestClock(
    Effect.gen(function* () {
      const ann = yield* startPhone('ann', { fresh: true });
      const { addressBook, loggedUser, userStates } = ann;
      const query = { query: ContactQuerySyntax.empty, count: 2 };
      const [first, second] = (yield* ann.routing.addressBook.queryContacts(ccId, query)).result;
      yield* addressBook.openContact(ccId, first!.id);

      yield* ann.simulateFault({ path: second!.id, fault: 'held' });
      yield* ann.simulateFault({ path: '/user/aux/', fault: 'never' });
      const opening = yield* start(addressBook.openContact(ccId, second!.id));
      const moving = yield* start(userStates.setAux(ann.session.userId, auxes.lunch.id, ann.session.untilOutcomeKnown));
      yield* ann.session.signOut;

      const { userId, state } = yield* ann.startSessionAs('jana');
      yield* ann.release;
      yield* Fiber.await(opening);
      yield* TestClock.adjust('3 seconds'); // by now, the unanswered request would have been resent
      yield* Fiber.await(moving);
      expect(yield* ann.getRequests(/aux/)).toHaveLength(1);
      expect(latest(addressBook.source).contacts.size).toBe(0);
      const { connectionId } = yield* state.get;
      expect(loggedUser.now()).toMatchObject({ user: userId, connectionId });
    }),
  ));
