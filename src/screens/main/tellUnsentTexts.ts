import type { RequestFailure } from '../../core/RequestFailure';
import { follow, type Source } from '../../core/SourceRef';
import { Effect } from '../../effect';
import type { AddressBookData } from '../../services/addressbook/ContactData';
import type { MessengerState } from '../../services/messenger/MessengerState';
import type { Route } from '../../services/navigation/Route';
import type { Written } from '../../services/outbox/Written';
import type { MainScreenState } from '../../session/MainScreenState';
import type { Session } from '../../session/Session';
import { tellFailure } from '../../ui/components/orTell';
import { Labels } from '../../ui/labels/Labels';
import { chatIn, commentsOn, isShown, wayTo } from './wayTo';

interface UnsentText {
  readonly id: string;
  /** The screens to open one after the other to get to the text. */
  readonly screens: readonly Route[];
  readonly refusal: RequestFailure;
  /** Whether the text is back in its input. Otherwise it stays in its list, marked as not sent, with a retry button. */
  readonly isBack: boolean;
}

const refusedIn = ({ pending, takenBack }: Written, ...screens: readonly Route[]): readonly UnsentText[] =>
  [...pending, ...takenBack].flatMap(({ id, refusal }) =>
    refusal ? { id, screens, refusal, isBack: takenBack.some((copy) => copy.id === id) } : [],
  );

const toColleagues = ({ messaging }: MainScreenState): readonly UnsentText[] =>
  [...messaging.chats.values()].flatMap((chat) => refusedIn(chat, chatIn(chat.room)));

const aboutTasks = (state: MainScreenState): readonly UnsentText[] =>
  [...state.tasks.comments].flatMap(([taskId, comments]) => {
    const [{ workspaceId } = {}] = [...comments.pending, ...comments.takenBack];
    return refusedIn(comments, ...commentsOn(taskId, workspaceId));
  });

const toCustomers = ({ communications, unsent }: MessengerState): readonly UnsentText[] =>
  [...unsent, ...communications].flatMap(([taskId, conversation]) =>
    refusedIn(conversation, { __tpe: 'TaskDetail', taskId }, { __tpe: 'MessengerChat', taskId }),
  );

const onContacts = ({ contacts }: AddressBookData): readonly UnsentText[] =>
  [...contacts.values()].flatMap(({ contact, notesData }) =>
    refusedIn(notesData, { __tpe: 'ContactSingle', contactId: contact.id }),
  );

/** Shows a notice for each message, comment or note that the server refuses, unless the open screen marks it. */
export const tellUnsentTexts = (session: Session) => {
  const { state, notices, runtime } = session;
  const { message, answer, note, comment } = Labels.notDone;
  const tell = <A>(source: Source<A>, unsentIn: (value: A) => readonly UnsentText[], notSent: string) => {
    let known: ReadonlySet<string> = new Set();
    return follow(source, (value) =>
      Effect.gen(function* () {
        const unsent = unsentIn(value);
        const before = known;
        known = new Set(unsent.map(({ id }) => id));
        if ([...before].some((id) => !known.has(id))) yield* notices.takeBack(notSent);
        for (const { id, isBack, screens, refusal } of unsent) {
          if (before.has(id) || (!isBack && isShown(session, screens))) continue;
          yield* tellFailure(session, notSent, refusal, wayTo(session, screens));
        }
      }),
    );
  };
  const works = [
    tell(state.source, toColleagues, message),
    tell(state.source, aboutTasks, comment),
    tell(runtime.messenger.source, toCustomers, answer),
    tell(runtime.addressBook.source, onContacts, note),
  ];
  return Effect.all(works, { concurrency: 'unbounded' });
};
