import * as TestClock from 'effect/testing/TestClock';
import { expect, test, vi } from 'vitest';
import { type Chance, makeChance } from '../../standin/company/chance';
import { auxes, ccId, workspaces } from '../../standin/company/configuration';
import {
  type Desk,
  findWork,
  getAppState,
  getWrittenTexts,
  latest,
  makeContact,
  makeTask,
  markConversationRead,
  openDesk,
  retryEverything,
  sendDrafts,
  withdrawPendingTexts,
} from '../../test/desk';
import { differences, textOf } from '../../test/differences';
import { type Phone, runWithTestClock, startPhone, until } from '../../test/phone';
import { silenceConsole } from '../../test/silenceConsole';
import type { Id } from '../core/Id';
import { retryUntilSettled } from '../core/retryUntilSettled';
import { Effect, type Scope } from '../effect';
import * as NoteContentSyntax from '../messages/addressbook/NoteContentSyntax';
import * as ContactQuerySyntax from '../messages/contact/ContactQuerySyntax';
import * as RoomIdSyntax from '../messages/messaging/RoomIdSyntax';
import type { E164, UserId } from '../messages/shared/Ids';
import * as TaskQuerySyntax from '../messages/task/TaskQuerySyntax';
import * as Files from '../platform/Files';
import { getIdNow } from '../platform/IdSource';
import { chatPath } from '../services/api/MessagingRouting';
import { makeUploadTarget } from '../services/files/makeUploadTarget';
import { LocalStorageRuntime } from '../services/LocalStorageRuntime';
import type * as LoggedUser from '../services/LoggedUser';
import { toMessengerTask } from '../services/messenger/toMessengerTask';
import { collectUnsentContent, findUnsentKinds, UnsentContent } from './writing/UnsentContent';

silenceConsole();

/** Ann works on two devices. */
const names = ['ann', 'jana', 'lucie', 'ann'] as const;
const stepCount = 60;

/** Starts a step without waiting for its end, because some steps continue only when the test clock advances. */
const start = (work: Effect.Effect<unknown, unknown, Scope.Scope>) =>
  Effect.forkChild(Effect.ignore(work), { startImmediately: true });
const realTime = (milliseconds: number) =>
  Effect.promise(() => new Promise((resolve) => setTimeout(resolve, milliseconds)));

let runningRequests = 0;
const { send } = XMLHttpRequest.prototype;
XMLHttpRequest.prototype.send = function (body) {
  runningRequests++;
  this.addEventListener('loadend', () => runningRequests--);
  send.call(this, body);
};
/**
 * Waits in real time until no requests are running, even on a busy machine. Gives up after a while, because some
 * responses never come.
 */
const untilRequestsDone = (times = 40) =>
  Effect.repeat(
    Effect.suspend(() => {
      const before = runningRequests;
      return Effect.map(realTime(25), () => before + runningRequests);
    }),
    { until: (count) => count === 0, times },
  );

/**
 * The apps' test clock runs ahead of the service, which uses the machine's clock. Real apps correct such a difference.
 * These mocks do so by reading server times and ids from the machine's clock.
 */
vi.mock('../services/LoggedUser', async (load) => ({
  ...(await load<typeof LoggedUser>()),
  serverNow: () => Effect.sync(Date.now),
  nextId: () => getIdNow,
}));
/** Waits for running requests, and then advances the apps' clock by five seconds. */
const pause = (times?: number) => Effect.andThen(untilRequestsDone(times), TestClock.adjust('5 seconds'));

/** Returns the text to write in a step. Each step has a different text. */
type Words = () => string;
type Step = (
  desk: Desk,
  chance: Chance,
  words: Words,
  desks: readonly Desk[],
) => Effect.Effect<unknown, unknown, Scope.Scope>;
type Steps = Readonly<Record<string, Step>>;

const begin = (phone: Phone, work: Desk['work']) => Effect.tap(openDesk(phone, work), ({ list }) => list.loadMore);

/** The unsent content that each user's apps saved before they ended. The user's next app restores it. */
const savedContent = new Map<UserId, string[]>();
vi.mocked(LocalStorageRuntime.loadDrafts).mockImplementation((userId) =>
  Effect.sync(() => savedContent.get(userId)?.splice(0) ?? []),
);

/**
 * Delays the next three requests of every device, or the next three that send messages, comments, notes and the like.
 */
const slowService =
  (fault: 'held' | 'slow'): Step =>
  (_, { below, pick }, __, desks) => {
    const path = pick(['', '/(send|comment|create|note)']);
    const delay = `${5 + below(21)} seconds` as const;
    const suffer = ({ simulateFault, release }: Desk) =>
      Effect.andThen(simulateFault({ path, fault, times: 3 }), Effect.delay(release, delay));
    return Effect.forEach(desks, suffer, { concurrency: 'unbounded' });
  };

/** Steps in which a user writes something. */
const writingSteps: Steps = {
  'writes to colleagues': ({ session, rooms }, { pick }, words) =>
    session.chats.sendContent(pick(rooms), { __tpe: 'ClientTextContent', content: words(), isPrivate: false }),
  'comments on the task': ({ session, task }, _, words) => session.comments.send(task.id, `${words()} `), // the service removes the blank
  'adds a note': ({ contact }, _, words) =>
    Effect.flatMap(contact, ({ notes }) => {
      const textContent = { content: `${words()} `, isPrivate: false };
      return notes.createNote({ __tpe: 'TextNote', textContent, hashTags: new Set() });
    }),
  'edits a note': ({ contact }, { pick }, words) =>
    Effect.gen(function* () {
      const { notes, contact: data } = yield* contact;
      const { items, edits } = data.now()!.notesData;
      const own = pick(items.filter(({ editable }) => editable))?.note;
      if (!own) return;
      const text = `${edits.get(own.noteId)?.text ?? NoteContentSyntax.textOf(own.content)} ${words()}`;
      yield* notes.setEdit(own.noteId, { text, hashTags: new Set() });
      yield* notes.saveEdit(own.noteId);
    }),
  'sends a file': (desk, { pick }, words) =>
    Effect.gen(function* () {
      const { outgoingFiles, task, rooms } = desk;
      const id = (yield* getIdNow) as Id;
      const [content, uri] = ['As picked', `/cache/${id}`];
      yield* Files.writeText(uri, content);
      if (!desk.isRunning) return; // the app was terminated in the meantime
      const room = pick(rooms);
      const to = pick([
        { id, path: `/${chatPath(room)}/file`, room },
        { ...makeUploadTarget({ __tpe: 'TaskComment' }, id), commentOn: task.id },
      ]);
      yield* outgoingFiles.send({
        fileName: words(),
        type: 'text/plain',
        uri,
        fileSize: content.length,
        about: '',
        ...to,
      });
    }),
  'writes to the customer': ({ conversation, messenger, task }, _, words) =>
    Effect.flatMap(conversation, ({ setInput, send }) => {
      const { draft } = latest(messenger.source).communications.get(task.id)!;
      return Effect.andThen(setInput(draft === '' ? `${words()} ` : `${draft}\n${words()}`), send);
    }),
  'creates a task': (desk, _, words) => makeTask(desk, words()),
  'creates a contact': (desk, _, words) => makeContact(desk, words()),
};

/** Steps in which a user does something else. */
const otherSteps: Steps = {
  'marks a chat as read': ({ session, rooms }, { pick }) => {
    const room = pick(rooms);
    const newest = session.state.now().messaging.chats.get(RoomIdSyntax.toChatId(room, session.userId))?.items.at(-1);
    return newest ? session.chats.markRead(room, newest.id) : Effect.void;
  },
  'receives a message from the customer': ({ server, task }, _, words) =>
    Effect.promise(() => server.writeAsCustomer(toMessengerTask(task)!.messengerChat.chatRoom, words())),
  'marks the conversation as read': markConversationRead,
  'switches to an aux state': ({ userStates, session: { userId, untilOutcomeKnown } }, { pick }) =>
    userStates.setAux(userId, pick(Object.values(auxes)).id, untilOutcomeKnown),
  'switches to a workspace': ({ userStates, session: { userId, untilOutcomeKnown } }, { pick }) =>
    userStates.setWorkspace(userId, pick([workspaces.care, workspaces.support]).id, untilOutcomeKnown),
  'renames a task': ({ routing, session }, { pick }) => {
    const task = pick(session.state.now().tasks.taskList.items);
    const renamed = { __tpe: 'UpdateLabel', label: `${task?.label}, urgent` } as const;
    return task ? routing.task.editTask(task.workspaceId, task.id, [renamed]) : Effect.void;
  },
  'completes a task': ({ routing, session, task: { id } }, { pick }) => {
    const task = pick(session.state.now().tasks.taskList.items.filter((one) => one.id !== id));
    return task ? routing.task.completeTask(task.workspaceId, task.id, { hashTags: new Set() }) : Effect.void;
  },
  'filters the task list': ({ session: { taskList, state } }, { pick }) =>
    pick([
      taskList.selectQuery(pick([...state.now().tasks.savedQueries.keys()])),
      taskList.changeSearch((tasks) => ({ ...tasks, searchText: 'order' })),
    ]),
  'edits the contact': ({ contact }, { below }) =>
    Effect.gen(function* () {
      const { contactOps } = yield* contact;
      yield* contactOps.beginEdit;
      yield* contactOps.modifyEditState((edit) => {
        const address = { ...edit.contact.address, street: `Dlouhá ${below(1000)}` };
        return { ...edit, contact: { ...edit.contact, address } };
      });
      yield* contactOps.saveEdit;
    }),
  'makes a call': ({ callService, routing }) =>
    Effect.gen(function* () {
      const sessionId = yield* callService.dial({ __tpe: 'E164NumberTarget', number: '+420601999888' as E164 }, '');
      yield* Effect.sleep('10 seconds');
      yield* retryUntilSettled(routing.call.release(sessionId!), 'Unable to release a call');
    }),
  'closes the task and the contact and reopens them': ({ leave, open }) => Effect.andThen(leave, open),
  'signs out and in again': (desk) =>
    Effect.gen(function* () {
      desk.isRunning = false;
      yield* desk.session.signOut;
      const session = yield* Effect.retry(desk.startSession, { times: 99 });
      Object.assign(desk, yield* openDesk({ ...desk, session }, desk.work));
    }),
  'withdraws pending messages': withdrawPendingTexts,
  'sends all drafts': sendDrafts,
  'marks all notifications as seen': ({ session }) => session.feed.markAllSeen,
};

/** Steps in which something goes wrong. */
const faultSteps: Steps = {
  /** The system may terminate the app while it is in the background. By then, the app has saved all unsent content. */
  'restarts the app after the system has terminated it': (desk) =>
    Effect.gen(function* () {
      desk.isRunning = false;
      const { session, httpService, firstName, server, work } = desk;
      yield* session.end;
      const writing = JSON.stringify(UnsentContent.write(collectUnsentContent(session)));
      savedContent.set(session.userId, [...(savedContent.get(session.userId) ?? []), writing]);
      yield* httpService.signOut;
      const phone = yield* Effect.retry(startPhone(firstName, { beside: server }), { times: 99 });
      Object.assign(desk, yield* begin(phone, work));
    }),
  'loses a response': ({ simulateFault }) => simulateFault({ path: '', fault: 'lost' }),
  'loses a request': ({ simulateFault }) => simulateFault({ path: '', fault: 'unheard' }),
  /** Does not affect file transfers: they have no timeout, so they would never end. */
  'gets no response': ({ simulateFault }) => simulateFault({ path: '^(?!.*(photo|file))', fault: 'never' }),
  'gets an error response': ({ simulateFault }) => simulateFault({ path: '', fault: { status: 503 } }),
  'gets delayed responses': slowService('held'),
  'sends requests that are handled late': slowService('slow'),
  'loses the connection': ({ server }) => Effect.promise(server.cutSockets),
  'is offline': ({ server, simulateFault }) =>
    Effect.andThen(simulateFault({ path: '', fault: 'unheard', times: 8 }), Effect.promise(server.cutSockets)),
};

/** Allowed differences from a fresh sign-in, with their reasons. */
const mayDiffer: readonly (readonly [RegExp, string])[] = [
  [/^connectionId /, 'each connection has its own id'],
  [/^(connectionCount|usersConnection) /, 'counts the connections of this session'],
  [/^userAuxTeam\.downloadedAvatars/, 'a failed download is not retried at once'],
  [/^tasks\..*seq /i, 'counts the queries of this session'],
  [/^(tasks\.taskList|addressBook\..*)\.lastFetchedItem[ .]/, 'the last item of the last page, as it was when loaded'],
  [/^addressBook\..*\.contact\.version /, 'changes of the version are not pushed'],
  [/^messaging\.rooms\..*\.(unread|lastMessageRead)/, 'only affects the position of the room in its list'],
  [
    /^messaging\.(privateUnread|roomNotifications)\..*\.(room|message|unread|count)[. ]/,
    'a new client knows only the newest of several unread messages',
  ],
  [/^messaging\.(privateTyping|roomTyping)/, 'shows who is typing at the moment'],
  [/^messaging\.roomReads\..* be nothing$/, 'users do not see their own read mark'],
  [/^messaging\.privateReads\..* be nothing$/, 'stored only if both users have a read mark'],
  [/^messaging\.own(Private|Room)Reads\./, 'only avoids a repeated request'],
  [/\.sendCount /, 'counts the messages sent from this device'],
  [/^messenger\..*\.before[. ]/, 'lists the messages from before the user left'],
  [
    /^taskNotifications\.(notificationTasks|ownerContacts)\.[^. ]+\./,
    'pushed only for listed or open tasks and contacts',
  ],
  [/^taskNotifications\.notifications\..*\.__tpe /, 'only push messages contain the type'],
  [/^messenger\..*\.tasks\.[^.]+\.(label|lastComment) /, 'is loaded for a heading that does not show it'],
];

const { VITE_MORNINGS = '1-3', VITE_STEPS } = (import.meta as unknown as { env: Record<string, string> }).env;
const [first = 1, last = first] = VITE_MORNINGS.split('-').map(Number);
const seeds = Array.from({ length: last - first + 1 }, (_, n) => first + n);

/**
 * The steps of one morning. The same seed always gives the same steps. Each step has its own random numbers, so that it
 * does not change if `VITE_STEPS` leaves out other steps.
 */
const planOf = (seed: number) => {
  const { below, pick } = makeChance(seed);
  return Array.from({ length: stepCount }, (_, n) => ({
    ...{ n, who: below(names.length), step: pick(Object.entries(pick([writingSteps, otherSteps, faultSteps]))) },
    ...{ chance: makeChance(below(1e9)), rest: pick(['none', 'none', 'short', 'long']) },
  })).filter(({ n }) => !VITE_STEPS || VITE_STEPS.split(',').includes(String(n)));
};

test.each(seeds)('after morning %i, all apps match a fresh sign-in, and each text exists once', (seed) =>
  runWithTestClock(
    Effect.gen(function* () {
      const plan = planOf(seed);
      const story = plan.map(({ n, who, step: [what] }) => `\n${n} ${names[who]} on phone ${who} ${what}`).join('');

      yield* TestClock.setTime(Date.now());
      const ann = yield* startPhone('ann', { fresh: true });
      const others = yield* Effect.forEach(names.slice(1), (name) => startPhone(name, { beside: ann.server }));
      const work = yield* findWork([ann, ...others]);
      const desks = yield* Effect.forEach([ann, ...others], (phone) => begin(phone, work));

      const written: string[] = [];
      for (const { n, who, step, chance, rest } of plan) {
        const words = () => {
          written.push(`Words ${n}.`);
          return `Words ${n}.`;
        };
        const desk = desks[who]!;
        if (desk.isRunning) yield* start(Effect.suspend(() => step[1](desk, chance, words, desks)));
        if (rest === 'short') yield* realTime(20);
        if (rest === 'long') yield* pause(8);
      }
      const endFaults = Effect.forEach(desks, ({ server }) =>
        Effect.promise(() => server.clearFaults().then(server.release)),
      );
      // Browsers open at most six connections to a server. If delayed responses occupy them all, `clearFaults` has to wait
      // until some of the app's requests time out, so the clock must advance meanwhile.
      yield* Effect.raceFirst(endFaults, Effect.forever(pause()));

      const goOn = (all: readonly Desk[]) =>
        Effect.gen(function* () {
          yield* pause();
          yield* untilRequestsDone();
          for (const desk of all) if (desk.isRunning) yield* start(retryEverything(desk));
          yield* untilRequestsDone();
        });
      // Waits until lost messages to customers have been resent, which takes a minute. The fresh sign-ins must come
      // later: the service marks messages as read by their author, but does not push this, so earlier sign-ins would
      // miss it.
      const isUnsent = ({ session }: Desk) => findUnsentKinds(collectUnsentContent(session)).length > 0;
      for (let times = 0; times < 4 || (times < 40 && desks.some(isUnsent)); times++) yield* goOn(desks);
      const fresh = yield* Effect.forEach(names.slice(0, 3), (name) =>
        Effect.flatMap(startPhone(name, { beside: ann.server }), (phone) => begin(phone, work)),
      );
      const found = () =>
        desks.flatMap((desk, n) =>
          (desk.isRunning ? differences(getAppState(desk), getAppState(fresh[n % 3]!)) : ['has not signed in again'])
            .filter((line) => !mayDiffer.some(([pattern]) => pattern.test(line)))
            .map((line) => `${names[n]} on phone ${n}: ${line}`),
        );
      yield* goOn(fresh);
      for (let times = 0; times < 10 && found().length > 0; times++) yield* goOn([...desks, ...fresh]);
      yield* until(() => expect(found(), story).toEqual([]));

      const labels = { query: { ...TaskQuerySyntax.empty, fullText: 'Words' }, count: 99 };
      const contacts = { query: { ...ContactQuerySyntax.empty, fullText: 'Words' }, count: 99 };
      const { task, addressBook } = fresh[0]!.routing;
      const places = [
        textOf(yield* task.queryTasks(undefined, labels)),
        textOf(yield* addressBook.queryContacts(ccId, contacts)),
        ...fresh.map(getWrittenTexts),
      ];
      const timesThere = (words: string) => Math.max(...places.map((text) => text.split(words).length - 1));
      const wrong = written.map((words) => [words, timesThere(words)]).filter(([, times]) => times !== 1);
      expect(wrong, story).toEqual([]);
    }),
  ),
);
