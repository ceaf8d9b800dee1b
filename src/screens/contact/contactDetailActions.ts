import { Effect } from '../../effect';
import type { Route } from '../../services/navigation/Route';
import { openNewEmailTo } from '../../session/composeEmail';
import type { Session } from '../../session/Session';
import type { Action } from '../../ui/framework/component';
import type { ContactDetailScreenEvent } from './ContactDetailScreen';
import type { ContactHeaderEvent } from './ContactHeader';
import { callContact } from './callContact';
import { onContactFormEvent } from './editContact';
import { onNoteTabEvent } from './NoteTab';

type DetailRoute = Route<'ContactSingle'>;

const open = ({ runtime, state }: Session, { contactId }: DetailRoute) =>
  runtime.addressBook.openContact(state.now().addressBook.addressBookId, contactId);
/** Does not wait for it: the screen shows what is known, or that nothing is. */
export const prepareContactDetail = (route: DetailRoute, session: Session) =>
  session.run(open(session, route), 'Failed to open a contact');

export const onContactDetailEvent =
  (route: DetailRoute, session: Session) =>
  (event: ContactDetailScreenEvent): Action =>
    Effect.flatMap(open(session, route), (service): Action => {
      const contact = service?.contact.now()?.contact;
      if (!service || !contact) return Effect.void;
      switch (event.__tpe) {
        case 'TryAgain':
          return Effect.void;
        case 'TabSelected':
          return service.contact.update((held) => held && { ...held, selectedTab: event.tab });
        case 'PhonePressed':
          return callContact(session, contact, event.number);
        case 'EmailPressed':
          return openNewEmailTo(session, contact.id, event.address);
        case 'EditPressed':
          return service.contactOps.beginEdit;
        case 'OfForm':
          return onContactFormEvent(session, route.contactId)(event.event);
        case 'OfNotes':
          return onNoteTabEvent(session, contact, service.notes, event.event);
        case 'HistoryWanted':
          return service.history.loadMore;
        case 'TasksWanted':
          return service.taskHistory.loadMore;
        case 'TaskSearchCleared':
          return Effect.andThen(service.taskHistory.setSearchText(), service.taskHistory.loadMore);
      }
    });

export const onContactHeaderEvent =
  (route: DetailRoute, session: Session) =>
  (event: ContactHeaderEvent): Action =>
    Effect.flatMap(open(session, route), (service): Action => {
      if (!service) return Effect.void;
      const { notes, taskHistory, contact } = service;
      const list = contact.now()?.selectedTab === 'Note' ? notes : taskHistory;
      return event.__tpe === 'Searched' ? Effect.andThen(list.setSearchText(event.text), list.loadMore) : list.loadMore;
    });
