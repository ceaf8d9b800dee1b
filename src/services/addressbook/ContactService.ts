import type { RequestFailure } from '../../core/RequestFailure';
import type { SourceRef } from '../../core/SourceRef';
import type { Effect } from '../../effect';
import type { Contact } from '../../messages/contact/Contact';
import type { AddressBookId, ContactId } from '../../messages/shared/Ids';
import type { AddressBookRouting } from '../api/AddressBookRouting';
import type { OutgoingFiles } from '../files/OutgoingFiles';
import type { LoggedUserRef } from '../LoggedUser';
import { noNotes } from './ClientNotes';
import { type ContactData, noHistory, noTasks } from './ContactData';
import { makeContactEditOps } from './ContactEditOps';
import { makeHistoryOps } from './HistoryOps';
import { makeNoteOps } from './NoteOps';
import { makeTaskHistoryOps } from './TaskHistoryOps';

interface Options {
  readonly abId: AddressBookId;
  readonly contactId: ContactId;
  /** Undefined once the contact is closed, so that late responses change nothing. */
  readonly contact: SourceRef<ContactData | undefined>;
  readonly loggedUser: LoggedUserRef;
  readonly files: Pick<OutgoingFiles, 'send' | 'remove'>;
  readonly routing: AddressBookRouting;
  readonly reloadContact: Effect.Effect<void, RequestFailure>;
  readonly showSaved: (contact: Contact) => Effect.Effect<void>;
}

/** The operations on one open contact: editing it, its notes, its change history and its tasks. */
export const makeContactService = (given: Options) => {
  const { abId, contactId, contact } = given;
  const getCurrentId = () => {
    const current = contact.now()?.contact;
    return current?.deactivated?.__tpe === 'Merged' ? current.deactivated.to : (current?.id ?? contactId);
  };
  const options = { ...given, getCurrentId };
  const part = <K extends 'notesData' | 'historyData' | 'taskHistoryData'>(field: K, empty: ContactData[K]) =>
    contact.focus<ContactData[K]>(
      (data) => data?.[field] ?? empty,
      (data, value) => data && { ...data, [field]: value },
    );
  return {
    abId,
    contactId,
    getCurrentId,
    contact,
    contactOps: makeContactEditOps(options),
    notes: makeNoteOps({ ...options, notes: part('notesData', noNotes) }),
    history: makeHistoryOps({ ...options, history: part('historyData', noHistory) }),
    taskHistory: makeTaskHistoryOps({ ...options, taskHistory: part('taskHistoryData', noTasks) }),
  };
};
export type ContactService = ReturnType<typeof makeContactService>;
