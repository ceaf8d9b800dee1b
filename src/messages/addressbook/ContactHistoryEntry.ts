import { either, orAbsent, record, type Type, tuple } from '../../core/Codec';
import { id } from '../../core/Id';
import { Contact } from '../contact/Contact';
import { UserId } from '../shared/Ids';
import { ContactUpdate } from './ContactUpdate';

/** Asks for all past changes of a contact. */
export const ContactHistoryQuery = record('ContactHistoryQuery', {});
export type ContactHistoryQuery = Type<typeof ContactHistoryQuery>;

/**
 * A past change: its id, which tells the time; the whole contact as it was created or synchronised, or else what
 * changed; and the user who did it. The creation has the contact's own id.
 */
export const ContactHistoryEntry = tuple(id, either(Contact, ContactUpdate), orAbsent(UserId));
export type ContactHistoryEntry = Type<typeof ContactHistoryEntry>;
