import type { RequestFailure } from '../../core/RequestFailure';
import { forEachValue, type Source } from '../../core/SourceRef';
import { Effect } from '../../effect';
import type { AddressBookData } from '../../services/addressbook/ContactData';
import type { MessengerState } from '../../services/messenger/MessengerState';
import type { Route } from '../../services/navigation/Route';
import type { UnsentMessages } from '../../services/outbox/UnsentMessages';
import type { MainScreenState } from '../../session/MainScreenState';
import type { Session } from '../../session/Session';
import { notifyFailure } from '../../ui/components/runOrNotify';
import { Labels } from '../../ui/labels/Labels';
import { chatRouteOf, commentRoutesOf, isOnTop, noticeOptionsFor } from './routeLinks';

interface UnsentText {
  readonly id: string;
  /** The screens that lead to the text, in the order of opening. */
  readonly routes: readonly Route[];
  readonly refusal: RequestFailure;
  /** Whether the text was moved back to the input. Otherwise the list shows it as not sent, with a retry button. */
  readonly isInInput: boolean;
}

const findRefusedTexts = ({ pending, takenBack }: UnsentMessages, ...routes: readonly Route[]): readonly UnsentText[] =>
  [...pending, ...takenBack].flatMap(({ id, refusal }) =>
    refusal ? { id, routes, refusal, isInInput: takenBack.some((copy) => copy.id === id) } : [],
  );

const findRefusedMessages = ({ messaging }: MainScreenState): readonly UnsentText[] =>
  [...messaging.chats.values()].flatMap((chat) => findRefusedTexts(chat, chatRouteOf(chat.room)));

const findRefusedComments = (state: MainScreenState): readonly UnsentText[] =>
  [...state.tasks.comments].flatMap(([taskId, comments]) => {
    const [{ workspaceId } = {}] = [...comments.pending, ...comments.takenBack];
    return findRefusedTexts(comments, ...commentRoutesOf(taskId, workspaceId));
  });

const findRefusedCustomerMessages = ({ communications, closedWithUnsent }: MessengerState): readonly UnsentText[] =>
  [...closedWithUnsent, ...communications].flatMap(([taskId, conversation]) =>
    findRefusedTexts(conversation, { __tpe: 'TaskDetail', taskId }, { __tpe: 'MessengerChat', taskId }),
  );

const findRefusedNotes = ({ contacts }: AddressBookData): readonly UnsentText[] =>
  [...contacts.values()].flatMap(({ contact, notesData }) =>
    findRefusedTexts(notesData, { __tpe: 'ContactSingle', contactId: contact.id }),
  );

/** Shows a notice for each refused message, comment or note, unless the open screen already shows it as not sent. */
export const notifyUnsentTexts = (session: Session) => {
  const { state, notices, runtime } = session;
  const { message, answer, note, comment } = Labels.notDone;
  const notifyRefusals = <A>(
    source: Source<A>,
    findUnsentTexts: (value: A) => readonly UnsentText[],
    notSent: string,
  ) => {
    let reportedIds: ReadonlySet<string> = new Set();
    return forEachValue(source, (value) =>
      Effect.gen(function* () {
        const unsent = findUnsentTexts(value);
        const before = reportedIds;
        reportedIds = new Set(unsent.map(({ id }) => id));
        if ([...before].some((id) => !reportedIds.has(id))) yield* notices.removeStartingWith(notSent);
        for (const { id, isInInput, routes, refusal } of unsent) {
          if (before.has(id) || (!isInInput && isOnTop(session, routes))) continue;
          yield* notifyFailure(session, notSent, refusal, noticeOptionsFor(session, routes));
        }
      }),
    );
  };
  const notifiers = [
    notifyRefusals(state.source, findRefusedMessages, message),
    notifyRefusals(state.source, findRefusedComments, comment),
    notifyRefusals(runtime.messenger.source, findRefusedCustomerMessages, answer),
    notifyRefusals(runtime.addressBook.source, findRefusedNotes, note),
  ];
  return Effect.all(notifiers, { concurrency: 'unbounded' });
};
