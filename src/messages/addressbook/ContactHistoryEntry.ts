import { either, nullable, record, type Type, tuple } from '../../core/Codec';
import { id } from '../../core/Id';
import { Contact } from '../contact/Contact';
import { UserId } from '../shared/Ids';
import { ContactUpdate } from './ContactUpdate';

/** The query for a contact's change history. Always empty, because the history cannot be filtered. */
export const ContactHistoryQuery = record('ContactHistoryQuery', {});
export type ContactHistoryQuery = Type<typeof ContactHistoryQuery>;

/**
 * An entry in a contact's change history: id, change, and the user who made the change. The id contains the time. A
 * whole `Contact` as the change means that the contact was created (if its id equals the entry's) or synchronised.
 */
export const ContactHistoryEntry = tuple(id, either(Contact, ContactUpdate), nullable(UserId));
export type ContactHistoryEntry = Type<typeof ContactHistoryEntry>;
