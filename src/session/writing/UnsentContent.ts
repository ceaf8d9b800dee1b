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
import { change, changeField, filterEntries, mapValues } from '../../core/change';
import { JsonFailure } from '../../core/JsonFailure';
import { Logger } from '../../core/Logger';
import { Effect } from '../../effect';
import { RoomId } from '../../messages/messaging/RoomId';
import * as RoomIdSyntax from '../../messages/messaging/RoomIdSyntax';
import { ClientMessageContent } from '../../messages/shared/ClientMessageContent';
import { TaskId, UserId } from '../../messages/shared/Ids';
import { hasUnsentNotes } from '../../services/addressbook/ClientNotes';
import { contactKey, UnsavedContactInput } from '../../services/addressbook/ContactData';
import { OutgoingFile } from '../../services/files/OutgoingFiles';
import type { MobileRuntime } from '../../services/MobileRuntime';
import { UnsentToCustomer } from '../../services/messenger/MessengerState';
import { ComposerId, type NavigationState, type Route } from '../../services/navigation/Route';
import { noUnsentMessages, type UnsentMessages, unsentMessageFields } from '../../services/outbox/UnsentMessages';
import * as UnsentMessagesSyntax from '../../services/outbox/UnsentMessagesSyntax';
import * as ChatStateSyntax from '../chat/ChatStateSyntax';
import { Composer } from '../email/Composer';
import * as EmailStateSyntax from '../email/EmailStateSyntax';
import type { MainScreenState } from '../MainScreenState';
import type { SessionParts } from '../push/PushRow';
import type { SessionContext } from '../SessionContext';
import { emptyComments, WrittenComments } from '../task/CommentsState';
import { TaskFormState } from '../task/TaskFormState';
import * as TaskFormSyntax from '../task/TaskFormSyntax';
import { EditedNames } from '../team/EditedNames';
import type { Invitation } from '../team/InvitationForm';
import * as InvitationFormSyntax from '../team/InvitationFormSyntax';

const WrittenChat = record('WrittenChat', { room: RoomId, ...unsentMessageFields(ClientMessageContent) });

/** Merges two values of the same field. Joins strings, lists and maps. For other values, returns the later one. */
const mergeValues = (a: unknown, b: unknown) => {
  if (typeof a === 'string' && typeof b === 'string') return [...new Set([a, b])].filter(Boolean).join('\n');
  if (a instanceof Map && b instanceof Map) return new Map([...a, ...b]);
  return Array.isArray(a) && Array.isArray(b) ? [...a, ...b] : (b ?? a);
};
const mergeFields = <V extends object>(a: V | undefined, b: V): V => {
  const [before, next] = [Object(a), Object(b)];
  const fields = Object.keys({ ...before, ...next }).map((field) => [field, mergeValues(before[field], next[field])]);
  return Object.fromEntries(fields);
};
const mergeByKey = <K, V extends object>(
  entries: readonly (readonly [K, V])[],
  join: (before: V | undefined, next: V) => V = mergeFields,
) => entries.reduce((joined, [place, texts]) => joined.set(place, join(joined.get(place), texts)), new Map<K, V>());

const mergeUnsentMaps = <K, V extends object>(all: readonly ReadonlyMap<K, V>[]) =>
  mergeByKey(all.flatMap((one) => [...one]));
const mergeChats = (all: readonly (readonly Type<typeof WrittenChat>[])[]) => [
  ...mergeByKey(all.flat().map((chat) => [JSON.stringify(chat.room), chat])).values(),
];
const mergeContacts = (all: readonly (readonly UnsavedContactInput[])[]) => {
  const contacts = all.flat().map((one) => [contactKey(one.abId, one.contact.id), one] as const);
  const joined = mergeByKey(contacts, (before, next) => ({
    ...mergeFields(before, next),
    notes: mergeFields(before?.notes, next.notes),
  }));
  return [...joined.values()];
};
/** Merges forms by id. If a form was open in several windows, the last window wins. */
const mergeForms = <K, V>(all: readonly ReadonlyMap<K, V>[]) => new Map(all.flatMap((one) => [...one]));
const flattenLists = <A>(all: readonly (readonly A[])[]) => all.flat();

/** Maximum length of an entry, in characters. Phones may store very long values, but then fail to read them back. */
const maxEntryLength = 500_000;
const isShortEnough = (json: unknown) => JSON.stringify(json).length <= maxEntryLength;

/**
 * Keeps the entries of a JSON array or object for which `passes` returns true. Each entry is passed in an array or
 * object of its own, so that `passes` can use the codec of the whole collection.
 */
const filterValues = (json: unknown, passes: (one: unknown) => boolean) =>
  Array.isArray(json)
    ? json.filter((one) => one !== null && passes([one]))
    : Object.fromEntries(Object.entries<Json>(Object(json)).filter(([key, one]) => passes({ [key]: one })));

/**
 * Defines a field of `UnsentContent`. `join` merges the field's values from several browser windows. An entry that is
 * too long, or that an updated app can no longer read, is dropped without affecting the other entries.
 */
const makeField = <A>(codec: Codec<A>, join: (windows: readonly A[]) => A) => {
  const none = join([]);
  const isReadable = (json: unknown) => {
    const value = codec.read(json);
    if (value instanceof JsonFailure) Logger.warn('Failed to read a saved draft', value);
    return !(value instanceof JsonFailure);
  };
  const read = (json: unknown) => {
    const value = codec.read(filterValues(json, isReadable));
    return value instanceof JsonFailure ? none : value;
  };
  const write = (value: A) => {
    const json = codec.write(value);
    return json instanceof JsonFailure ? json : filterValues(json, isShortEnough);
  };
  return { ...withDefault(makeCodec(codec.typeName, read, write), none), join };
};

/** Everything that a user has written but not sent, as saved on the device. */
export const UnsentContent = record('Writing', {
  chats: makeField(array(WrittenChat), mergeChats),
  comments: makeField(map(TaskId, WrittenComments), mergeUnsentMaps),
  composers: makeField(map(ComposerId, Composer), mergeForms),
  forms: makeField(map(TaskId, TaskFormState), mergeForms),
  conversations: makeField(map(TaskId, UnsentToCustomer), mergeUnsentMaps),
  contacts: makeField(array(UnsavedContactInput), mergeContacts),
  outgoingFiles: makeField(array(OutgoingFile), flattenLists),
  invitations: makeField(array(record('Invitation', { email: text, id: optional(UserId) })), flattenLists),
  names: makeField(map(UserId, EditedNames), mergeForms),
  /** The routes to reopen after a restart. */
  screens: makeField(array(json as unknown as Codec<Route>), flattenLists),
});
export type UnsentContent = Type<typeof UnsentContent>;

/** The kinds of unsent content: all fields of `UnsentContent` except `screens`. */
export type UnsentContentKind = Exclude<keyof UnsentContent, 'screens'>;
export const findUnsentKinds = ({ screens: _, ...written }: UnsentContent) =>
  (Object.keys(written) as UnsentContentKind[]).filter((kind) => [...written[kind]].length > 0);

/** Merges the unsent content of several browser windows. */
export const mergeUnsentContent = (all: readonly UnsentContent[]): UnsentContent => {
  const fields = Object.entries(UnsentContent.fields);
  const joined = fields.map(([name, { join }]) => [name, join(all.map((one) => one[name as never]))]);
  return Object.fromEntries(joined);
};

/** Screens that are reopened if they were below unsent text, which is usually about their content. */
const topicScreens = new Set<Route['__tpe']>(['ContactSingle', 'TaskDetail', 'EmailDetail']);

/** With a `messageId`, a task that is not loaded yet would open as an e-mail, even if it is a chat with a customer. */
const withoutMessageId = (route: Route): Route =>
  route.__tpe === 'TaskDetail' ? change(route, { messageId: undefined }) : route;

/**
 * Selects the screens to reopen: forms and conversations with unsent text, and the contacts, tasks and e-mails below
 * them.
 */
const selectScreensToReopen = (written: Omit<UnsentContent, 'screens'>, screens: NavigationState, me: UserId) => {
  const { chats, comments, contacts, composers, conversations, forms, invitations, names } = written;
  const hasChatDraft = (chatId: RoomIdSyntax.ChatId) =>
    chats.some(({ room, draft }) => draft !== '' && RoomIdSyntax.toChatId(room, me) === chatId);
  const hasUnsentText = (route: Route) => {
    switch (route.__tpe) {
      case 'GroupSingle':
        return hasChatDraft(route.roomId);
      case 'UserSingle':
        return hasChatDraft(route.userId);
      case 'TaskComments':
        return Boolean(comments.get(route.taskId)?.draft);
      case 'MessengerChat':
        return Boolean(conversations.get(route.taskId)?.draft);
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
    .slice(0, 1 + screens.map(hasUnsentText).lastIndexOf(true))
    .filter((route) => topicScreens.has(route.__tpe) || hasUnsentText(route))
    .map(withoutMessageId);
};

/** Collects everything that the user of a session has written but not sent. */
export const collectUnsentContent = ({
  state,
  runtime,
  userId,
}: Pick<SessionContext, 'state' | 'runtime' | 'userId'>): UnsentContent => {
  const { messaging, tasks, email, invitationForm, editedNames, closedForms, navigationState } = state.now();
  const written = {
    chats: [...messaging.chats.values()].flatMap((chat) => ChatStateSyntax.keepUnsentMessages(chat) ?? []),
    comments: mapValues(tasks.comments, UnsentMessagesSyntax.selectUnsentMessages),
    composers: filterEntries(email.composers, EmailStateSyntax.hasUnsentChanges),
    forms: filterEntries(tasks.forms, TaskFormSyntax.hasUnsavedChanges),
    conversations: runtime.messenger.getUnsentTexts(),
    contacts: runtime.addressBook.getUnsavedInput(),
    outgoingFiles: runtime.outgoingFiles.now(),
    invitations: InvitationFormSyntax.isChanged(invitationForm) ? invitationForm : [],
    names: editedNames,
  };
  return { ...written, screens: selectScreensToReopen(written, [...closedForms, ...navigationState], userId) };
};

/** Restores a composer. An e-mail whose request got no response becomes `Doubtful`: the service may have sent it. */
const restoreComposer = (composer: Composer): Composer => {
  const { delivery } = composer;
  const unanswered = delivery && 'unanswered' in delivery ? delivery.unanswered : undefined;
  return change(composer, { delivery: unanswered && { __tpe: 'Doubtful', unanswered } });
};

/** Moves the texts of refused messages back into the draft. Earlier releases saved these texts separately. */
const moveRefusedToDraft = <W extends UnsentMessages>(written: W): W => {
  const apart = [
    ...written.pending.filter(({ refusal, content }) => refusal && content.__tpe === 'ClientTextContent'),
    ...written.takenBack.filter((copy) => !UnsentMessagesSyntax.isInDraft(written, copy)),
  ];
  const rest = UnsentMessagesSyntax.removeMessages(written, ...apart.map(({ id }) => id));
  return apart.reduce((joined, copy) => UnsentMessagesSyntax.returnToInput(joined, copy), rest);
};

/** For each kind of unsent content, a function that restores it, either in a service or in the state. */
type Restorers<Kinds extends UnsentContentKind, A, B> = {
  readonly [K in Kinds]: (to: A, written: UnsentContent[K], userId: UserId) => B;
};
type KeptByService = 'conversations' | 'contacts' | 'outgoingFiles';

const serviceRestorers: Restorers<KeptByService, MobileRuntime, Effect.Effect<void>> = {
  conversations: ({ messenger: { outbox } }, written) =>
    Effect.forEach(written, ([taskId, one]) => outbox.change(taskId, (conversation) => ({ ...conversation, ...one })), {
      discard: true,
    }),
  contacts: ({ addressBook }, written) => addressBook.restoreUnsavedInput(written),
  outgoingFiles: ({ outgoingFiles }, written) => Effect.forEach(written, outgoingFiles.send, { discard: true }),
};
const stateRestorers: Restorers<Exclude<UnsentContentKind, KeptByService>, MainScreenState, MainScreenState> = {
  chats: (state, written, userId) => {
    const chats = written.map((chat) => {
      const chatState = moveRefusedToDraft({ ...ChatStateSyntax.open(undefined, chat.room), ...chat });
      return [RoomIdSyntax.toChatId(chat.room, userId), chatState] as const;
    });
    return changeField(state, 'messaging', (messaging) => change(messaging, { chats: new Map(chats) }));
  },
  comments: (state, written) => {
    const comments = mapValues(written, (one) => moveRefusedToDraft({ ...emptyComments, ...one }));
    return changeField(state, 'tasks', (tasks) => change(tasks, { comments }));
  },
  composers: (state, written) =>
    changeField(state, 'email', (email) => change(email, { composers: mapValues(written, restoreComposer) })),
  forms: (state, written) => {
    const forms = mapValues(written, (form) => change(form, { progress: undefined }));
    return changeField(state, 'tasks', (tasks) => change(tasks, { forms }));
  },
  invitations: (state, written) => {
    const invitationForm = written.map((invitation) => change<Invitation>(invitation, { isSending: undefined }));
    return written.length > 0 ? change(state, { invitationForm }) : state;
  },
  names: (state, editedNames) => change(state, { editedNames }),
};
const keysOf = <K extends UnsentContentKind>(table: Readonly<Record<K, unknown>>) => Object.keys(table) as K[];

/**
 * Restores the unsent content that services hold. Not needed when the user returns from offline mode, because the
 * services still have their content.
 */
export const restoreToServices = (runtime: MobileRuntime, writing: UnsentContent, userId: UserId) =>
  Effect.forEach(keysOf(serviceRestorers), (kind) => serviceRestorers[kind](runtime, writing[kind] as never, userId), {
    discard: true,
  });

/** Restores unsent content to the state of a new session, and finds the screens to reopen. */
export const restoreToState = (state: MainScreenState, writing: UnsentContent, userId: UserId) => ({
  state: keysOf(stateRestorers).reduce(
    (main, kind) => stateRestorers[kind](main, writing[kind] as never, userId),
    state,
  ),
  screensToReopen: selectScreensToReopen(writing, writing.screens, userId),
});

const selectUnrefused = <W extends UnsentMessages>({ pending }: W): W['pending'] =>
  pending.filter(({ refusal }) => !refusal);
const keepOnlyRefused = <W extends UnsentMessages>(written: W): W => ({
  ...written,
  pending: written.pending.filter(({ refusal }) => refusal),
});
const selectRefused = <W extends UnsentMessages>(written: W) =>
  UnsentMessagesSyntax.selectUnsentMessages(keepOnlyRefused(written));

/**
 * Starts sending the pending messages and files of a closed browser window. Resolves with the rest, such as drafts and
 * refused messages.
 */
export const sendPendingContent = ({ state, runtime, userId, chats, comments }: SessionParts, content: UnsentContent) =>
  Effect.gen(function* () {
    for (const chat of content.chats) {
      const copies = selectUnrefused(chat);
      if (copies.length === 0) continue;
      if (!state.now().messaging.chats.has(RoomIdSyntax.toChatId(chat.room, userId))) yield* chats.open(chat.room);
      yield* chats.change(chat.room, (chatState) => UnsentMessagesSyntax.queueMessages(chatState, ...copies));
    }
    for (const [taskId, written] of content.comments) {
      yield* comments.change(taskId, (commentsState) =>
        UnsentMessagesSyntax.queueMessages(commentsState, ...selectUnrefused(written)),
      );
    }
    for (const [taskId, written] of content.conversations) {
      yield* runtime.messenger.outbox.change(taskId, (all) =>
        UnsentMessagesSyntax.queueMessages(all, ...selectUnrefused(written)),
      );
    }
    for (const { abId, contact, notes } of content.contacts) {
      const written = { ...noUnsentMessages, edits: new Map(), pending: selectUnrefused(notes) };
      if (written.pending.length > 0)
        yield* runtime.addressBook.restoreUnsavedInput([{ abId, contact, notes: written }]);
    }
    for (const file of content.outgoingFiles) yield* runtime.outgoingFiles.send(file);
    const rest: UnsentContent = {
      ...content,
      chats: content.chats.map(keepOnlyRefused).filter(UnsentMessagesSyntax.selectUnsentMessages),
      comments: mapValues(content.comments, (one) => selectRefused(moveRefusedToDraft(one))),
      conversations: mapValues(content.conversations, selectRefused),
      contacts: content.contacts
        .map((one) => ({ ...one, notes: keepOnlyRefused(one.notes) }))
        .filter(({ notes, edit }) => edit || hasUnsentNotes(notes)),
      outgoingFiles: [],
    };
    return rest;
  });
