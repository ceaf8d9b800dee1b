import { follow, type Source } from '../../core/SourceRef';
import { Effect } from '../../effect';
import { isPrivate } from '../../messages/messaging/RoomIdSyntax';
import type { AddressBookData } from '../../services/addressbook/ContactData';
import type { MessengerState } from '../../services/messenger/MessengerState';
import { type Route, sameAs } from '../../services/navigation/Route';
import type { MainScreenState } from '../../session/MainScreenState';
import type { Session } from '../../session/Session';
import { tellFailure } from '../../ui/components/orTell';
import { Labels } from '../../ui/labels/Labels';

interface UnsentText {
  readonly id: string;
  /** The screens that lead to it. The last one is where it was written, and waits for another try. */
  readonly screens: readonly Route[];
}

const toColleagues = ({ messaging }: MainScreenState): readonly UnsentText[] =>
  [...messaging.chats.values()].flatMap(({ room, pending }) => {
    const chat: Route = isPrivate(room)
      ? { __tpe: 'UserSingle', userId: room.to }
      : { __tpe: 'GroupSingle', roomId: room.room };
    return pending.flatMap(({ id, refusal }) => (refusal ? { id, screens: [chat] } : []));
  });

const toCustomers = ({ communications, unsent }: MessengerState): readonly UnsentText[] =>
  [...unsent, ...communications].flatMap(([taskId, { pending }]) => {
    const screens: readonly Route[] = [
      { __tpe: 'TaskDetail', taskId },
      { __tpe: 'MessengerChat', taskId },
    ];
    return pending.flatMap(({ messageId: id, state }) => (state.__tpe === 'FailedToSend' ? { id, screens } : []));
  });

const onContacts = ({ contacts }: AddressBookData): readonly UnsentText[] =>
  [...contacts.values()].flatMap(({ contact, notesData }) => {
    const screens: readonly Route[] = [{ __tpe: 'ContactSingle', contactId: contact.id }];
    return notesData.pendingNotes.flatMap(({ note, error }) => (error ? { id: note.noteId, screens } : []));
  });

/** Tells which texts were not sent, wherever their user is by then. */
export const tellUnsentTexts = (session: Session) => {
  const { state, notices, comments, runtime } = session;
  const { message, answer, newNote, comment } = Labels.notDone;
  const open = (screens: readonly Route[]) => Effect.forEach(screens, runtime.navigator.push);
  const tell = <A>(source: Source<A>, unsentIn: (value: A) => readonly UnsentText[], notSent: string) => {
    let known: ReadonlySet<string> = new Set();
    return follow(source, (value) => {
      const unsent = unsentIn(value);
      const shown = state.now().navigationState.at(-1);
      const news = unsent.find(({ id, screens }) => !known.has(id) && !(shown && sameAs(screens.at(-1)!)(shown)));
      known = new Set(unsent.map(({ id }) => id));
      return news ? notices.tell(notSent, open(news.screens)) : Effect.void;
    });
  };
  const refused = follow(comments.refusedLater, ([taskId, failure]) =>
    tellFailure(session, comment, failure, open([{ __tpe: 'TaskDetail', taskId }])),
  );
  const works = [
    refused,
    tell(state.source, toColleagues, message),
    tell(runtime.messenger.source, toCustomers, answer),
    tell(runtime.addressBook.source, onContacts, newNote),
  ];
  return Effect.all(works, { concurrency: 'unbounded' });
};
