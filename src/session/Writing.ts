import { array, type Codec, json, map, record, type Type, text } from '../core/Codec';
import { change, keep } from '../core/change';
import { ClientRoomMessageId } from '../messages/messaging/ClientRoomMessage';
import { RoomId } from '../messages/messaging/RoomId';
import { chatId } from '../messages/messaging/RoomIdSyntax';
import { ClientMessageContent } from '../messages/shared/ClientMessageContent';
import { TaskId, type UserId } from '../messages/shared/Ids';
import { WrittenOnContact } from '../services/addressbook/ContactData';
import { WrittenToCustomer } from '../services/messenger/MessengerState';
import { ComposerId, type Route } from '../services/navigation/Route';
import type { ChatState } from './ChatState';
import * as ChatStateSyntax from './ChatStateSyntax';
import { type CommentsState, noComments, WrittenComments } from './CommentsState';
import * as CommentsStateSyntax from './CommentsStateSyntax';
import { Composer } from './Composer';
import * as EmailStateSyntax from './EmailStateSyntax';
import type { MainScreenState } from './MainScreenState';
import type { SessionContext } from './SessionContext';
import { TaskFormState } from './TaskFormState';
import * as TaskFormSyntax from './TaskFormSyntax';

const WrittenChat = record('WrittenChat', {
  room: RoomId,
  pending: array(record('PendingMessage', { id: ClientRoomMessageId, content: ClientMessageContent })),
  draft: text,
});

/** What a user has written and not sent, as the phone keeps it. */
export const Writing = record('Writing', {
  chats: array(WrittenChat),
  comments: map(TaskId, WrittenComments),
  composers: map(ComposerId, Composer),
  forms: map(TaskId, TaskFormState),
  conversations: map(TaskId, WrittenToCustomer),
  contacts: array(WrittenOnContact),
  /** The screens of forms, and those of what they are about. */
  screens: array(json as unknown as Codec<Route>),
});
export type Writing = Type<typeof Writing>;

/** Another value under each key, or none. */
const mapValues = <K, A, B>(all: ReadonlyMap<K, A>, by: (value: A) => B | undefined): ReadonlyMap<K, B> =>
  new Map(
    [...all].flatMap(([key, value]) => {
      const next = by(value);
      return next === undefined ? [] : [[key, next] as const];
    }),
  );

/** What a form can be about. */
const topics = new Set<Route['__tpe']>(['ContactSingle', 'TaskDetail', 'EmailDetail']);

export const writingIn = ({ state, runtime }: Pick<SessionContext, 'state' | 'runtime'>): Writing => {
  const { messaging, tasks, email, navigationState } = state.now();
  const contacts = runtime.addressBook.written();
  const composers = keep(email.composers, EmailStateSyntax.isChanged);
  const forms = keep(tasks.forms, TaskFormSyntax.isChanged);
  const isForm = (route: Route) => {
    switch (route.__tpe) {
      case 'NewEmail':
        return composers.has(route.composerId);
      case 'TaskAdd':
      case 'TaskEdit':
        return forms.has(route.taskId);
      case 'ContactAdd':
      case 'ContactSingle':
        return contacts.some(({ edit, contact }) => edit && contact.id === route.contactId);
      default:
        return false;
    }
  };
  return {
    chats: [...messaging.chats.values()].flatMap((chat) => ChatStateSyntax.left(chat) ?? []),
    comments: mapValues(tasks.comments, CommentsStateSyntax.left),
    conversations: runtime.messenger.written(),
    contacts,
    composers,
    forms,
    screens: navigationState
      .slice(0, 1 + navigationState.map(isForm).lastIndexOf(true))
      .filter((route) => topics.has(route.__tpe) || isForm(route)),
  };
};

/** For a user who has only gone offline: what is on its way goes on by itself. */
export const withoutSending = (writing: Writing): Writing => ({
  ...writing,
  comments: mapValues(writing.comments, (held) => ({ ...held, sending: [] })),
});

/** Nobody knows what became of a text that was on its way. It returns to the input. */
const commentsOf = (written: Type<typeof WrittenComments>): CommentsState =>
  written.sending.reduce(
    (held, { id, isFile }) => (isFile ? CommentsStateSyntax.sent : CommentsStateSyntax.sendFailed)(held, id),
    { ...noComments, ...written },
  );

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
      comments: mapValues(writing.comments, commentsOf),
      forms: mapValues(writing.forms, (form) => change(form, { progress: undefined })),
    }),
    email: change(state.email, { composers: mapValues(writing.composers, composerOf) }),
  });
  return { state: resumed, interrupted: writing.screens };
};
