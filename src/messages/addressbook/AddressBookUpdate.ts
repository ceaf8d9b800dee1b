import { boolean, int64, set, type Type, taggedUnion } from '../../core/Codec';
import { Contact } from '../contact/Contact';
import { AddressBookId, ContactId, UserId } from '../shared/Ids';

/** Pushed when a contact changes, or when a user adds or removes a favourite contact. */
export const AddressBookUpdate = taggedUnion('AddressBookUpdate', {
  ContactUpdated: { abId: AddressBookId, contact: Contact },
  FavouriteUpdated: { abId: AddressBookId, contactId: ContactId, userId: UserId, favourite: boolean, version: int64 },
  AddressBookRecovered: { abId: AddressBookId, contacts: set(ContactId) },
});
export type AddressBookUpdate = Type<typeof AddressBookUpdate>;
