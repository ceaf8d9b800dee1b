import * as TestClock from 'effect/testing/TestClock';
import { expect, test } from 'vitest';
import { byUser } from '../../standin/changes/notify';
import { type Chance, makeChance } from '../../standin/company/chance';
import { auxes, ccId, workspaces } from '../../standin/company/configuration';
import { differences, textOf } from '../../test/differences';
import { live, type Phone, startPhone } from '../../test/phone';
import { quietLog } from '../../test/quietLog';
import type { Source } from '../core/SourceRef';
import { untilAnswered } from '../core/untilAnswered';
import { Effect } from '../effect';
import * as ContactQuerySyntax from '../messages/contact/ContactQuerySyntax';
import type { RoomId } from '../messages/messaging/RoomId';
import { chatId } from '../messages/messaging/RoomIdSyntax';
import type { E164, TaskId, UserId } from '../messages/shared/Ids';
import { bareTask } from '../messages/task/bareTask';
import type { ClientUserTask } from '../messages/task/ClientUserTask';
import * as TaskQuerySyntax from '../messages/task/TaskQuerySyntax';
import { getIdNow } from '../platform/IdSource';
import { messengerTask } from '../services/messenger/messengerTask';
import * as TaskStateSyntax from './TaskStateSyntax';

quietLog();

const names = ['ann', 'jana', 'lucie'] as const;
const stepCount = 60;

const latest = <A,>(source: Source<A>): A => Effect.runSync(Effect.flatMap(source.subscribe, ({ next }) => next));
const realTime = (milliseconds: number) =>
  Effect.promise(() => new Promise((resolve) => setTimeout(resolve, milliseconds)));

let underWay = 0;
const { send } = XMLHttpRequest.prototype;
XMLHttpRequest.prototype.send = function (body) {
  underWay++;
  this.addEventListener('loadend', () => underWay--);
  send.call(this, body);
};
/** Lets everybody do what they can do at this moment, however busy the machine is. Some answers never come. */
const settled = Effect.repeat(
  Effect.suspend(() => {
    const before = underWay;
    return Effect.map(realTime(25), () => before + underWay);
  }),
  { until: (count) => count === 0, times: 80 },
);

/** What everybody has open all morning: a task whose customer writes, a contact, and the chats with the others. */
const openAll = (phone: Phone, users: readonly UserId[]) =>
  Effect.gen(function* () {
    const { session, routing, addressBook, messenger } = phone;
    const { userId: me, chats, openTasks, feed, state } = session;
    const customer = { query: { ...TaskQuerySyntax.empty, fullText: 'order 4802' }, count: 1 };
    const task = (yield* routing.task.queryTasks(undefined, customer)).result[0]!;
    const person = { query: { ...ContactQuerySyntax.empty, fullText: 'whitfield' }, count: 1 };
    const { id: contactId } = (yield* routing.addressBook.queryContacts(ccId, person)).result[0]!;
    const { room } = [...state.now().messaging.rooms.values()].find(({ label }) => label.startsWith('Oběd'))!;
    const others = users.filter((userId) => userId !== me);
    const rooms: readonly RoomId[] = [
      { __tpe: 'SubscribedRoom', room },
      ...others.map((to): RoomId => ({ __tpe: 'UserPrivateRoom', from: me, to })),
    ];
    yield* state.update((held) => ({
      ...held,
      navigationState: [
        { __tpe: 'GroupSingle', roomId: room },
        ...others.map((userId) => ({ __tpe: 'UserSingle', userId }) as const),
      ],
    }));
    for (const one of rooms) yield* chats.open(one);
    yield* openTasks.open(task.id, task.workspaceId);
    const conversation = yield* messenger.openConversation(messengerTask(task)!);
    const contact = (yield* addressBook.openContact(ccId, contactId))!;
    const list = yield* addressBook.contactList(ccId);
    yield* list.loadMore;
    yield* feed.drawerOpened;
    return { ...phone, task, rooms, conversation, contact, list };
  });
type Desk = Effect.Success<ReturnType<typeof openAll>>;

/** Each call gives another text that somebody writes. */
type Words = () => string;
type Step = (desk: Desk, chance: Chance, words: Words) => Effect.Effect<unknown, unknown>;

/** What somebody does, or suffers. */
const steps: Readonly<Record<string, Step>> = {
  'writes to colleagues': ({ session, rooms }, { pick }, words) =>
    session.chats.write(pick(rooms), { __tpe: 'ClientTextContent', content: words(), isPrivate: false }),
  'reads what colleagues write': ({ session, rooms }, { pick }) => {
    const room = pick(rooms);
    const newest = session.state.now().messaging.chats.get(chatId(room, session.userId))?.messages.at(-1);
    return newest ? session.chats.markRead(room, newest.id) : Effect.void;
  },
  comments: ({ session, task }, _, words) => session.comments.send(task.id, words()),
  'writes a note': ({ contact }, _, words) =>
    contact.notes.createNote({
      __tpe: 'TextNote',
      textContent: { content: words(), isPrivate: false },
      hashTags: new Set(),
    }),
  'writes to the customer': ({ conversation }, _, words) =>
    Effect.andThen(conversation.setInput(words()), conversation.send),
  'hears from the customer': ({ server, task }, _, words) =>
    Effect.promise(() => server.customerWrites(messengerTask(task)!.messengerChat.chatRoom, words())),
  'reads what the customer writes': ({ conversation }) => conversation.markRead,
  'goes elsewhere': ({ userStates, session: { userId } }, { pick }) =>
    userStates.setAux(userId, pick(Object.values(auxes)).id),
  'goes to work': ({ userStates, session: { userId } }, { pick }) =>
    userStates.setWorkspace(userId, pick([workspaces.care, workspaces.support]).id),
  'makes a task': ({ routing, session: { userId } }, _, words) =>
    Effect.gen(function* () {
      const task: ClientUserTask = {
        ...{ ...bareTask, id: (yield* getIdNow) as TaskId, label: words(), due: { due: Date.now() + 3_600_000 } },
        ...{ owner: byUser(userId), assignee: { __tpe: 'Assigned', userId } },
        tpe: { __tpe: 'CommonTask', requireConfirm: false, endOfDay: false },
      };
      yield* untilAnswered(routing.task.createTask(workspaces.care.id, { task, linked: [] }), 'No task was made');
    }),
  'renames a task': ({ routing, session }, { pick }) => {
    const task = pick(session.state.now().tasks.taskList.items);
    const renamed = { __tpe: 'UpdateLabel', label: `${task?.label}, urgent` } as const;
    return task ? routing.task.editTask(task.workspaceId, task.id, [renamed]) : Effect.void;
  },
  'completes a task': ({ routing, session, task: { id } }, { pick }) => {
    const task = pick(session.state.now().tasks.taskList.items.filter((one) => one.id !== id));
    return task ? routing.task.completeTask(task.workspaceId, task.id, { hashTags: new Set() }) : Effect.void;
  },
  'edits the contact': ({ contact: { contactOps } }, { below }) =>
    Effect.gen(function* () {
      yield* contactOps.beginEdit;
      yield* contactOps.modifyEditState((edit) => {
        const address = { ...edit.contact.address, street: `Dlouhá ${below(1000)}` };
        return { ...edit, contact: { ...edit.contact, address } };
      });
      yield* contactOps.saveEdit;
    }),
  calls: ({ callService, routing }) =>
    Effect.gen(function* () {
      const sessionId = yield* callService.dial({ __tpe: 'E164NumberTarget', number: '+420601999888' as E164 }, '');
      yield* Effect.sleep('10 seconds');
      yield* untilAnswered(routing.call.release(sessionId!), 'The call goes on');
    }),
  'has seen the news': ({ session }) => session.feed.markAllSeen,

  'loses an answer': ({ fails }) => fails({ path: '', fault: 'lost' }),
  'loses a request': ({ fails }) => fails({ path: '', fault: 'unheard' }),
  'gets no answer': ({ fails }) => fails({ path: '', fault: 'never' }),
  'meets a failure': ({ fails }) => fails({ path: '', fault: { status: 500 } }),
  'gets a late answer': ({ fails }) => fails({ path: '', fault: 'held' }),
  'gets what was late': ({ release }) => release,
  'loses the connection': ({ server }) => Effect.promise(server.cutSockets),
  'is offline': ({ server, fails }) =>
    Effect.andThen(fails({ path: '', fault: 'unheard', times: 8 }), Effect.promise(server.cutSockets)),
  waits: () => TestClock.adjust('5 seconds'),
};

/** What a user presses who sees that something was not sent, or has not come. */
const pressAgain = ({ session, task, rooms, conversation, contact, messenger }: Desk) =>
  Effect.gen(function* () {
    const { state, userId, chats, comments, taskList, feed } = session;
    for (const room of rooms) {
      const { pending } = state.now().messaging.chats.get(chatId(room, userId))!;
      for (const { id, refusal } of pending) if (refusal) yield* chats.sendAgain(room, id);
      yield* chats.loadOlder(room);
    }
    const { returned } = TaskStateSyntax.commentsOf(state.now().tasks, task.id);
    if (returned) {
      yield* comments.write(task.id, '', returned.id);
      yield* comments.send(task.id, returned.text);
    }
    yield* comments.loadOlder(task.id);
    for (const { messageId, state } of latest(messenger.source).communications.get(task.id)!.pending) {
      if (state.__tpe === 'FailedToSend') yield* conversation.sendAgain(messageId);
    }
    yield* conversation.load;
    const { notesData, editState } = contact.contact.now()!;
    for (const { note, error } of notesData.pendingNotes) if (error) yield* contact.notes.resendNote(note.noteId);
    if (editState) yield* contact.contactOps.saveEdit;
    for (const part of [contact.notes, contact.history, contact.taskHistory, feed, taskList]) yield* part.loadMore;
  });

const heldBy = ({ session, userStates, addressBook, messenger, list }: Desk) => ({
  ...session.state.now(),
  places: latest(userStates.userStates),
  addressBook: latest(addressBook.source),
  messenger: latest(messenger.source),
  contactList: latest(list.contactListData),
});

/** What may differ, and why. */
const mayDiffer: readonly (readonly [RegExp, string])[] = [
  [/^(connectionId|userAuxTeam\.toldBy) /, 'each connection has its own'],
  [/^userAuxTeam\.downloadedAvatars/, 'a picture that did not come comes with the next connection'],
  [/^tasks\..*seq /i, 'counts what the user has looked for'],
  [/^tasks\.taskList\.end[ .]/, 'is the last task of the last page, as it was then'],
  [/^addressBook\..*\.contact\.version /, 'nobody is told of it'],
  [/^messaging\.rooms\..*\.(unread|lastMessageRead)/, 'only tells where the room stands in its list'],
  [
    /^messaging\.(privateUnread|roomNotifications)\..*\.(room|message|unread)\./,
    'a new client is told only the newest',
  ],
  [/^messaging\.(privateTyping|roomTyping)/, 'tells who types now'],
  [/^messaging\.(ownPrivateReads|privateReads)\..* be nothing$/, 'is told only once both have read'],
  [/^taskNotifications\.(notificationTasks|ownerContacts)\.[^. ]+\./, 'is read with its notification, and not again'],
  [/^taskNotifications\.notifications\..*\.__tpe /, 'only a push names its kind'],
  [/^messenger\..*\.tasks\.[^.]+\.lastComment /, 'is read for a heading that does not show it'],
];

/** All that was written where somebody has it open. */
const writtenIn = (desk: Desk) => {
  const { messaging, tasks, addressBook, messenger } = heldBy(desk);
  return textOf([
    [...messaging.chats.values()].map(({ messages }) => messages),
    [...tasks.comments.values()].map(({ comments }) => comments),
    [...addressBook.contacts.values()].map(({ notesData }) => notesData.items),
    [...messenger.communications.values()].map(({ display }) => display.groups),
  ]);
};

const { VITE_MORNINGS = '2-4', VITE_STEPS } = (import.meta as unknown as { env: Record<string, string> }).env;
const [first = 1, last = first] = VITE_MORNINGS.split('-').map(Number);
const seeds = Array.from({ length: last - first + 1 }, (_, n) => first + n);

test.each(seeds)('after morning %i everybody holds what a fresh sign-in holds, and each text stands once', (seed) =>
  live(
    Effect.gen(function* () {
      const { below, pick } = makeChance(seed);
      const plan = Array.from({ length: stepCount }, (_, n) => ({
        ...{ n, who: below(names.length), what: pick(Object.keys(steps)) },
        ...{ chance: makeChance(below(1e9)), rest: pick([0, 0, 20]) },
      })).filter(({ n }) => !VITE_STEPS || VITE_STEPS.split(',').includes(String(n)));
      const story = plan.map(({ n, who, what }) => `\n${n} ${names[who]} ${what}`).join('');

      yield* TestClock.setTime(Date.now());
      const ann = yield* startPhone('ann', { fresh: true });
      const others = yield* Effect.forEach(names.slice(1), (name) => startPhone(name, { beside: ann.server }));
      const users = [ann, ...others].map(({ session }) => session.userId);
      const desks = yield* Effect.forEach([ann, ...others], (phone) => openAll(phone, users));

      const written: string[] = [];
      for (const { n, who, what, chance, rest } of plan) {
        const words = () => {
          written.push(`Words ${n}.`);
          return `Words ${n}.`;
        };
        const step = Effect.suspend(() => steps[what]!(desks[who]!, chance, words));
        yield* Effect.forkChild(Effect.ignore(step), { startImmediately: true });
        yield* realTime(rest);
      }
      for (const { server } of desks) yield* Effect.promise(() => server.endFaults().then(server.release));

      const goOn = (all: readonly Desk[]) =>
        Effect.gen(function* () {
          yield* TestClock.adjust('5 seconds');
          yield* settled;
          yield* Effect.forEach(all, (desk) => Effect.ignore(pressAgain(desk)), { concurrency: 'unbounded' });
          yield* settled;
        });
      for (let times = 0; times < 4; times++) yield* goOn(desks);
      const fresh = yield* Effect.forEach(names, (name) =>
        Effect.flatMap(startPhone(name, { beside: ann.server }), (phone) => openAll(phone, users)),
      );
      const found = () =>
        desks.flatMap((desk, n) =>
          differences(heldBy(desk), heldBy(fresh[n]!))
            .filter((line) => !mayDiffer.some(([pattern]) => pattern.test(line)))
            .map((line) => `${names[n]}: ${line}`),
        );
      yield* goOn(fresh);
      for (let times = 0; times < 10 && found().length > 0; times++) yield* goOn([...desks, ...fresh]);
      expect(found(), story).toEqual([]);

      const labels = { query: { ...TaskQuerySyntax.empty, fullText: 'Words' }, count: 99 };
      const places = [textOf(yield* ann.routing.task.queryTasks(undefined, labels)), ...fresh.map(writtenIn)];
      const timesThere = (words: string) => Math.max(...places.map((text) => text.split(words).length - 1));
      expect(Object.fromEntries(written.map((words) => [words, timesThere(words)])), story).toEqual(
        Object.fromEntries(written.map((words) => [words, 1])),
      );
    }),
  ),
);
