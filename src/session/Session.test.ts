import * as TestClock from 'effect/testing/TestClock';
import { expect, test, vi } from 'vitest';
import { silenceConsole } from '../../test/silenceConsole';
import type { Id } from '../core/Id';
import { morePages } from '../core/Pages';
import type { RequestFailure } from '../core/RequestFailure';
import { makeSourceRef, makeTopic } from '../core/SourceRef';
import { Deferred, Effect, Fiber, Result } from '../effect';
import type { FullCallInfo } from '../messages/call/FullCallInfo';
import type { UserClientNotification } from '../messages/feed/UserClientNotification';
import type { UserNotificationType } from '../messages/feed/UserNotificationType';
import type { RoomId } from '../messages/messaging/RoomId';
import type {
  AddressBookId,
  CallSessionId,
  CommunicationMessageId,
  ContactId,
  CustomerConfigId,
  CxId,
  E164,
  RoomGroupId,
  TaskId,
  UserId,
  WorkspaceId,
} from '../messages/shared/Ids';
import type { ClientUserTask } from '../messages/task/ClientUserTask';
import type { CommunicationNotification } from '../messages/task/CommunicationNotification';
import type { UserInfo } from '../messages/user/UserInfo';
import * as UserInfoSyntax from '../messages/user/UserInfoSyntax';
import type { UserStateUpdate } from '../messages/user/UserStateUpdate';
import { getIdForTimestamp } from '../platform/IdSource';
import type { NativeEventPayloads } from '../platform/NativeEventPayloads';
import { listen } from '../platform/NativeEvents';
import { makeLoggedUser } from '../services/LoggedUser';
import type { MobileRuntime } from '../services/MobileRuntime';
import type { Route } from '../services/navigation/Route';
import type { ServerMessage } from '../services/ServerMessage';
import { StateManager } from '../services/StateManager';
import type { CallPush } from './call/toFullCallInfo';
import type { SeenTask } from './feed/NotificationFeed';
import { dispatchPush, handlePush } from './push/dispatchPush';
import { openSession } from './Session';

vi.mock('../platform/AppState', () => ({
  current: Effect.succeed('active'),
  listen: () => Effect.succeed(Effect.void),
}));
vi.mock('../platform/Network', () => ({ listen: () => Effect.succeed(Effect.void) }));
vi.mock('./writing/saveUnsentContent', () => ({
  rememberSession: () => Effect.void,
  autosaveUnsentContent: () => Effect.void,
  restoreSession: (state: object) => Effect.succeed({ state, screensToReopen: [] }),
}));

const logged = silenceConsole();

const id = <A extends Id>(n: number) => `${String(n).padStart(8, '0')}-0000-1000-8000-000000000000` as A;
const [me, eva] = [id<UserId>(1), id<UserId>(2)];
const [firm, ann, bob] = [id<AddressBookId>(10), id<ContactId>(11), id<ContactId>(12)];
const [taskId, workspaceId, cxId] = [id<TaskId>(20), id<WorkspaceId>(30), id<CxId>(40)];
const [room, messageId] = [id<RoomGroupId>(60), id<CommunicationMessageId>(70)];
const task = { id: taskId, due: { due: 5 } } as ClientUserTask;

type Answers = Readonly<Record<string, unknown>>;
const nothing: Answers = { getContacts: [], taskDetails: [], newest: [], before: [], queryTasks: { result: [] } };

/**
 * Opens a session with fake services that record their calls. They respond at once, except to the requests named in
 * `answeredLater`: the test ends those requests itself, with `answer` or `fail`.
 */
const setUp = (answeredLater: readonly string[] = [], answers: Answers = {}) =>
  Effect.gen(function* () {
    const calls: (readonly unknown[])[] = [];
    const waiting = new Map<string, Deferred.Deferred<unknown, RequestFailure>>();
    const note = (name: string, ...args: readonly unknown[]) =>
      Effect.suspend(() => {
        calls.push([name, ...args]);
        if (!answeredLater.includes(name)) return Effect.succeed({ ...nothing, ...open, ...answers }[name]);
        const answer: Deferred.Deferred<unknown, RequestFailure> = Deferred.makeUnsafe();
        waiting.set(name, answer);
        return Deferred.await(answer);
      });
    const effects: Readonly<Record<string, unknown>> = {
      ...{ monitorContacts: note('monitorContacts'), signOut: note('signOut') },
      stopWaitingForStates: note('stopWaitingForStates'),
      ...{ token: () => Effect.never, lostRequestTimes: makeTopic<number>().source, setMarkedUsers: () => Effect.void },
      overriddenSkillsSource: makeSourceRef(new Map()).source,
      outbox: { source: makeSourceRef([]).source, getAll: () => new Map() },
    };
    const service = new Proxy(effects, {
      get: (_, name: string) => effects[name] ?? ((...args: readonly unknown[]) => note(name, ...args)),
    });
    // The customer conversation of every task is open.
    const open: Answers = { conversation: service };
    const loggedUser = makeLoggedUser();
    const runtime = {
      ...{
        loggedUser,
        routing: { call: service, messaging: service, notification: service, task: service },
        httpService: service,
        userStates: service,
      },
      ...{ callService: service, addressBook: service, messenger: service, navigator: service },
      outgoingFiles: { source: makeSourceRef([]).source, remove: () => Effect.void },
    } as unknown as MobileRuntime;
    const session = yield* openSession(runtime, { ccId: firm as Id as CustomerConfigId, userId: me });
    return {
      session,
      loggedUser,
      calls,
      push: (...messages: readonly ServerMessage[]) =>
        Effect.forEach(messages, (message) => handlePush(session, message), { discard: true }),
      answer: (name: string, value: unknown) =>
        Effect.andThen(Deferred.succeed(waiting.get(name)!, value), TestClock.adjust(0)),
      fail: (name: string, reason: RequestFailure['reason'] = 'Unanswered') =>
        Effect.andThen(Deferred.fail(waiting.get(name)!, { reason, message: 'no network' }), TestClock.adjust(0)),
    };
  });
const run = (test: Effect.Effect<void, unknown>) => Effect.runPromise(Effect.provide(test, TestClock.layer()));

const inConversation = (update: CommunicationNotification): ServerMessage => ({
  type: 'ClientTaskNotification',
  message: { __tpe: 'TaskCommunicationUpdated', taskId, by: { __tpe: 'Anonymous' }, update },
});
const subscription = (userId: UserId, subscribed: boolean): ServerMessage => ({
  type: 'ClientMessageUpdate',
  message: { __tpe: 'UserSubscriptionChanged', room, userId, subscribed, moderator: false },
});
const contacts = new Set([[firm, ann] as const, [firm, bob] as const]);
const chatCompleted = { __tpe: 'ChatCompleted', lastMessage: messageId, hashTags: new Set<never>() } as const;
const closed: ClientUserTask = { ...task, result: [7, chatCompleted] };
const noted = { __tpe: 'NoteLinkedToTask', noteId: id<never>(50), taskId } as const;

test.each<[string, ServerMessage, readonly (readonly unknown[])[]]>([
  [
    'a changed task',
    {
      type: 'ClientTaskNotification',
      message: { __tpe: 'UpdateTask', taskId, task: closed, updateContact: contacts },
    },
    [
      ['refreshTaskHistory', closed, firm, ann],
      ['refreshTaskHistory', closed, firm, bob],
      ['taskClosed', taskId, chatCompleted],
    ],
  ],
  [
    'a task that no longer belongs to a contact',
    { type: 'ClientTaskNotification', message: { __tpe: 'RemoveFromContact', taskId, contact: contacts } },
    [
      ['removeFromTaskHistory', taskId, firm, ann],
      ['removeFromTaskHistory', taskId, firm, bob],
    ],
  ],
  [
    'a new message in an open conversation',
    inConversation({ __tpe: 'MessageAppended', messageId, outgoing: true, botHandled: false, localId: messageId }),
    [
      ['conversation', taskId],
      ['queueMessage', messageId, messageId],
    ],
  ],
  [
    'a message that was read',
    inConversation({ __tpe: 'MessageRead', messageId }),
    [
      ['conversation', taskId],
      ['applyRead', messageId, { __tpe: 'Anonymous' }],
    ],
  ],
  [
    'a changed contact',
    { type: 'ContactContentUpdate', message: { abId: firm, contactId: ann, update: noted } },
    [['applyContentUpdate', { abId: firm, contactId: ann, update: noted }]],
  ],
  ['joining a room', subscription(me, true), []],
  ['a colleague leaving a room', subscription(eva, false), []],
])('calls only the services that %s concerns', (_, message, expected) =>
  run(
    Effect.gen(function* () {
      const { calls, push } = yield* setUp();
      yield* push(message);
      expect(calls).toEqual(expected);
    }),
  ),
);

test('stores the id of a new connection before requesting what was missed', () =>
  run(
    Effect.gen(function* () {
      const { session, calls, loggedUser, push } = yield* setUp(['newest']);
      yield* push({ type: 'ConnectionId', message: { cxId } });
      expect((yield* session.state.get).connectionId).toBe(cxId);
      expect((yield* loggedUser.get).connectionId).toBe(cxId);
      expect(calls).toEqual([['monitorContacts'], ['newest', 20]]);
    }),
  ));

test('takes the server time from the id of the connection, but not if that id is random', () =>
  run(
    Effect.gen(function* () {
      const { session, loggedUser, push } = yield* setUp();
      const connect = (cxId: string) => push({ type: 'ConnectionId', message: { cxId: cxId as CxId } });
      const firstId = yield* getIdForTimestamp(Date.now() + 7 * 86_400_000); // the device's date is a week behind
      yield* connect(firstId);
      expect(loggedUser.now().serverClockAheadMs! / 86_400_000).toBeCloseTo(7);
      yield* session.state.update(({ connectionId: _, ...offline }) => offline);
      const anHourLater = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 3_600_000);
      yield* connect(firstId); // the service may use the id again
      anHourLater.mockRestore();
      expect(loggedUser.now().serverClockAheadMs! / 86_400_000).toBeCloseTo(7);
      yield* connect('914b70d0-8215-4d9c-aaa5-b7e9c598f188');
      expect(loggedUser.now().serverClockAheadMs).toBeUndefined();
    }),
  ));

test('when the profile arrives, stores the dialler preference and the push address until the session ends', () =>
  run(
    Effect.gen(function* () {
      const { session, loggedUser, push } = yield* setUp();
      const user = UserInfoSyntax.makeInvitedUser(me, 'me@firm.cz');
      const mobileGSM = { active: true } as NonNullable<UserInfo['calls']['mobileGSM']>;
      const profile = { ...user, calls: { ...user.calls, mobileGSM } };
      const message = { __tpe: 'UserProfileUpdate', user: profile } as const;
      yield* push({ type: 'UserAndTeamProfileUpdate', message });
      yield* TestClock.adjust(0);
      const known = { user: me, gsmMode: true, appId: { __tpe: 'APNSource' } };
      expect(yield* loggedUser.get).toMatchObject(known);
      yield* session.end;
      expect(yield* loggedUser.get).toEqual({ ...makeLoggedUser().now(), user: me });
    }),
  ));

test('does not wait for the states of the users for longer than three seconds', () =>
  run(
    Effect.gen(function* () {
      const { calls, push } = yield* setUp();
      yield* push({ type: 'UserAndTeamProfileUpdate', message: { __tpe: 'ActiveUsers', users: new Map() } });
      yield* TestClock.adjust('2 seconds');
      expect(calls).toEqual([]);
      yield* TestClock.adjust('1 second');
      expect(calls).toEqual([['stopWaitingForStates']]);
    }),
  ));

const inWorkspace = (userId: UserId, place?: WorkspaceId): UserStateUpdate => ({
  ...{ __tpe: 'UserStateUpdated', userId, auxUsage: new Map(), workspaceUsage: new Map() },
  ...(place && { state: { __tpe: 'Workspace', workspaceId: place, since: 1, status: { __tpe: 'Open' } } }),
});
const allSent: ServerMessage = { type: 'TaskQueryNotification', message: { __tpe: 'AllSent' } };
test('reloads the task list when the user switches to another workspace, and subscribes to changes there', () =>
  run(
    Effect.gen(function* () {
      const { session, calls, push, answer } = yield* setUp(['queryTasks']);
      yield* push({ type: 'ConnectionId', message: { cxId } }, allSent);
      yield* TestClock.adjust(0);
      const reads = () => calls.filter(([name]) => name === 'queryTasks');
      for (const message of [inWorkspace(eva, workspaceId), inWorkspace(me, workspaceId), inWorkspace(me)]) {
        yield* push({ type: 'UserStateUpdate', message });
        yield* TestClock.adjust(0);
      }
      const query = expect.objectContaining({ seq: 1, assignedTo: new Set([me]) });
      expect(reads()).toEqual([
        ['queryTasks', undefined, expect.anything()],
        ['queryTasks', workspaceId, { query, count: 10 }],
      ]);

      yield* answer('queryTasks', { result: [task], next: 'more' });
      expect((yield* session.state.get).tasks.taskList).toMatchObject({ items: [task], pages: morePages });
      expect(reads()).toHaveLength(2);
      expect(calls.at(-1)).toEqual([
        'monitorTask',
        workspaceId,
        cxId,
        expect.objectContaining({ seq: 1, to: task.due.due }),
      ]);
    }),
  ));

test('waits half a second for the subscription to the task list, and reloads the list if that took longer', () =>
  run(
    Effect.gen(function* () {
      const { session, calls, push, answer } = yield* setUp(['monitorTask'], { queryTasks: { result: [task] } });
      const reads = () => calls.filter(([name]) => name === 'queryTasks').length;
      yield* push({ type: 'ConnectionId', message: { cxId } }, allSent);
      yield* TestClock.adjust(499);
      expect(reads()).toBe(0);
      yield* TestClock.adjust(1);
      expect((yield* session.state.get).tasks.taskList.items).toEqual([task]);
      yield* TestClock.adjust('5 seconds');
      expect(reads()).toBe(1);
      yield* answer('monitorTask', undefined);
      yield* TestClock.adjust('1 minute');
      expect(reads()).toBe(2);
    }),
  ));

test('waits longer for the subscription before loading a further page, and loads nothing twice', () =>
  run(
    Effect.gen(function* () {
      const pages = { queryTasks: { result: [task], next: 'more' } };
      const { session, calls, push, answer } = yield* setUp(['monitorTask'], pages);
      const reads = () => calls.filter(([name]) => name === 'queryTasks').length;
      yield* push({ type: 'ConnectionId', message: { cxId } }, allSent);
      yield* TestClock.adjust(0);
      yield* answer('monitorTask', undefined);
      yield* Effect.forkChild(session.taskList.loadMore);
      yield* TestClock.adjust('2 seconds');
      expect(reads()).toBe(1);
      yield* answer('monitorTask', undefined);
      yield* answer('monitorTask', undefined);
      yield* TestClock.adjust('1 minute');
      expect(reads()).toBe(2);
    }),
  ));

test('also reloads the listed tasks if subscribing to changes failed, and the user scrolls on before the retry', () =>
  run(
    Effect.gen(function* () {
      const pages = { queryTasks: { result: [task], next: 'more' } };
      const { session, calls, push, answer, fail } = yield* setUp(['monitorTask'], pages);
      yield* push({ type: 'ConnectionId', message: { cxId } }, allSent);
      yield* TestClock.adjust(0);
      yield* fail('monitorTask');
      yield* Effect.forkChild(session.taskList.loadMore);
      yield* TestClock.adjust(0);
      yield* answer('monitorTask', undefined);
      expect(calls.flatMap(([name, , page]) => (name === 'queryTasks' ? [page] : []))).toMatchObject([
        ...[{ count: 10 }, { page: 'more' }, { count: 10 }],
      ]);
    }),
  ));

test('does not undo a pushed change with an older page of the task list', () =>
  run(
    Effect.gen(function* () {
      const { session, push, answer } = yield* setUp(['queryTasks']);
      const [gone, added] = [id<TaskId>(21), id<TaskId>(22)];
      yield* push({ type: 'ConnectionId', message: { cxId } }, allSent);
      yield* TestClock.adjust(0);
      const { querySeq: query } = session.state.now().tasks;
      const removed = { __tpe: 'RemoveFromQuery', taskId: gone, query, removedTask: task } as const;
      const update = {
        __tpe: 'UpdateTask',
        taskId: added,
        updateContact: new Set<never>(),
        updateQuery: query,
      } as const;
      yield* push(
        { type: 'ClientTaskNotification', message: removed },
        { type: 'ClientTaskNotification', message: { ...update, task: { ...task, id: added } } },
      );
      yield* answer('queryTasks', { result: [task, { ...task, id: gone }] });
      expect(session.state.now().tasks.taskList.items.map((listed) => listed.id)).toEqual([taskId, added]);
    }),
  ));

test('keeps all loaded pages of the task list after a reconnect or a failed request', () =>
  run(
    Effect.gen(function* () {
      const { session, calls, push, answer, fail } = yield* setUp(['queryTasks']);
      const tasks = (from: number, count: number) =>
        Array.from({ length: count }, (_, n) => ({ ...task, id: id<TaskId>(from + n) }));
      const more = Effect.forkChild(session.taskList.loadMore, { startImmediately: true });
      const shown = Effect.map(session.state.get, ({ tasks: { taskList } }) => [
        taskList.items.length,
        taskList.pages.__tpe,
      ]);
      yield* push({ type: 'ConnectionId', message: { cxId } }, allSent);
      yield* session.state.update((state) => ({ ...state, navigationState: [{ __tpe: 'Tasks' }] }));
      yield* TestClock.adjust(0);
      yield* answer('queryTasks', { result: tasks(100, 10), next: 'second' });
      yield* more;
      yield* more;
      yield* fail('queryTasks');
      expect(yield* shown).toEqual([10, 'Failed']);
      yield* more;
      yield* answer('queryTasks', { result: tasks(110, 10), next: 'third' });
      expect(yield* shown).toEqual([20, 'More']);

      yield* push({ type: 'ConnectionId', message: { cxId } }); // the service may use the same id again
      yield* TestClock.adjust(0);
      expect(yield* shown).toEqual([20, 'Loading']);
      yield* fail('queryTasks');
      expect(yield* shown).toEqual([20, 'Failed']);
      yield* TestClock.adjust('5 seconds');
      yield* answer('queryTasks', { result: tasks(101, 10), next: 'fourth' });
      expect(yield* shown).toEqual([20, 'Loading']);
      yield* answer('queryTasks', { result: tasks(111, 9) });
      expect(yield* shown).toEqual([19, 'Complete']);
      expect(calls.flatMap(([name, , page]) => (name === 'queryTasks' ? [page] : []))).toMatchObject([
        ...[{ count: 10 }, { page: 'second' }, { page: 'second' }],
        ...[{ count: 10 }, { count: 10 }, { page: 'fourth', count: 10 }],
      ]);
    }),
  ));

test('keeps open tasks up to date across reconnects until they are closed', () =>
  run(
    Effect.gen(function* () {
      const { session, calls, push, answer, fail } = yield* setUp(['taskDetails']);
      const { openTasks, state } = session;
      const other = id<TaskId>(21);
      const details = Effect.map(state.get, ({ tasks }) => tasks.details);
      const takeRequests = () => {
        const streams = calls.filter(([name]) => /Stream|taskDetails/.test(String(name)));
        calls.length = 0;
        return streams;
      };
      yield* push({ type: 'ConnectionId', message: { cxId } });
      yield* openTasks.open(taskId, workspaceId);
      yield* TestClock.adjust(0);
      expect(takeRequests()).toEqual([
        ['openTaskStream', workspaceId, cxId, taskId],
        ['taskDetails', workspaceId, [taskId]],
      ]);
      const changed = { ...task, label: 'Newer' };
      const update = { __tpe: 'UpdateTask', taskId, task: changed, updateContact: new Set<never>() } as const;
      yield* push({ type: 'ClientTaskNotification', message: update });
      yield* answer('taskDetails', [task]);
      expect((yield* details).get(taskId)).toEqual({ task: changed });

      yield* openTasks.open(other);
      yield* TestClock.adjust(0);
      yield* fail('taskDetails');
      expect((yield* details).get(other)).toMatchObject({ failure: { reason: 'Unanswered' } });
      yield* TestClock.adjust('5 seconds');
      yield* answer('taskDetails', []);
      expect((yield* details).get(other)).toMatchObject({ failure: { reason: 'Overtaken' } });

      takeRequests();
      yield* push({ type: 'ConnectionId', message: { cxId: id(41) } });
      yield* TestClock.adjust(0);
      expect(takeRequests().filter(([name]) => name === 'openTaskStream')).toEqual([
        ['openTaskStream', undefined, id(41), taskId],
        ['openTaskStream', undefined, id(41), other],
      ]);
      yield* openTasks.close(taskId);
      yield* TestClock.adjust(0);
      expect(takeRequests()).toEqual([]);
      yield* openTasks.close(other);
      yield* TestClock.adjust(0);
      expect(takeRequests()).toEqual([['closeTaskStream', id(41)]]);
      expect(yield* details).toEqual(new Map());
    }),
  ));

test('reports a new task as gone only if the service still cannot load it after a minute', () =>
  run(
    Effect.gen(function* () {
      const { session, answer } = yield* setUp(['taskDetails']);
      const newId = (yield* getIdForTimestamp(1)) as string as TaskId;
      const opened = Effect.map(session.state.get, ({ tasks }) => tasks.details.get(newId));
      yield* session.openTasks.open(newId);
      yield* answer('taskDetails', []);
      expect(yield* opened).toEqual({});
      yield* TestClock.adjust('5 seconds');
      yield* answer('taskDetails', [{ ...task, id: newId }]);
      expect(yield* opened).toEqual({ task: { ...task, id: newId } });
      yield* TestClock.adjust('1 minute');
      yield* Effect.forkChild(session.openTasks.refresh(newId), { startImmediately: true });
      yield* answer('taskDetails', []);
      expect(yield* opened).toMatchObject({ failure: { reason: 'Overtaken' } });
    }),
  ));

test('loads a task again if it is refreshed while loading, and resolves with the last response', () =>
  run(
    Effect.gen(function* () {
      const { session, answer } = yield* setUp(['taskDetails']);
      yield* session.openTasks.open(taskId);
      const asked = yield* Effect.forkChild(session.openTasks.refresh(taskId), { startImmediately: true });
      yield* answer('taskDetails', [task]);
      yield* answer('taskDetails', [{ ...task, label: 'Newer' }]);
      expect(yield* Fiber.join(asked)).toMatchObject({ label: 'Newer' });
    }),
  ));

const noRooms: ServerMessage = {
  type: 'ClientMessageUpdate',
  message: { __tpe: 'MessagingStateUpdate', rooms: new Map(), privateUnread: new Map() },
};
test.each([
  ['leaves it', subscription(me, false)],
  ['belongs to no room after a reconnect', noRooms],
])('closes the chat of a room when the user %s', (_, pushed) =>
  run(
    Effect.gen(function* () {
      const { session, push, calls } = yield* setUp();
      const open = (roomId: RoomGroupId) => ({ __tpe: 'GroupSingle', roomId }) as const;
      yield* session.state.update((main) => ({ ...main, navigationState: [open(room), { __tpe: 'Team' }] }));
      yield* push(subscription(eva, false));
      expect(calls).toEqual([]);
      yield* push(pushed);
      expect(calls).toEqual([['close', expect.any(Function)]]);
      const passes = calls[0]![1] as (route: Route) => boolean;
      expect([open(room), { __tpe: 'Team' } as const].map(passes)).toEqual([true, false]);
    }),
  ),
);

test.each<[string, readonly number[], number]>([
  ['once', [0], 10],
  ['repeatedly', [0, 3, 6], 20],
  ['just before each check', [0, 9, 19], 30],
])('shows for a while that a colleague is typing: %s', (_, moments, gone) =>
  run(
    Effect.gen(function* () {
      const { session, push } = yield* setUp();
      const roomId: RoomId = { __tpe: 'UserPrivateRoom', from: eva, to: me };
      const isTyping = Effect.map(session.state.get, ({ messaging }) => messaging.privateTyping.has(eva));
      let now = 0;
      for (const moment of moments) {
        yield* TestClock.adjust((moment - now) * 1000);
        now = moment;
        yield* push({ type: 'ClientMessageUpdate', message: { __tpe: 'UserTyping', roomId, userId: eva } });
      }
      yield* TestClock.adjust((gone - now) * 1000 - 1);
      expect(yield* isTyping).toBe(true);
      yield* TestClock.adjust(1);
      expect(yield* isTyping).toBe(false);
    }),
  ),
);

test.each<[string, string, unknown, object, readonly unknown[]]>([
  [
    'users on the phone',
    'ActiveCallState',
    { __tpe: 'MobileOffHooks', offHookUsers: [eva] },
    { userAuxTeam: { mobileOffHook: new Set([eva]) } },
    [],
  ],
  [
    'the region',
    'ConfigurationUpdate',
    { __tpe: 'RegionUpdate', region: 'DE' },
    { configuration: { region: 'DE' } },
    [],
  ],
  [
    'the unseen count',
    'ClientNotification',
    { __tpe: 'UnSeenCountUpdated', count: 7 },
    { taskNotifications: { unseenCount: 7 } },
    [],
  ],
  [
    'an unknown compatibility tag',
    'CompatibilityTag',
    { secret: 1 },
    { compatibilityTags: [{ __tpe: 'UnknownCompatibilityTag', value: { secret: 1 } }] },
    [['Received unknown compatibility tag']],
  ],
  ['an ignored push', 'AddressBookUpdate', { __tpe: 'AddressBookRecovered', abId: firm, contacts: [] }, {}, []],
  [
    'a message for other apps',
    'ConfigurationUpdate',
    { __tpe: 'TaskAccessUpdate' },
    {},
    [['Unhandled WS message: ', 'TaskAccessUpdate']],
  ],
  ['an unused type', 'UserOffHook', { userId: eva, offHook: true }, {}, [['Unhandled WS message: ', 'UserOffHook']]],
])('handles a frame synchronously: %s', (_, __tpe, data, expected, lines) =>
  run(
    Effect.gen(function* () {
      const { session } = yield* setUp();
      const before = yield* session.state.get;
      yield* dispatchPush(session, { __tpe, data: data as never });
      const after = yield* session.state.get;
      expect(after).toMatchObject(expected);
      if (Object.keys(expected).length === 0) expect(after).toBe(before);
      expect(logged()).toEqual(lines);
    }),
  ),
);

test('rejects an unreadable push message with an error that says what is wrong but contains none of the data', () =>
  run(
    Effect.gen(function* () {
      const { session } = yield* setUp();
      const data = { __tpe: 'RegionUpdate', region: { secret: 1 } };
      const failed = yield* Effect.result(dispatchPush(session, { __tpe: 'ConfigurationUpdate', data }));
      expect(Result.isFailure(failed) && failed.failure.message).toMatch(
        /^Failed to read WSMessage.data: ConfigurationUpdateFailed to read RegionUpdate.region/,
      );
      expect(String(failed)).not.toContain('secret');
      const missing = yield* Effect.result(dispatchPush(session, { data }));
      expect(Result.isFailure(missing) && missing.failure.message).toBe('Missing reader for type ');
      const text = yield* Effect.result(dispatchPush(session, { __tpe: 'ConnectionId', data: 'secret' }));
      expect(Result.isFailure(text) && text.failure.message).toMatch(/^Failed to read WSMessage.data: ConnectionId/);
      expect(String(text)).not.toContain('secret');
    }),
  ));

test('applies push messages even if a follow-up request fails, and logs the failure', () =>
  run(
    Effect.gen(function* () {
      const { session, push, fail } = yield* setUp(['refreshTaskHistory']);
      yield* push(allSent);
      yield* TestClock.adjust(0);
      const { tasks } = yield* session.state.get;
      const update = {
        __tpe: 'UpdateTask',
        taskId,
        task,
        updateContact: contacts,
        updateQuery: tasks.querySeq,
      } as const;
      yield* push({ type: 'ClientTaskNotification', message: update }, subscription(eva, true));
      yield* fail('refreshTaskHistory');
      const { tasks: after, messaging } = yield* session.state.get;
      expect(after.taskList.items).toEqual([task]);
      expect(messaging.roomMembers.get(room)).toEqual(new Set([eva]));
      expect(logged()).toEqual([
        ['Failed to process message from WS', 'UpdateTask', { reason: 'Unanswered', message: 'no network' }],
      ]);
    }),
  ));

test('stops running work when the user signs out', () =>
  run(
    Effect.gen(function* () {
      const { session, calls, push, answer } = yield* setUp(['refreshTaskHistory']);
      const update = { __tpe: 'UpdateTask', taskId, task, updateContact: contacts } as const;
      yield* push({ type: 'ClientTaskNotification', message: update });
      yield* session.signOut;
      yield* answer('refreshTaskHistory', undefined);
      expect(calls.map(([name]) => name)).toEqual(['refreshTaskHistory', 'signOut']);
      expect(logged()).toEqual([]);
    }),
  ));

test('can call as soon as the phone has a push address, and does not ask for it more often after each reconnect', () =>
  run(
    Effect.gen(function* () {
      const appId = { __tpe: 'FireBase', appId: 'phone' } as const;
      let isReady = false;
      let readCount = 0;
      const readAppId = Effect.suspend(() => {
        readCount++;
        return isReady ? Effect.succeed(appId) : Effect.fail(new Error('Not ready'));
      });
      const phone = vi.spyOn(StateManager, 'appId', 'get').mockReturnValue(readAppId);
      const { session, push, loggedUser } = yield* setUp();
      const user = UserInfoSyntax.makeInvitedUser(me, 'me@firm.cz');
      yield* TestClock.adjust('5 seconds'); // until the session has noticed that the test has no real connection
      for (const connection of [1, 2, 3]) {
        yield* session.state.part('connectionCount').set(connection);
        yield* push(
          { type: 'UserAndTeamProfileUpdate', message: { __tpe: 'UserProfileUpdate', user } },
          { type: 'ConnectionId', message: { cxId: id(connection) } },
        );
        yield* TestClock.adjust('1 second');
      }
      // The service may send the profile only once for each sign-in.
      yield* session.state.part('connectionCount').set(4);
      yield* TestClock.adjust('10 seconds');
      expect(loggedUser.now().appId).toBeUndefined();
      isReady = true;
      readCount = 0;
      yield* TestClock.adjust('20 seconds');
      expect(loggedUser.now().appId).toBe(appId);
      expect(readCount).toBe(1);
      phone.mockRestore();
    }),
  ));

test('calls a party only once, even if the user presses another button before the call appears', () =>
  run(
    Effect.gen(function* () {
      const { session, calls } = yield* setUp();
      const dialled: string[] = [];
      const response = Deferred.makeUnsafe<void>();
      const press = (party: string) => {
        const dial = Effect.suspend(() => {
          dialled.push(party);
          return Deferred.await(response);
        });
        return Effect.forkChild(session.calls.dialReliably(party, dial), { startImmediately: true });
      };
      for (const party of ['Eva', 'Eva', 'Jan']) yield* press(party);
      expect(dialled).toEqual(['Eva', 'Jan']);
      yield* session.calls.dialEndPoint({ __tpe: 'ContactEndPoint', contactId: 'Eva' as ContactId }, 'Eva');
      expect(calls.map(([name]) => name)).not.toContain('dial');
      yield* Deferred.succeed(response, undefined);
      yield* TestClock.adjust('1 second');
      yield* press('Eva');
      expect(dialled).toEqual(['Eva', 'Jan']);
      yield* TestClock.adjust('1 second');
      yield* press('Eva');
      expect(dialled).toEqual(['Eva', 'Jan', 'Eva']);
    }),
  ));

test('calls a missed caller back only once, even if the service rings the phone late or never', () =>
  run(
    Effect.gen(function* () {
      const { session } = yield* setUp();
      let requests = 0;
      const callBack = Effect.sync(() => {
        requests++;
        return false; // the phone does not show the call yet
      });
      const press = Effect.forkChild(Effect.result(session.calls.dialReliably(ann, callBack)), {
        startImmediately: true,
      });
      const first = yield* press;
      yield* TestClock.adjust('20 seconds');
      expect(first.pollUnsafe()).toBeUndefined();
      yield* press;
      expect(requests).toBe(1);
      yield* session.calls.applyReport({ sessionId: id(80), ringing: 0, released: false } as FullCallInfo, 'a');
      expect(Result.isSuccess(yield* Fiber.join(first))).toBe(true);

      yield* TestClock.adjust('2 seconds');
      const second = yield* press;
      expect(requests).toBe(2);
      yield* TestClock.adjust('33 seconds');
      expect(yield* Fiber.join(second)).toMatchObject({ failure: { reason: 'Unanswered' } });
      yield* press;
      expect(requests).toBe(3);
    }),
  ));

test('calls a contact again as soon as the last call has ended, for example at another number, but only once', () =>
  run(
    Effect.gen(function* () {
      const { session, calls, answer } = yield* setUp(['dial']);
      const press = (number: string) => {
        const party = { __tpe: 'ContactEndPoint', contactId: ann, numberOrUser: { L: number as E164 } } as const;
        return Effect.forkChild(session.calls.dialEndPoint(party, 'Ann'), { startImmediately: true });
      };
      yield* press('+420601000001');
      yield* answer('dial', id<CallSessionId>(80));
      yield* session.calls.removeCall(session.state.now().calling.calls[0]!.leg);
      yield* press('+420601000002');
      expect(calls.filter(([name]) => name === 'dial')).toHaveLength(2);
      yield* TestClock.adjust('2 seconds'); // the service has not responded yet when the user presses another button
      yield* session.calls.dialReliably(ann, Effect.die(new Error('Ann is called twice')));
    }),
  ));

const callPush = (sessionId: CallSessionId, more: Partial<CallPush> = {}): ServerMessage => ({
  type: 'ActiveCallState',
  message: {
    ...{ __tpe: 'ActiveCallInfo', sessionId, localParty: { __tpe: 'UserEndPoint', userId: me }, localPartyLeg: 'a' },
    ...{ otherParty: { __tpe: 'AnonymousEndPoint' }, outgoing: true, ringing: 1, released: false },
    ...{ remoteTransfer: false, skills: new Set<never>(), ...more },
  },
});

test('shows a dialled call only once if the server pushes it later and with another leg, and no calls of colleagues', () =>
  run(
    Effect.gen(function* () {
      const sessionId = id<CallSessionId>(80);
      const { session, push } = yield* setUp([], { dial: sessionId });
      const report = ({ payload, legTag }: NativeEventPayloads['call']) =>
        Effect.runSync(session.calls.applyReport(JSON.parse(payload), legTag));
      yield* Effect.acquireRelease(listen('call', report), (stop) => stop);
      yield* session.calls.dialEndPoint({ __tpe: 'UserEndPoint', userId: eva });
      yield* push(callPush(sessionId, { localPartyLeg: 'b', connected: 0 }));
      yield* push(callPush(id(81), { localParty: { __tpe: 'UserEndPoint', userId: eva } }));
      expect(session.state.now().calling.calls).toMatchObject([{ info: { sessionId, connected: 0 } }]);
    }).pipe(Effect.scoped),
  ));

test('after a reconnect, keeps only new calls and those that the server has pushed again, even if before the id of the connection', () =>
  run(
    Effect.gen(function* () {
      const [ended, ongoing, dialled] = [id<CallSessionId>(80), id<CallSessionId>(81), id<CallSessionId>(82)];
      const { session, push } = yield* setUp([], { dial: dialled });
      yield* push(callPush(ended), callPush(ongoing));
      for (const sessionId of [ended, ongoing])
        yield* session.calls.applyReport({ sessionId, ringing: 0, released: false } as FullCallInfo, 'a');
      yield* session.state.part('connectionCount').set(1);
      yield* push(callPush(ongoing), { type: 'ConnectionId', message: { cxId } });
      yield* session.calls.dialEndPoint({ __tpe: 'UserEndPoint', userId: eva });
      yield* TestClock.adjust('3 seconds');
      expect(session.state.now().calling.calls.map(({ leg }) => leg.sessionId)).toEqual([dialled, ongoing]);
    }),
  ));

test('after a reconnect, keeps a call that the server does not push again until it reports the user as off the phone', () =>
  run(
    Effect.gen(function* () {
      const { session, push } = yield* setUp();
      const offHook = (...users: readonly UserId[]): ServerMessage => ({
        type: 'ActiveCallState',
        message: { __tpe: 'MobileOffHooks', offHookUsers: new Set(users) },
      });
      const countCalls = () => session.state.now().calling.calls.length;
      yield* push(offHook(me));
      yield* session.calls.applyReport({ sessionId: id(80), ringing: 0, released: false } as FullCallInfo, 'a');
      yield* session.state.part('connectionCount').set(1);
      yield* push({ type: 'ConnectionId', message: { cxId } });
      yield* TestClock.adjust('1 minute');
      expect(countCalls()).toBe(1);
      yield* push(offHook());
      yield* TestClock.adjust(0);
      expect(countCalls()).toBe(0);
    }),
  ));

test('after a lost response, reconnects to find out whether a call has ended, and allows a retry if not', () =>
  run(
    Effect.gen(function* () {
      const { session, answer, fail } = yield* setUp(['release']);
      const { calls, state } = session;
      const leg = { sessionId: id<CallSessionId>(80), tag: 'a' };
      const ringing = { sessionId: leg.sessionId, ringing: 0, released: false } as FullCallInfo;
      const hangUp = Effect.forkChild(Effect.result(calls.hangUp(leg)), { startImmediately: true });
      const shown = () => state.now().calling.calls.length;

      yield* calls.applyReport(ringing, leg.tag);
      const first = yield* hangUp;
      yield* fail('release');
      yield* TestClock.adjust('50 seconds');
      expect(first.pollUnsafe()).toBeUndefined();
      yield* state.update((now) => ({ ...now, connectionId: cxId, connectionCount: 1, usersConnection: 1 }));
      yield* TestClock.adjust('3 seconds'); // no push message arrives in this time
      expect(yield* Fiber.join(first)).toMatchObject({ failure: { reason: 'Unanswered' } });
      expect(shown()).toBe(1);

      for (const reason of ['Unanswered', 'Refused'] as const) {
        const second = yield* hangUp;
        yield* calls.applyReport({ ...ringing, released: true }, leg.tag);
        yield* fail('release', reason);
        expect(Result.isSuccess(yield* Fiber.join(second))).toBe(true);
      }

      yield* calls.applyReport(ringing, leg.tag);
      yield* hangUp;
      yield* answer('release', undefined);
      expect(shown()).toBe(0);
    }),
  ));

test.each([true, false])('reports whether the transfer succeeded if a call ends before the response: %s', (isTold) =>
  run(
    Effect.gen(function* () {
      const { session, fail } = yield* setUp(['transfer']);
      const { calls, state } = session;
      const sessionId = id<CallSessionId>(82);
      const going = { sessionId, ringing: 0, released: false } as FullCallInfo;
      yield* calls.applyReport(going, 'a');
      const to = { __tpe: 'UserEndPoint', userId: eva } as const;
      const transfer = yield* Effect.forkChild(calls.transfer(sessionId, to), { startImmediately: true });
      if (isTold) yield* calls.applyReport({ ...going, transferredTo: 'Eva' }, 'a');
      yield* calls.applyReport({ ...going, released: true }, 'a');
      yield* fail('transfer');
      yield* state.update((now) => ({ ...now, connectionId: cxId, connectionCount: 1, usersConnection: 1 }));
      yield* TestClock.adjust('3 seconds');
      expect(yield* Fiber.join(transfer)).toBe(isTold);
    }),
  ),
);

test.each([true, false])('reports a refused transfer, unless the call has just ended: %s', (hasEnded) =>
  run(
    Effect.gen(function* () {
      const { session, fail } = yield* setUp(['transfer']);
      const { calls } = session;
      const ringing = { sessionId: id<CallSessionId>(82), ringing: 0, released: false } as FullCallInfo;
      yield* calls.applyReport(ringing, 'a');
      const request = Effect.result(calls.transfer(ringing.sessionId, { __tpe: 'UserEndPoint', userId: eva }));
      const transfer = yield* Effect.forkChild(request, { startImmediately: true });
      yield* fail('transfer', 'Overtaken');
      if (hasEnded) yield* calls.applyReport({ ...ringing, released: true }, 'a');
      yield* TestClock.adjust('3 seconds');
      expect(Result.isSuccess(yield* Fiber.join(transfer))).toBe(hasEnded);
    }),
  ),
);

test('releases a call that the user has transferred here, but not one that was transferred on another device', () =>
  run(
    Effect.gen(function* () {
      const { session, calls, push } = yield* setUp();
      const [here, elsewhere] = [id<CallSessionId>(81), id<CallSessionId>(82)];
      const to = { __tpe: 'UserEndPoint', userId: eva } as const;
      yield* session.calls.transfer(here, to);
      yield* push(callPush(here, { transferredTo: to }), callPush(elsewhere, { transferredTo: to }));
      yield* TestClock.adjust('1 second');
      expect(calls).toEqual([
        ['transfer', here, to],
        ['release', here],
      ]);
    }),
  ));

test('sends no second typing request while one is running', () =>
  run(
    Effect.gen(function* () {
      const { session, calls, answer } = yield* setUp(['typing']);
      const to = { __tpe: 'UserPrivateRoom', from: me, to: eva } as const;
      const type = Effect.forkChild(session.chats.reportTyping(to), { startImmediately: true });
      const told = () => calls.filter(([name]) => name === 'typing').length;
      yield* session.state.update((main) => ({ ...main, connectionId: cxId }));
      yield* Effect.all([type, type, type]);
      expect(told()).toBe(1);
      yield* answer('typing', undefined);
      yield* type;
      expect(told()).toBe(2);
    }),
  ));

test('sends only one answer to an invitation, and opens the room unless the user has navigated elsewhere', () =>
  run(
    Effect.gen(function* () {
      const { session, calls, push, answer } = yield* setUp(['subscribe']);
      const message = { __tpe: 'UserInvited', room, userId: me, invitedBy: eva, label: 'Plans' } as const;
      yield* push({ type: 'ClientMessageUpdate', message });
      const accept = { roomId: room, roomName: 'Plans', accepted: true };
      yield* Effect.forkChild(session.answerInvitation(accept), { startImmediately: true });
      yield* session.answerInvitation({ ...accept, accepted: false });
      yield* answer('subscribe', undefined);
      expect(calls).toEqual([
        ['subscribe', room],
        ['push', { __tpe: 'GroupSingle', roomId: room }],
      ]);
      expect((yield* session.state.get).messaging.roomNotifications.size).toBe(0);

      yield* push({ type: 'ClientMessageUpdate', message });
      const late = yield* Effect.forkChild(session.answerInvitation(accept), { startImmediately: true });
      yield* session.state.update((main) => ({ ...main, navigationState: [{ __tpe: 'Tasks' }] }));
      yield* answer('subscribe', undefined);
      expect(yield* Fiber.join(late)).toBe(true); // the user has navigated elsewhere, so the room does not open
      expect(calls.filter(([name]) => name === 'push')).toHaveLength(1);
    }),
  ));

// The notification feed

const note = (n: number, more: Partial<UserNotificationType> = {}): UserClientNotification => ({
  notificationId: id(n),
  seen: false,
  tpe: { __tpe: 'CommentAppended', taskId: id(n), ...more } as UserNotificationType,
});
const page = (from: number) => Array.from({ length: 20 }, (_, i) => note(from - i));
const pushed = (notification: UserClientNotification): ServerMessage => ({
  type: 'ClientNotification',
  message: { __tpe: 'UserClientNotification', ...notification },
});

test('loads the task and contact of a notification, and batches the requests for later notifications', () =>
  run(
    Effect.gen(function* () {
      const owner = { id: ann, merged: new Set() };
      const { session, calls, push, answer } = yield* setUp(['taskDetails'], { getContacts: [owner] });
      const by = { __tpe: 'ContactRequestOwner', abId: firm, contactId: ann } as const;
      const ringing = { __tpe: 'CallStatusProgress', newStatus: { __tpe: 'CallQueued' } } as const;
      yield* push(
        pushed(note(100, { __tpe: 'TaskUpdated', taskId: id(9), by, update: ringing })),
        pushed(note(101, { __tpe: 'TaskContentUpdated', taskId, workspaceId, by })),
      );
      yield* push(...[102, 103].map((n) => pushed(note(n, { __tpe: 'TaskContentUpdated', by }))));
      yield* answer('taskDetails', [task]);
      yield* answer('taskDetails', []);
      expect(calls).toEqual([
        ['taskDetails', workspaceId, [taskId]],
        ['getContacts', firm, [ann]],
        ['taskDetails', undefined, [102, 103].map(id)],
        ['getContacts', firm, [ann]],
      ]);
      const { taskNotifications } = yield* session.state.get;
      expect(taskNotifications).toMatchObject({ unseenCount: 3, notifications: [{}, {}, {}, {}] });
      expect(taskNotifications.ownerContacts.has(ann)).toBe(true);

      const named = () => session.state.now().taskNotifications.notificationTasks.get(taskId)?.label;
      expect(named()).toBe(task.label);
      const renamed = { ...task, label: 'Renamed' };
      const message = { __tpe: 'UpdateTask', taskId, task: renamed, updateContact: new Set<never>() } as const;
      yield* push({ type: 'ClientTaskNotification', message });
      expect(named()).toBe('Renamed');
      yield* session.openTasks.open(taskId);
      yield* answer('taskDetails', [{ ...task, label: 'Read' }]);
      expect(named()).toBe('Read');
    }),
  ));

test('loads the task of a notification as soon as the service can load the new task', () =>
  run(
    Effect.gen(function* () {
      const { session, push, answer } = yield* setUp(['taskDetails']);
      const newId = (yield* getIdForTimestamp(1)) as string as TaskId;
      yield* push(pushed(note(101, { taskId: newId })));
      for (const found of [[], [], [{ ...task, id: newId }]]) {
        yield* answer('taskDetails', found);
        yield* TestClock.adjust('5 seconds');
      }
      expect(session.state.now().taskNotifications.notificationTasks.has(newId)).toBe(true);
    }),
  ));

test('retries a failed request for a task without delaying later ones', () =>
  run(
    Effect.gen(function* () {
      const { session, calls, push, answer, fail } = yield* setUp(['taskDetails']);
      const about = (n: number) => pushed(note(n, { taskId: id(n), workspaceId }));
      yield* push(about(101));
      yield* fail('taskDetails');
      yield* push(about(102));
      yield* answer('taskDetails', [task]);
      const asked = calls.filter(([name]) => name === 'taskDetails').map(([, , ids]) => ids);
      expect(asked).toEqual([[id(101)], [id(101)], [id(102)]]);
      expect(session.state.now().taskNotifications.notificationTasks.has(taskId)).toBe(true);
    }),
  ));

test('loads older notifications one page at a time, and retries after a failure', () =>
  run(
    Effect.gen(function* () {
      const { session, calls, push, fail, answer } = yield* setUp(['before'], { newest: page(100) });
      const { feed } = session;
      const asked = () => calls.filter(([name]) => name === 'before');
      const count = Effect.map(session.state.get, ({ taskNotifications }) => taskNotifications.notifications.length);
      const reachEnd = Effect.forkChild(feed.loadMore, { startImmediately: true });
      yield* push({ type: 'ConnectionId', message: { cxId } });
      yield* reachEnd; // the drawer is closed, so this loads nothing
      yield* feed.openFeed;
      expect(asked()).toEqual([]);
      yield* reachEnd;
      yield* reachEnd;
      expect(asked()).toEqual([['before', id(81), 20]]);
      yield* fail('before');
      yield* reachEnd;
      yield* answer('before', [note(80)]);
      expect(yield* count).toBe(21);
      yield* reachEnd;
      expect(asked()).toHaveLength(2);
    }),
  ));

test('does not take a response with 404 for the end of a feed that has notifications', () =>
  run(
    Effect.gen(function* () {
      const { session, push, answer, fail } = yield* setUp(['newest']);
      const connection = { type: 'ConnectionId', message: { cxId } } as const;
      yield* push(connection);
      yield* answer('newest', page(100));
      yield* push(connection);
      yield* fail('newest', 'Overtaken');
      expect(session.state.now().taskNotifications.pages.__tpe).toBe('Failed');
    }),
  ));

test('resends a pending comment on a new connection, even if the service uses the same id again', () =>
  run(
    Effect.gen(function* () {
      const { session, calls, push } = yield* setUp(['addComment']);
      const connect = push({ type: 'ConnectionId', message: { cxId } });
      yield* connect;
      yield* session.comments.send(taskId, 'Done');
      yield* TestClock.adjust(0);
      const countSent = () => calls.filter(([name]) => name === 'addComment').length;
      expect(countSent()).toBe(1);
      yield* session.state.part('connectionCount').set(2);
      yield* connect;
      yield* TestClock.adjust(0);
      expect(countSent()).toBe(2);
    }),
  ));

test('ignores the failure of a request from an earlier connection', () =>
  run(
    Effect.gen(function* () {
      const { session, push, answer, fail } = yield* setUp(['newest']);
      const connection = { type: 'ConnectionId', message: { cxId } } as const;
      yield* push(connection);
      const failsLate = fail('newest');
      yield* push(connection);
      yield* answer('newest', page(100));
      yield* failsLate;
      const pages = () => session.state.now().taskNotifications.pages.__tpe;
      expect(pages()).toBe('More');

      yield* push(connection);
      yield* fail('newest');
      yield* push(pushed(note(101)));
      const comes = answer('newest', page(101));
      yield* push(pushed(note(102))); // must not restart the request for the newest page
      yield* comes;
      expect(pages()).toBe('More');
    }),
  ));

const mailed = { __tpe: 'TaskUpdated', update: { __tpe: 'AppendCommunicationMessage', messageId } } as never;
test.each<[string, UserClientNotification, boolean, object, readonly string[]]>([
  ['a comment', note(7), true, {}, ['markTaskCommentSeen']],
  ['an e-mail, which opens instead', note(7, mailed), true, { messageId }, ['markTaskSeen']],
  ['not marked again if already seen', { ...note(7), seen: true }, true, {}, []],
  ['not marked if the task does not open', note(7), false, {}, []],
])('opens the task of a notification and marks the notification as seen: %s', (_, notification, opened, more, marks) =>
  run(
    Effect.gen(function* () {
      const { session, calls, push } = yield* setUp([], { push: opened });
      yield* push(pushed(notification));
      calls.length = 0;
      yield* session.feed.open(id(7));
      const route = { __tpe: 'TaskDetail', taskId: id(7), ...more };
      expect(calls).toEqual([['push', route], ...marks.map((mark) => [mark, id(7), id(7)])]);
    }),
  ),
);

test('marks each task as seen only once, and a new comment with a separate request', () =>
  run(
    Effect.gen(function* () {
      const { session, calls, push, fail } = yield* setUp(['markTaskSeen'], { newest: page(100) });
      const [a, b] = [1, 2].map((n) => [taskId, id(n)] as const) as [SeenTask, SeenTask];
      yield* Effect.forkChild(session.feed.markTasksSeen([a, b, [...a]], b), { startImmediately: true });
      yield* fail('markTaskSeen');
      expect(calls).toEqual([
        ['markTaskSeen', ...a],
        ['markTaskCommentSeen', ...b],
      ]);
      expect(logged()).toEqual([['Failed to mark as read.', 'no network']]);

      yield* session.feed.markAllSeen;
      yield* push({ type: 'ConnectionId', message: { cxId } });
      yield* session.feed.markAllSeen;
      expect(calls.filter(([name]) => name === 'markAllSeen')).toEqual([['markAllSeen', id(100)]]);
    }),
  ));
