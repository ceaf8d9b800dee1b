import * as TestClock from 'effect/testing/TestClock';
import { beforeEach, expect, test, vi } from 'vitest';
import { ccId } from '../../../standin/company/configuration';
import { type Phone, runWithTestClock, startPhone, until } from '../../../test/phone';
import { silenceConsole } from '../../../test/silenceConsole';
import { change, changeField } from '../../core/change';
import type { Id } from '../../core/Id';
import { isDeepEqual } from '../../core/isDeepEqual';
import { Effect } from '../../effect';
import * as NoteContentSyntax from '../../messages/addressbook/NoteContentSyntax';
import * as ContactQuerySyntax from '../../messages/contact/ContactQuerySyntax';
import type { ClientRoomMessageId } from '../../messages/messaging/ClientRoomMessage';
import type { CommunicationMessageId, RoomGroupId } from '../../messages/shared/Ids';
import * as TaskQuerySyntax from '../../messages/task/TaskQuerySyntax';
import { getIdNow } from '../../platform/IdSource';
import * as EditState from '../../services/addressbook/EditState';
import { LocalStorageRuntime } from '../../services/LocalStorageRuntime';
import { toMessengerTask } from '../../services/messenger/toMessengerTask';
import type { NavigationCommand } from '../../services/navigation/Navigator';
import type { ComposerId, Route } from '../../services/navigation/Route';
import * as EmailStateSyntax from '../email/EmailStateSyntax';
import * as MainScreenStateSyntax from '../MainScreenStateSyntax';
import { loadUnsentKinds } from './saveUnsentContent';
import { UnsentContent } from './UnsentContent';

silenceConsole();
vi.mocked(LocalStorageRuntime.loadDrafts).mockRestore();
vi.mocked(LocalStorageRuntime.loadOtherDrafts).mockRestore();
vi.mocked(LocalStorageRuntime.takeOverClosedWindow).mockRestore();
beforeEach(() => localStorage.clear());

const composer: Route<'NewEmail'> = {
  ...{ __tpe: 'NewEmail', composerId: '00000002-0000-1000-8000-000000000001' as ComposerId, forward: false },
};

/** The phone's unsent content, as far as these tests check it. */
const inputs = ({ session, messenger, addressBook }: Phone) => {
  const { messaging, tasks, email, invitationForm: invitations, editedNames } = session.state.now();
  const [contact] = addressBook.getUnsavedInput();
  return {
    chats: [...messaging.chats.values()].map(({ draft, pending }) => [draft, ...pending]),
    comments: [...tasks.comments.values()].map(({ draft, pending }) => [draft, ...pending]),
    customers: [...messenger.getUnsentTexts().values()].map(({ draft }) => draft),
    note: contact?.notes.draft,
    name: contact?.edit?.nameText,
    email: [...email.composers.values()].map(({ text, delivery }) => [text, delivery?.__tpe]),
    invitations,
    names: [...editedNames.values()],
  };
};

/** The screens that the app reopens after a restart. */
const reopened = ({ session, navigator }: Phone) =>
  Effect.gen(function* () {
    let screens: readonly Route[] = [];
    const execute = (command: NavigationCommand) =>
      Effect.sync(() => {
        if (command.__tpe === 'Push') screens = [...screens, command.route];
        if (command.__tpe === 'Close') screens = screens.filter((route) => !command.predicate(route));
        return true;
      });
    yield* navigator.register({ execute, keepFormReachable: () => Effect.undefined, openDrawer: () => Effect.void });
    yield* session.resumeWriting;
    return screens;
  });

test('restores unsent content after the system has terminated the app', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const ann = yield* startPhone('ann', { fresh: true });
      const { state, chats, comments, userId, resumeWriting } = ann.session;
      yield* resumeWriting;
      const { routing, messenger, addressBook } = ann;
      const query = { ...TaskQuerySyntax.empty, fullText: 'order 4802' };
      const [task] = (yield* routing.task.queryTasks(undefined, { query, count: 1 })).result;
      const people = { ...ContactQuerySyntax.empty, fullText: 'whitfield' };
      const [contact] = (yield* routing.addressBook.queryContacts(ccId, { query: people, count: 1 })).result;
      const { users } = state.now().userAuxTeam;
      const room = {
        __tpe: 'UserPrivateRoom',
        from: userId,
        to: [...users.keys()].find((id) => id !== userId)!,
      } as const;

      const userEdit = { __tpe: 'UserEdit', userId: room.to } as const;
      const conversations: readonly Route[] = [
        { __tpe: 'UserSingle', userId: room.to },
        { __tpe: 'TaskComments', taskId: task!.id },
        { __tpe: 'TaskDetail', taskId: task!.id },
        { __tpe: 'MessengerChat', taskId: task!.id },
      ];
      const openedByNotification = (route: Route): Route =>
        route.__tpe === 'TaskDetail' ? { ...route, messageId: task!.id as Id as CommunicationMessageId } : route;
      const leftRoom = { __tpe: 'SubscribedRoom', room: task!.id as Id as RoomGroupId } as const;
      const withoutDraft: Route = { __tpe: 'UserSingle', userId };

      yield* chats.open(room);
      const content = { __tpe: 'ClientTextContent', content: 'Rude', isPrivate: false } as const;
      const id = (yield* getIdNow) as ClientRoomMessageId;
      const refused = { id, content, refusal: { reason: 'Forbidden', message: '' } } as const;
      yield* chats.change(room, (chat) => ({ ...chat, draft: 'Half a message', pending: [refused] }));
      yield* chats.open(leftRoom);
      yield* chats.change(leftRoom, (chat) => ({ ...chat, draft: 'Half a goodbye' }));
      yield* comments.saveDraft(task!.id, 'Half a comment');
      yield* Effect.flatMap(messenger.openConversation(toMessengerTask(task!)!), ({ setInput }) =>
        setInput('Half an answer'),
      );
      const opened = (yield* addressBook.openContact(ccId, contact!.id))!;
      yield* opened.notes.change((notes) => ({ ...notes, draft: 'Half a note' }));
      yield* opened.contactOps.beginEdit;
      yield* opened.contactOps.modifyEditState((edit) => EditState.withTexts(edit, { nameText: 'Half a name' }));
      yield* state.update((main) =>
        changeField(
          MainScreenStateSyntax.openComposer(main, userId, composer, { recipients: new Map() }),
          'email',
          (email) => EmailStateSyntax.changeComposer(email, (written) => ({ ...written, text: 'Half an e-mail' })),
        ),
      );
      yield* state.update((main) => ({
        ...main,
        invitationForm: [{ email: 'half@' }],
        editedNames: new Map([[room.to, { lastName: 'Half' }]]),
        navigationState: [
          ...([{ __tpe: 'Team' }, { __tpe: 'InviteUsers' }, userEdit, composer, withoutDraft] as const),
          ...conversations.map(openedByNotification),
          { __tpe: 'GroupSingle', roomId: leftRoom.room },
          { __tpe: 'Settings' },
        ],
      }));

      yield* TestClock.adjust('1 second');
      yield* until(() => expect(localStorage.getItem(`writing/${userId}`)).toContain('Half an e-mail'));
      const again = yield* startPhone('ann', { beside: ann.server });
      expect(yield* reopened(again)).toEqual([{ __tpe: 'InviteUsers' }, userEdit, composer, ...conversations]);
      expect(inputs(again)).toEqual({
        chats: [['Rude\nHalf a message'], ['Half a goodbye']],
        comments: [['Half a comment']],
        customers: ['Half an answer'],
        note: 'Half a note',
        name: 'Half a name',
        email: [['Half an e-mail', undefined]],
        invitations: [{ email: 'half@' }],
        names: [{ lastName: 'Half' }],
      });
    }),
  ));

test('saves the latest text when the app goes to the background, and restores whatever is still readable', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const ann = yield* startPhone('ann', { fresh: true });
      const { userId, comments, resumeWriting } = ann.session;
      const key = `writing/${userId}`;
      const query = { query: TaskQuerySyntax.empty, count: 3 };
      const [first, second, third] = (yield* ann.routing.task.queryTasks(undefined, query)).result;
      yield* resumeWriting;
      yield* comments.saveDraft(first!.id, 'Half a comment');
      yield* comments.saveDraft(second!.id, 'Another one');
      yield* comments.saveDraft(third!.id, 'Much too long. '.repeat(50_000));
      const visibility = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
      document.dispatchEvent(new Event('visibilitychange'));
      yield* until(() => expect(localStorage.getItem(key)).toContain('Another one'));
      yield* comments.saveDraft(second!.id, 'Another two'); // Android stops timers in the background
      yield* until(() => expect(localStorage.getItem(key)).toContain('Another two'));
      visibility.mockRestore();

      const kept = JSON.parse(localStorage.getItem(key)!);
      const damaged = { ...kept, chats: 5, contacts: [{}], comments: { ...kept.comments, [first!.id]: { draft: 1 } } };
      localStorage.setItem(
        key,
        JSON.stringify(change({ ...damaged, screens: [null, composer] }, { forms: undefined })),
      );
      const again = yield* startPhone('ann', { beside: ann.server });
      expect(yield* reopened(again)).toEqual([]); // the composer has no unsent content
      expect(inputs(again)).toMatchObject({ chats: [], comments: [['Another two']] });
    }),
  ));

test('lets the user sign in even if the saved content cannot be read', () =>
  runWithTestClock(
    Effect.gen(function* () {
      vi.spyOn(LocalStorageRuntime, 'loadDrafts').mockReturnValueOnce(Effect.die(new Error('Broken')));
      expect(inputs(yield* startPhone('ann', { fresh: true })).comments).toEqual([]);
    }),
  ));

test('keeps saved content that the device could not read when the app started', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const ann = yield* startPhone('ann', { fresh: true });
      const invite = ({ session }: Phone, email: string) =>
        Effect.gen(function* () {
          yield* session.resumeWriting;
          yield* session.state.part('invitationForm').set([{ email }]);
          yield* TestClock.adjust('1 second');
          yield* until(() => expect(localStorage.getItem(`writing/${session.userId}`)).toContain(email));
        });
      yield* invite(ann, 'first@');
      const read = vi.spyOn(Storage.prototype, 'getItem').mockImplementation(() => {
        throw new Error('Disk full');
      });
      const again = yield* startPhone('ann', { beside: ann.server });
      read.mockRestore();
      for (const typed of ['sec', 'second@']) yield* invite(again, typed);
      yield* again.session.state.part('invitationForm').set([]);
      expect(yield* loadUnsentKinds(again.session.runtime)).toEqual(['invitations']); // logging out would delete them
      const { invitations } = inputs(yield* startPhone('ann', { beside: ann.server }));
      expect(invitations).toEqual([{ email: 'first@' }, { email: 'second@' }]);
    }),
  ));

test('keeps what a user has written if a colleague signs in next, whose unfinished upload goes on', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const ann = yield* startPhone('ann', { fresh: true });
      const { userId, state, resumeWriting, signOut } = ann.session;
      yield* resumeWriting;
      const people = { ...ContactQuerySyntax.empty, fullText: 'whitfield' };
      const [contact] = (yield* ann.routing.addressBook.queryContacts(ccId, { query: people, count: 1 })).result;
      const { notes } = (yield* ann.addressBook.openContact(ccId, contact!.id))!;
      yield* notes.change((now) => ({ ...now, draft: 'Half a note' }));
      const petr = [...state.now().userAuxTeam.users.values()].find(({ firstName }) => firstName === 'Petr')!;
      const picked = { fileName: 'plan.txt', type: 'text/plain', uri: '/plan.txt', fileSize: 4 };
      const file = { ...picked, id: yield* getIdNow, path: '/file', about: 'Plans' };
      localStorage.setItem(`writing/${petr.id}`, JSON.stringify({ outgoingFiles: [file] }));
      yield* signOut;
      const { state: next } = yield* ann.startSessionAs('petr');
      expect(next.now().outgoingFiles).toMatchObject([{ fileName: 'plan.txt' }]);
      const kept = localStorage.getItem(`writing/${userId}`);
      expect(kept).toContain('Half a note');
      expect(kept).not.toContain('plan.txt'); // otherwise Ann would send it, too
    }),
  ));

test('does not duplicate delivered content if the app was terminated before the response arrived', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const ann = yield* startPhone('ann', { fresh: true });
      const { userId, state, comments, openTasks, resumeWriting, run } = ann.session;
      yield* resumeWriting;
      const { task: tasks, addressBook: contacts } = ann.routing;
      const query = { ...TaskQuerySyntax.empty, fullText: 'order 4802' };
      const [task] = (yield* tasks.queryTasks(undefined, { query, count: 1 })).result;
      const { id: taskId, workspaceId } = task!;
      yield* openTasks.open(taskId, workspaceId);
      yield* openTasks.refresh(taskId);
      const contactId = yield* ann.addressBook.newContact(ccId);
      const ops = (yield* ann.addressBook.contactOps(ccId, contactId))!;
      yield* ops.modifyEditState((edit) => EditState.asPerson({ ...edit, nameText: 'Otto Kaplan' }));
      yield* Effect.promise(ann.server.cutSockets); // so that no push message can tell the app what has arrived
      yield* until(() => expect(state.now()).not.toHaveProperty('connectionId'));
      const people = { ...ContactQuerySyntax.empty, fullText: 'whitfield' };
      const [sarah] = (yield* contacts.queryContacts(ccId, { query: people, count: 1 })).result;
      const { notes } = (yield* ann.addressBook.openContact(ccId, sarah!.id))!;
      const { setInput, send } = yield* ann.messenger.openConversation(toMessengerTask(task!)!);
      yield* ann.simulateFault({ path: '/comment$|contact/create|/note/|/send$', fault: 'never', times: 4 });
      yield* Effect.andThen(setInput('Done as well.'), send);
      yield* run(comments.send(taskId, 'Done.'), 'Failed to comment');
      const textContent = { content: 'Done too.', isPrivate: false };
      yield* notes.createNote({ __tpe: 'TextNote', textContent, hashTags: new Set() });
      yield* run(ann.addressBook.createContact(ccId, contactId), 'Failed to make a contact');

      const said = Effect.map(tasks.commentHistory(workspaceId, taskId, undefined, 9), (all) =>
        all.filter(({ content }) => 'content' in content && content.content === 'Done.'),
      );
      const noted = Effect.map(contacts.noteHistory(sarah!.id, ccId, { query: {}, count: 50 }), ({ result }) =>
        result.filter(({ content }) => NoteContentSyntax.textOf(content) === 'Done too.'),
      );
      const { chatRoom } = toMessengerTask(task!)!.messengerChat;
      const told = Effect.map(
        ann.routing.messenger.queryMessages(chatRoom, { query: { __tpe: 'PagedQuery', newer: false }, count: 50 }),
        ({ result }) => result.filter(({ messageText }) => messageText === 'Done as well.'),
      );
      const kaplan = { query: { ...ContactQuerySyntax.empty, fullText: 'kaplan' }, count: 9 };
      const made = Effect.map(contacts.queryContacts(ccId, kaplan), ({ result }) => result);
      const areThere = Effect.gen(function* () {
        const all = [yield* said, yield* noted, yield* told, yield* made];
        expect(all.map(({ length }) => length)).toEqual([1, 1, 1, 1]);
      });
      yield* until(() => Effect.runPromise(areThere));
      yield* until(() =>
        expect(localStorage.getItem(`writing/${userId}`)).toMatch(/Done\..*Done as well\..*Done too\./),
      );

      const again = yield* startPhone('ann', { beside: ann.server });
      yield* until(() =>
        expect([inputs(again).comments, inputs(again).customers, again.addressBook.getUnsavedInput().length]).toEqual([
          [],
          [],
          1,
        ]),
      );
      const [contact] = yield* made;
      expect(yield* again.addressBook.createContact(ccId, contactId)).toBe(contact!.id);
      yield* areThere;
    }),
  ));

test('when another window closes, sends its pending messages and keeps its drafts', () =>
  runWithTestClock(
    Effect.gen(function* () {
      const ann = yield* startPhone('ann', { fresh: true });
      const { userId, resumeWriting, state } = ann.session;
      const { task: tasks, addressBook: contacts, messaging } = ann.routing;
      const query = { ...TaskQuerySyntax.empty, fullText: 'order 4802' };
      const [task] = (yield* tasks.queryTasks(undefined, { query, count: 1 })).result;
      const people = { ...ContactQuerySyntax.empty, fullText: 'whitfield' };
      const [contact] = (yield* contacts.queryContacts(ccId, { query: people, count: 1 })).result;
      const to = [...state.now().userAuxTeam.users.keys()].find((id) => id !== userId)!;
      const room = { __tpe: 'UserPrivateRoom', from: userId, to } as const;

      const textContent = { content: 'Done.', isPrivate: false };
      const content = { __tpe: 'ClientTextContent', ...textContent } as const;
      const note = { __tpe: 'TextNote', textContent, hashTags: new Set<never>() } as const;
      const id = (yield* getIdNow) as Id;
      const { id: taskId, workspaceId } = task!;
      const written = {
        pending: [{ id, content, ...(workspaceId && { workspaceId }) }],
        draft: 'Half a thought',
        takenBack: [],
      };
      const empty = UnsentContent.read({}) as UnsentContent;
      const writing: UnsentContent = {
        ...empty,
        comments: new Map([[taskId, written]]),
        conversations: new Map([[taskId, written]]),
        contacts: [
          { abId: ccId, contact: contact!, notes: { ...written, pending: [{ id, content: note }], edits: new Map() } },
        ],
      };
      const place = `writing/${userId}/another`;
      const texts = [writing, { ...empty, chats: [{ ...written, room }] }].map((one) =>
        JSON.stringify(UnsentContent.write(one)),
      );
      localStorage.setItem(place, texts.join('\n'));
      let close = () => {};
      const open = new Promise<void>((resolve) => {
        close = resolve;
      });
      void navigator.locks.request(place, () => open);
      yield* resumeWriting;
      expect(localStorage.getItem(place)).toContain('Done.');
      close();

      const said = Effect.gen(function* () {
        const notes = yield* contacts.noteHistory(contact!.id, ccId, { query: {}, count: 1 });
        const all = [
          ...(yield* messaging.history(room, undefined, 1)),
          ...(yield* tasks.commentHistory(workspaceId, taskId, undefined, 1)),
          ...notes.result,
        ];
        const { chatRoom } = toMessengerTask(task!)!.messengerChat;
        const newest = { query: { __tpe: 'PagedQuery', newer: false }, count: 1 } as const;
        const { result } = yield* ann.routing.messenger.queryMessages(chatRoom, newest);
        return [...all.map((one) => one.content), result[0]?.messageText];
      });
      yield* Effect.repeat(Effect.andThen(TestClock.adjust('5 seconds'), said), {
        until: (all) => isDeepEqual(all, [content, content, note, 'Done.']),
      });
      yield* until(() => expect(localStorage.getItem(place)).not.toContain('Done.'));
      const rest = UnsentContent.read(JSON.parse(localStorage.getItem(place)!)) as UnsentContent;
      const { chats, comments, conversations } = rest;
      const notes = rest.contacts.map((one) => one.notes);
      expect([chats, [...comments.values()], [...conversations.values()], notes]).toMatchObject(
        Array(4).fill([{ pending: [], draft: 'Half a thought' }]),
      );
    }),
  ));
