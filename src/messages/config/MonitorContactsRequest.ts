import { record, set, type Type, tuple } from '../../core/Codec';
import { AddressBookId, ContactId } from '../shared/Ids';

/** The contacts whose changes the server should push to a connection. */
export const MonitorContactsRequest = record('MonitorContactsRequest', {
  contacts: set(tuple(AddressBookId, ContactId)),
});
export type MonitorContactsRequest = Type<typeof MonitorContactsRequest>;
