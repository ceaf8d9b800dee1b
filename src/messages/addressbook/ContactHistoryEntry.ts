import { either, nullable, record, type Type, tuple } from '../../core/Codec';
import { id } from '../../core/Id';
import { Contact } from '../contact/Contact';
import { UserId } from '../shared/Ids';
import { ContactUpdate } from './ContactUpdate';

/** Query for the past changes of a contact. It has no filters. */
export const ContactHistoryQuery = record('ContactHistoryQuery', {});
export type ContactHistoryQuery = Type<typeof ContactHistoryQuery>;

/**
 * A past change of a contact: its id, what changed (or the whole contact if it was created or synchronised), and the
 * user who did it. The id contains the time; the creation has the id of the contact itself.
 */
export const ContactHistoryEntry = tuple(id, either(Contact, ContactUpdate), nullable(UserId));
export type ContactHistoryEntry = Type<typeof ContactHistoryEntry>;
