import {
  array,
  type Codec,
  type Json,
  json,
  makeCodec,
  map,
  optional,
  record,
  type Type,
  text,
  withDefault,
} from '../../core/Codec';
import { change, changeIn, keep, mapValues } from '../../core/change';
import { JsonFailure } from '../../core/JsonFailure';
import { Logger } from '../../core/Logger';
import { Effect } from '../../effect';
import { RoomId } from '../../messages/messaging/RoomId';
import * as RoomIdSyntax from '../../messages/messaging/RoomIdSyntax';
import { ClientMessageContent } from '../../messages/shared/ClientMessageContent';
import { TaskId, UserId } from '../../messages/shared/Ids';
import { isWritten } from '../../services/addressbook/ClientNotes';
import { contactKey, WrittenOnContact } from '../../services/addressbook/ContactData';
import { OutgoingFile } from '../../services/files/OutgoingFiles';
import type { MobileRuntime } from '../../services/MobileRuntime';
import { WrittenToCustomer } from '../../services/messenger/MessengerState';
import { ComposerId, type NavigationState, type Route } from '../../services/navigation/Route';
import { nothingWritten, type Written, writtenFields } from '../../services/outbox/Written';
import * as WrittenSyntax from '../../services/outbox/WrittenSyntax';
import * as ChatStateSyntax from '../chat/ChatStateSyntax';
import { Composer } from '../email/Composer';
import * as EmailStateSyntax from '../email/EmailStateSyntax';
import type { MainScreenState } from '../MainScreenState';
import type { PushWorkers } from '../push/PushRow';
import type { SessionContext } from '../SessionContext';
import { noComments, WrittenComments } from '../task/CommentsState';
import { TaskFormState } from '../task/TaskFormState';
import * as TaskFormSyntax from '../task/TaskFormSyntax';
import { EditedNames } from '../team/EditedNames';
import type { Invitation } from '../team/InvitationForm';
import * as InvitationFormSyntax from '../team/InvitationFormSyntax';

const WrittenChat = record('WrittenChat', { room: RoomId, ...writtenFields(ClientMessageContent) });

/** Merges two values written in the same place: joins texts, lists and maps, and otherwise takes the later value. */
const follows = (a: unknown, b: unknown) => {
  if (typeof a === 'string' && typeof b === 'string') return [...new Set([a, b])].filter(Boolean).join('\n');
  if (a instanceof Map && b instanceof Map) return new Map([...a, ...b]);
  return Array.isArray(a) && Array.isArray(b) ? [...a, ...b] : (b ?? a);
};
const joinFields = <V extends object>(a: V | undefined, b: V): V => {
  const [before, next] = [Object(a), Object(b)];
  const fields = Object.keys({ ...before, ...next }).map((field) => [field, follows(before[field], next[field])]);
  return Object.fromEntries(fields);
};
const joinPlaces = <K, V extends object>(
  entries: readonly (readonly [K, V])[],
  join: (before: V | undefined, next: V) => V = joinFields,
) => entries.reduce((joined, [place, texts]) => joined.set(place, join(joined.get(place), texts)), new Map<K, V>());

const joinTexts = <K, V extends object>(all: readonly ReadonlyMap<K, V>[]) =>
  joinPlaces(all.flatMap((one) => [...one]));
const joinChats = (all: readonly (readonly Type<typeof WrittenChat>[])[]) => [
  ...joinPlaces(all.flat().map((chat) => [JSON.stringify(chat.room), chat])).values(),
];
const joinContacts = (all: readonly (readonly WrittenOnContact[])[]) => {
  const contacts = all.flat().map((one) => [contactKey(one.abId, one.contact.id), one] as const);
  const joined = joinPlaces(contacts, (before, next) => ({
    ...joinFields(before, next),
    notes: joinFields(before?.notes, next.notes),
  }));
  return [...joined.values()];
};
/** Merges forms by id. If a form was open in several windows, the last window wins. */
const oneOfEach = <K, V>(all: readonly ReadonlyMap<K, V>[]) => new Map(all.flatMap((one) => [...one]));
const inARow = <A>(all: readonly (readonly A[])[]) => all.flat();

/** Maximum length of an entry, in characters. Phones can store longer values, but cannot read them back. */
const longest = 500_000;
const fits = (json: unknown) => JSON.stringify(json).length <= longest;

/**
 * Keeps the entries of a JSON array or object that pass. Each entry is tested as a collection of one, so that a
 * collection's codec can read it.
 */
const filterEach = (json: unknown, passes: (one: unknown) => boolean) =>
  Array.isArray(json)
    ? json.filter((one) => one !== null && passes([one]))
    : Object.fromEntries(Object.entries<Json>(Object(json)).filter(([key, one]) => passes({ [key]: one })));

/**
 * A field of `Writing`, with a function that merges the values of several browser windows. An entry that is too long,
 * or that an updated app can no longer read, is dropped without affecting the others.
 */
const kind = <A>(all: Codec<A>, join: (windows: readonly A[]) => A) => {
  const none = join([]);
  const isReadable = (json: unknown) => {
    const value = all.read(json);
    if (value instanceof JsonFailure) Logger.warn('Something written before cannot be read', value);
    return !(value instanceof JsonFailure);
  };
  const read = (json: unknown) => {
    const value = all.read(filterEach(json, isReadable));
    return value instanceof JsonFailure ? none : value;
  };
  const write = (value: A) => {
    const json = all.write(value);
    return json instanceof JsonFailure ? json : filterEach(json, fits);
  };
  return { ...withDefault(makeCodec(all.typeName, read, write), none), join };
};

/** Everything that a user has written but not sent, as saved on the device. */
export const Writing = record('Writing', {
  chats: kind(array(WrittenChat), joinChats),
  comments: kind(map(TaskId, WrittenComments), joinTexts),
  composers: kind(map(ComposerId, Composer), oneOfEach),
  forms: kind(map(TaskId, TaskFormState), oneOfEach),
  conversations: kind(map(TaskId, WrittenToCustomer), joinTexts),
  contacts: kind(array(WrittenOnContact), joinContacts),
  outgoingFiles: kind(array(OutgoingFile), inARow),
  invitations: kind(array(record('Invitation', { email: text, id: optional(UserId) })), inARow),
  names: kind(map(UserId, EditedNames), oneOfEach),
  /** The routes to reopen: forms with unsent content, and the screens that these forms are about. */
  screens: kind(array(json as unknown as Codec<Route>), inARow),
});
export type Writing = Type<typeof Writing>;

/** The kinds of unsent content: all fields of `Writing` but `screens`. */
export type WrittenKind = Exclude<keyof Writing, 'screens'>;
export const kindsIn = ({ screens: _, ...written }: Writing) =>
  (Object.keys(written) as WrittenKind[]).filter((kind) => [...written[kind]].length > 0);

/** Merges the unsent content of several browser windows. */
export const join = (all: readonly Writing[]): Writing => {
  const fields = Object.entries(Writing.fields);
  const joined = fields.map(([name, { join }]) => [name, join(all.map((one) => one[name as never]))]);
  return Object.fromEntries(joined);
};

/** Screens that a form can be about. They are reopened below the form. */
const topics = new Set<Route['__tpe']>(['ContactSingle', 'TaskDetail', 'EmailDetail']);

/** Selects the screens to reopen: forms with unsent content, and the screens below that these forms are about. */
const screensOf = (written: Omit<Writing, 'screens'>, screens: NavigationState) => {
  const { contacts, composers, forms, invitations, names } = written;
  const isForm = (route: Route) => {
    switch (route.__tpe) {
      case 'InviteUsers':
        return invitations.length > 0;
      case 'UserEdit':
        return names.has(route.userId);
      case 'NewEmail':
        return composers.has(route.composerId);
      case 'TaskAdd':
      case 'TaskEdit':
        return forms.has(route.taskId);
      case 'ContactAdd':
      case 'ContactSingle':
        return contacts.some(
          ({ edit, contact: { id, merged } }) => edit && (id === route.contactId || merged.has(route.contactId)),
        );
      default:
        return false;
    }
  };
  return screens
    .slice(0, 1 + screens.map(isForm).lastIndexOf(true))
    .filter((route) => topics.has(route.__tpe) || isForm(route));
};

/** Collects everything that the user of a session has written but not sent. */
export const writingIn = ({ state, runtime }: Pick<SessionContext, 'state' | 'runtime'>): Writing => {
  const { messaging, tasks, email, invitationForm, editedNames, leftForms, navigationState } = state.now();
  const written = {
    chats: [...messaging.chats.values()].flatMap((chat) => ChatStateSyntax.whatToKeep(chat) ?? []),
    comments: mapValues(tasks.comments, WrittenSyntax.whatToKeep),
    composers: keep(email.composers, EmailStateSyntax.isChanged),
    forms: keep(tasks.forms, TaskFormSyntax.isChanged),
    conversations: runtime.messenger.written(),
    contacts: runtime.addressBook.written(),
    outgoingFiles: runtime.outgoingFiles.now(),
    invitations: InvitationFormSyntax.isChanged(invitationForm) ? invitationForm : [],
    names: editedNames,
  };
  return { ...written, screens: screensOf(written, [...leftForms, ...navigationState]) };
};

/** Restores a composer. If its e-mail was being sent when the app ended, the service may have received it. */
const composerOf = (composer: Composer): Composer => {
  const { delivery } = composer;
  const unanswered = delivery && 'unanswered' in delivery ? delivery.unanswered : undefined;
  return change(composer, { delivery: unanswered && { __tpe: 'Doubtful', unanswered } });
};

/** Moves refused texts back into the draft. Earlier releases saved them separately. */
const withRefused = <W extends Written>(written: W): W => {
  const apart = [
    ...written.pending.filter(({ refusal, content }) => refusal && content.__tpe === 'ClientTextContent'),
    ...written.takenBack.filter((copy) => !WrittenSyntax.isInDraft(written, copy)),
  ];
  const rest = WrittenSyntax.removeSeen(written, ...apart.map(({ id }) => id));
  return apart.reduce((joined, copy) => WrittenSyntax.returnToInput(joined, copy), rest);
};

/** Functions that restore each kind of unsent content, to the service that holds it or to the state. */
type GiveBack<Kinds extends WrittenKind, A, B> = {
  readonly [K in Kinds]: (to: A, written: Writing[K], userId: UserId) => B;
};
type KeptByService = 'conversations' | 'contacts' | 'outgoingFiles';

const toServices: GiveBack<KeptByService, MobileRuntime, Effect.Effect<void>> = {
  conversations: ({ messenger: { outbox } }, written) =>
    Effect.forEach(written, ([taskId, one]) => outbox.change(taskId, (conversation) => ({ ...conversation, ...one })), {
      discard: true,
    }),
  contacts: ({ addressBook }, written) => addressBook.giveBack(written),
  outgoingFiles: ({ outgoingFiles }, written) => Effect.forEach(written, outgoingFiles.send, { discard: true }),
};
const toState: GiveBack<Exclude<WrittenKind, KeptByService>, MainScreenState, MainScreenState> = {
  chats: (state, written, userId) => {
    const chats = written.map((chat) => {
      const chatState = withRefused({ ...ChatStateSyntax.open(undefined, chat.room), ...chat });
      return [RoomIdSyntax.chatId(chat.room, userId), chatState] as const;
    });
    return changeIn(state, 'messaging', (messaging) => change(messaging, { chats: new Map(chats) }));
  },
  comments: (state, written) => {
    const comments = mapValues(written, (one) => withRefused({ ...noComments, ...one }));
    return changeIn(state, 'tasks', (tasks) => change(tasks, { comments }));
  },
  composers: (state, written) =>
    changeIn(state, 'email', (email) => change(email, { composers: mapValues(written, composerOf) })),
  forms: (state, written) => {
    const forms = mapValues(written, (form) => change(form, { progress: undefined }));
    return changeIn(state, 'tasks', (tasks) => change(tasks, { forms }));
  },
  invitations: (state, written) => {
    const invitationForm = written.map((invitation) => change<Invitation>(invitation, { onItsWay: undefined }));
    return written.length > 0 ? change(state, { invitationForm }) : state;
  },
  names: (state, editedNames) => change(state, { editedNames }),
};
const kindsOf = <K extends WrittenKind>(table: Readonly<Record<K, unknown>>) => Object.keys(table) as K[];

/** Restores the unsent content that services hold. Needed only after a restart of the app, when they have lost it. */
export const giveBack = (runtime: MobileRuntime, writing: Writing, userId: UserId) =>
  Effect.forEach(kindsOf(toServices), (kind) => toServices[kind](runtime, writing[kind] as never, userId), {
    discard: true,
  });

/** Restores unsent content to the state of a new session, and finds the screens to reopen. */
export const resume = (state: MainScreenState, writing: Writing, userId: UserId) => ({
  state: kindsOf(toState).reduce((main, kind) => toState[kind](main, writing[kind] as never, userId), state),
  interrupted: screensOf(writing, writing.screens),
});

const onItsWay = <W extends Written>({ pending }: W): W['pending'] => pending.filter(({ refusal }) => !refusal);
const waiting = <W extends Written>(written: W): W => ({
  ...written,
  pending: written.pending.filter(({ refusal }) => refusal),
});

/** Sends what a closed browser window was sending. Resolves with the rest, such as drafts and refused messages. */
export const sendOn = ({ state, runtime, userId, chats, comments }: PushWorkers, left: Writing) =>
  Effect.gen(function* () {
    for (const chat of left.chats) {
      const copies = onItsWay(chat);
      if (copies.length === 0) continue;
      if (!state.now().messaging.chats.has(RoomIdSyntax.chatId(chat.room, userId))) yield* chats.open(chat.room);
      yield* chats.change(chat.room, (chatState) => WrittenSyntax.add(chatState, ...copies));
    }
    for (const [taskId, written] of left.comments) {
      yield* comments.change(taskId, (commentsState) => WrittenSyntax.add(commentsState, ...onItsWay(written)));
    }
    for (const [taskId, written] of left.conversations) {
      yield* runtime.messenger.outbox.change(taskId, (all) => WrittenSyntax.add(all, ...onItsWay(written)));
    }
    for (const { abId, contact, notes } of left.contacts) {
      const written = { ...nothingWritten, edits: new Map(), pending: onItsWay(notes) };
      if (written.pending.length > 0) yield* runtime.addressBook.giveBack([{ abId, contact, notes: written }]);
    }
    for (const file of left.outgoingFiles) yield* runtime.outgoingFiles.send(file);
    const rest: Writing = {
      ...left,
      chats: left.chats.map(waiting).filter(WrittenSyntax.whatToKeep),
      comments: keep(mapValues(left.comments, waiting), (written) => WrittenSyntax.whatToKeep(written) !== undefined),
      conversations: keep(mapValues(left.conversations, waiting), (one) => WrittenSyntax.whatToKeep(one) !== undefined),
      contacts: left.contacts
        .map((one) => ({ ...one, notes: waiting(one.notes) }))
        .filter(({ notes, edit }) => edit || isWritten(notes)),
      outgoingFiles: [],
    };
    return rest;
  });
