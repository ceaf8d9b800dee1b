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
} from '../core/Codec';
import { change, keep, mapValues } from '../core/change';
import { JsonFailure } from '../core/JsonFailure';
import { Logger } from '../core/Logger';
import { RequestFailure } from '../core/RequestFailure';
import { ClientRoomMessageId } from '../messages/messaging/ClientRoomMessage';
import { RoomId } from '../messages/messaging/RoomId';
import { chatId } from '../messages/messaging/RoomIdSyntax';
import { ClientMessageContent } from '../messages/shared/ClientMessageContent';
import { TaskId, UserId } from '../messages/shared/Ids';
import { WrittenOnContact } from '../services/addressbook/ContactData';
import { OutgoingFile } from '../services/files/OutgoingFiles';
import { WrittenToCustomer } from '../services/messenger/MessengerState';
import { ComposerId, type NavigationState, type Route } from '../services/navigation/Route';
import type { ChatState } from './ChatState';
import * as ChatStateSyntax from './ChatStateSyntax';
import { noComments, WrittenComments } from './CommentsState';
import * as CommentsStateSyntax from './CommentsStateSyntax';
import { Composer } from './Composer';
import { EditedNames } from './EditedNames';
import * as EmailStateSyntax from './EmailStateSyntax';
import * as InvitationFormSyntax from './InvitationFormSyntax';
import type { MainScreenState } from './MainScreenState';
import type { SessionContext } from './SessionContext';
import { TaskFormState } from './TaskFormState';
import * as TaskFormSyntax from './TaskFormSyntax';

const PendingMessage = record('PendingMessage', {
  id: ClientRoomMessageId,
  content: ClientMessageContent,
  refusal: optional(RequestFailure),
});
const WrittenChat = record('WrittenChat', { room: RoomId, pending: array(PendingMessage), draft: text });

/** In letters. Phones can hold longer values than they can read again. */
const longest = 500_000;
const fits = (json: unknown) => JSON.stringify(json).length <= longest;

/** Keeps the entries that pass, each as a collection of its own. */
const filterEach = (json: unknown, passes: (one: unknown) => boolean) =>
  Array.isArray(json)
    ? json.filter((one) => one !== null && passes([one]))
    : Object.fromEntries(Object.entries<Json>(Object(json)).filter(([key, one]) => passes({ [key]: one })));

/** What is too long, or cannot be read any more after an update of the app, takes nothing else along. */
const eachAlone = <A>(all: Codec<A>, none: A) => {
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
  return withDefault(makeCodec(all.typeName, read, write), none);
};

/** What a user has written and not sent, as the phone keeps it. */
export const Writing = record('Writing', {
  chats: eachAlone(array(WrittenChat), []),
  comments: eachAlone(map(TaskId, WrittenComments), new Map()),
  composers: eachAlone(map(ComposerId, Composer), new Map()),
  forms: eachAlone(map(TaskId, TaskFormState), new Map()),
  conversations: eachAlone(map(TaskId, WrittenToCustomer), new Map()),
  contacts: eachAlone(array(WrittenOnContact), []),
  outgoingFiles: eachAlone(array(OutgoingFile), []),
  invitations: eachAlone(array(record('Invitation', { email: text, id: optional(UserId) })), []),
  names: eachAlone(map(UserId, EditedNames), new Map()),
  /** The screens of forms, and those of what they are about. */
  screens: eachAlone(array(json as unknown as Codec<Route>), []),
});
export type Writing = Type<typeof Writing>;

/** The kinds of what can be written: all but the screens. */
export type WrittenKind = Exclude<keyof Writing, 'screens'>;
export const kindsIn = ({ screens: _, ...written }: Writing) =>
  (Object.keys(written) as WrittenKind[]).filter((kind) => [...written[kind]].length > 0);

/** What a form can be about. */
const topics = new Set<Route['__tpe']>(['ContactSingle', 'TaskDetail', 'EmailDetail']);

/** Those of the screens that are to open again with what was written there, and what lies below them. */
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

export const writingIn = ({ state, runtime }: Pick<SessionContext, 'state' | 'runtime'>): Writing => {
  const { messaging, tasks, email, invitationForm, editedNames, navigationState } = state.now();
  const written = {
    chats: [...messaging.chats.values()].flatMap((chat) => ChatStateSyntax.left(chat) ?? []),
    comments: mapValues(tasks.comments, CommentsStateSyntax.left),
    composers: keep(email.composers, EmailStateSyntax.isChanged),
    forms: keep(tasks.forms, TaskFormSyntax.isChanged),
    conversations: runtime.messenger.written(),
    contacts: runtime.addressBook.written(),
    outgoingFiles: runtime.outgoingFiles.now(),
    invitations: InvitationFormSyntax.isChanged(invitationForm) ? invitationForm : [],
    names: editedNames,
  };
  return { ...written, screens: screensOf(written, navigationState) };
};

/** An e-mail that was being sent when the app ended may have arrived. */
const composerOf = (composer: Composer): Composer => {
  const { delivery } = composer;
  const unanswered = delivery && 'unanswered' in delivery ? delivery.unanswered : undefined;
  return change(composer, { delivery: unanswered && { __tpe: 'Doubtful', unanswered } });
};

/** The state of a session that begins with it, and the screens to open then. */
export const resume = (state: MainScreenState, writing: Writing, userId: UserId) => {
  const chats = writing.chats.map(({ room, pending, draft }) => {
    const chat: ChatState = { ...ChatStateSyntax.open(undefined, room), pending, draft };
    return [chatId(room, userId), chat] as const;
  });
  const resumed = change(state, {
    messaging: change(state.messaging, { chats: new Map(chats) }),
    tasks: change(state.tasks, {
      comments: mapValues(writing.comments, (written) => ({ ...noComments, ...written })),
      forms: mapValues(writing.forms, (form) => change(form, { progress: undefined })),
    }),
    invitationForm: writing.invitations.length > 0 ? writing.invitations : state.invitationForm,
    editedNames: writing.names,
    email: change(state.email, { composers: mapValues(writing.composers, composerOf) }),
  });
  return { state: resumed, interrupted: screensOf(writing, writing.screens) };
};
