import { changeField, filterEntries } from '../src/core/change';
import { compareIds } from '../src/core/Id';
import { isDeepEqual } from '../src/core/isDeepEqual';
import type { Source } from '../src/core/SourceRef';
import { Clock, Effect } from '../src/effect';
import * as ContactQuerySyntax from '../src/messages/contact/ContactQuerySyntax';
import type { RoomId } from '../src/messages/messaging/RoomId';
import * as RoomIdSyntax from '../src/messages/messaging/RoomIdSyntax';
import type { ContactId, TaskId } from '../src/messages/shared/Ids';
import * as TaskQuerySyntax from '../src/messages/task/TaskQuerySyntax';
import { getIdNow } from '../src/platform/IdSource';
import { submitTask } from '../src/screens/task/saveTask';
import * as EditState from '../src/services/addressbook/EditState';
import { toMessengerTask } from '../src/services/messenger/toMessengerTask';
import type { NavigationState } from '../src/services/navigation/Route';
import type { UnsentMessages } from '../src/services/outbox/UnsentMessages';
import * as UnsentMessagesSyntax from '../src/services/outbox/UnsentMessagesSyntax';
import type { Session } from '../src/session/Session';
import * as TaskFormSyntax from '../src/session/task/TaskFormSyntax';
import * as TaskStateSyntax from '../src/session/task/TaskStateSyntax';
import { ccId } from '../standin/company/configuration';
import { textOf } from './differences';
import type { Phone } from './phone';

export const latest = <A>(source: Source<A>): A => Effect.runSync(Effect.flatMap(source.subscribe, ({ next }) => next));

/** Finds what all simulated users work on: a contact, a chat room, and a task with a messenger conversation. */
export const findWork = (phones: readonly Phone[]) =>
  Effect.gen(function* () {
    const [{ routing, session }] = phones as readonly [Phone];
    const taskQuery = { query: { ...TaskQuerySyntax.empty, fullText: 'order 4802' }, count: 1 };
    const contactQuery = { query: { ...ContactQuerySyntax.empty, fullText: 'whitfield' }, count: 1 };
    return {
      task: (yield* routing.task.queryTasks(undefined, taskQuery)).result[0]!,
      contactId: (yield* routing.addressBook.queryContacts(ccId, contactQuery)).result[0]!.id,
      lunch: [...session.state.now().messaging.rooms.values()].find(({ label }) => label.startsWith('Oběd'))!.room,
      users: [...new Set(phones.map((phone) => phone.session.userId))],
    };
  });
type Work = Effect.Success<ReturnType<typeof findWork>>;

/** Replaces the functions that the main screen registers with the navigator, because these tests render no screens. */
export const noScreens = {
  execute: () => Effect.succeed(false),
  keepFormReachable: () => Effect.undefined,
  openDrawer: () => Effect.void,
};

/** Opens what a user works on: chats, a task with its conversation, a contact, the contact list and notifications. */
export const openDesk = (phone: Phone, work: Work) =>
  Effect.gen(function* () {
    const { session, addressBook, messenger, navigator } = phone;
    const { userId: me, chats, openTasks, feed, state } = session;
    const { task, contactId, lunch, users } = work;
    const others = users.filter((userId) => userId !== me);
    const rooms: readonly RoomId[] = [
      { __tpe: 'SubscribedRoom', room: lunch },
      ...others.map((to): RoomId => ({ __tpe: 'UserPrivateRoom', from: me, to })),
    ];
    const navigationState: NavigationState = [
      { __tpe: 'GroupSingle', roomId: lunch },
      ...others.map((userId) => ({ __tpe: 'UserSingle', userId }) as const),
    ];
    const conversation = messenger.openConversation(toMessengerTask(task)!);
    const contact = Effect.map(addressBook.openContact(ccId, contactId), (service) => service!);
    const open = Effect.gen(function* () {
      for (const room of rooms) yield* chats.open(room);
      yield* openTasks.open(task.id, task.workspaceId);
      yield* conversation;
      yield* contact;
    });
    const leave = Effect.andThen(openTasks.close(task.id), addressBook.closeContact(ccId, contactId));
    yield* navigator.register(noScreens);
    yield* state.update((main) => ({ ...main, navigationState }));
    yield* open;
    const list = yield* addressBook.contactList(ccId);
    yield* feed.openFeed;
    return { ...phone, work, task, rooms, conversation, contact, list, open, leave, isRunning: true };
  });
export type Desk = Effect.Success<ReturnType<typeof openDesk>>;

/** Changes the drafts and pending messages of a desk: chats, task comments, messenger conversation and notes. */
const changeUnsentMessages = (
  { session, messenger, task, rooms, contact }: Desk,
  by: <W extends UnsentMessages>(written: W) => W,
) =>
  Effect.gen(function* () {
    for (const room of rooms) yield* session.chats.change(room, by);
    yield* session.comments.change(task.id, by);
    yield* messenger.outbox.change(task.id, by);
    yield* (yield* contact).notes.change(by);
  });

/** Withdraws all pending text messages, like the "Remove" button. Their texts return to the drafts. */
export const withdrawPendingTexts = (desk: Desk) =>
  changeUnsentMessages(desk, (written) =>
    written.pending
      .filter((message) => UnsentMessagesSyntax.textOf(message) !== '')
      .reduce((rest, { id }) => UnsentMessagesSyntax.withdrawMessage(rest, id), written),
  );

/** Sends every draft, like the "Send" button. */
export const sendDrafts = ({ session, task, rooms, conversation, contact }: Desk) =>
  Effect.gen(function* () {
    const { state, userId, chats, comments } = session;
    for (const room of rooms)
      yield* chats.sendDraft(room, state.now().messaging.chats.get(RoomIdSyntax.toChatId(room, userId))!.draft);
    yield* comments.send(task.id, TaskStateSyntax.findComments(state.now().tasks, task.id).draft);
    yield* (yield* conversation).send;
    yield* (yield* contact).notes.send(() => new Set());
  });

const submitContact = ({ addressBook }: Desk, contactId: ContactId) =>
  Effect.gen(function* () {
    const made = yield* addressBook.createContact(ccId, contactId);
    if (!made) return;
    yield* addressBook.discardNewContact(ccId, contactId);
    yield* addressBook.closeContact(ccId, made);
  });
export const makeContact = (desk: Desk, nameText: string) =>
  Effect.gen(function* () {
    const contactId = yield* desk.addressBook.newContact(ccId);
    const { modifyEditState } = (yield* desk.addressBook.contactOps(ccId, contactId))!;
    yield* modifyEditState((edit) => EditState.asGroup({ ...edit, nameText }));
    yield* submitContact(desk, contactId);
  });

/** Submits a new task, then discards the forms of saved tasks. In the app, a form's screen does that when it closes. */
const submitForm = (session: Session, taskId: TaskId) =>
  Effect.andThen(
    submitTask(session, { __tpe: 'TaskAdd', taskId }),
    session.state
      .part('tasks')
      .update((tasks) =>
        changeField(tasks, 'forms', (forms) => filterEntries(forms, TaskFormSyntax.hasUnsavedChanges)),
      ),
  );
export const makeTask = ({ session }: Pick<Desk, 'session'>, name: string) =>
  Effect.gen(function* () {
    const taskId = (yield* getIdNow) as TaskId;
    const blank = TaskFormSyntax.makeForm({ now: yield* Clock.currentTimeMillis });
    const form = { ...blank, name, formAssignees: { value: new Set([session.userId]) } };
    yield* session.state.part('tasks').update((tasks) => TaskStateSyntax.openForm(tasks, taskId, form));
    yield* submitForm(session, taskId);
  });

/** Submits every open form of a new task or contact, like the "Submit" button. */
const submitForms = (desk: Desk) =>
  Effect.gen(function* () {
    const { session, addressBook } = desk;
    for (const taskId of session.state.now().tasks.forms.keys()) yield* submitForm(session, taskId);
    for (const { contact, edit } of addressBook.getUnsavedInput())
      if (edit?.isNew) yield* submitContact(desk, contact.id);
  });

/** Marks the newest messenger message as read, as an open conversation does. */
export const markConversationRead = ({ conversation, messenger, task }: Desk) => {
  const { display, userRead } = latest(messenger.source).communications.get(task.id)!;
  const newest = display.groups.at(-1)?.[1].at(-1)?.messageId;
  const isNew = newest && !(userRead && compareIds(userRead, newest) >= 0);
  return isNew ? Effect.flatMap(conversation, ({ markRead }) => markRead) : Effect.void;
};

/** Retries everything that was not sent, saved or loaded, as a user would, and returns to the list of today's tasks. */
export const retryEverything = (desk: Desk) =>
  Effect.gen(function* () {
    const { session, task, rooms, outgoingFiles, list } = desk;
    const [conversation, contact] = [yield* desk.conversation, yield* desk.contact];
    const { state, chats, comments, taskList, feed } = session;
    yield* sendDrafts(desk);
    yield* submitForms(desk);
    yield* changeUnsentMessages(desk, (written) =>
      written.pending.reduce((again, { id }) => UnsentMessagesSyntax.sendAgain(again, id), written),
    );
    for (const room of rooms) yield* chats.loadOlder(room);
    for (const file of outgoingFiles.now()) if (file.progress.__tpe === 'Failed') yield* outgoingFiles.send(file);
    yield* comments.loadOlder(task.id);
    yield* conversation.load;
    yield* markConversationRead(desk);
    const { notesData, editState } = contact.contact.now()!;
    for (const noteId of notesData.edits.keys()) yield* contact.notes.saveEdit(noteId);
    if (editState) yield* contact.contactOps.saveEdit;
    const { tasks, today } = state.now();
    if (tasks.searchText || !isDeepEqual(tasks.taskList.query.from, { L: today }))
      yield* Effect.andThen(taskList.open, taskList.selectQuery());
    if (latest(list.contactListData).pages.__tpe === 'Failed') yield* list.loadMore;
    for (const part of [contact.notes, contact.history, contact.taskHistory, feed, taskList]) yield* part.loadMore;
  });

/** The parts of an app's state that the tests compare. */
export const getAppState = ({ session, userStates, addressBook, messenger, list }: Desk) => ({
  ...session.state.now(),
  userStates: latest(userStates.userStates),
  addressBook: latest(addressBook.source),
  messenger: latest(messenger.source),
  contactList: latest(list.contactListData),
});

/** The content of all open chats, comments, notes and messenger conversations, as one string. */
export const getWrittenTexts = (desk: Desk) => {
  const { messaging, tasks, addressBook, messenger } = getAppState(desk);
  return textOf([
    [...messaging.chats.values()].map(({ items }) => items),
    [...tasks.comments.values()].map(({ items }) => items),
    [...addressBook.contacts.values()].map(({ notesData }) => notesData.items),
    [...messenger.communications.values()].map(({ display }) => display.groups),
  ]);
};
