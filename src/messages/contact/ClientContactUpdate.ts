import {
  array,
  type Codec,
  int32,
  map,
  optional,
  record,
  set,
  type Type,
  taggedUnion,
  text,
  tuple,
} from '../../core/Codec';
import { HashTag } from '../shared/HashTag';
import { ContactId, HashTagId, SkillId } from '../shared/Ids';
import { ContactAddress } from './ContactAddress';
import { ContactEmailType } from './ContactEmail';
import { ContactPhoneType } from './ContactPhoneNumber';
import { ContactType } from './ContactType';

/**
 * A change of an entry in an ordered list: added if there is no `current`, removed if there is no `update`, otherwise
 * changed or moved.
 */
const changeIn = <A>(type: Codec<A>) => ({
  current: optional(tuple(type, text)),
  update: optional(tuple(type, text)),
  /** The position of the entry in the edited list. */
  idx: optional(int32),
});

/** A change of one part of a contact. */
export const ClientContactUpdateType = taggedUnion('ClientContactUpdateType', {
  ContactEmailUpdate: changeIn(ContactEmailType),
  /** `add` holds all hashtags after the edit, not only the new ones. */
  ContactHashTagUpdate: { remove: set(HashTagId), add: map(HashTagId, HashTag) },
  ContactTypeUpdate: { current: ContactType, update: ContactType },
  ContactSkillUpdate: { current: set(SkillId), update: set(SkillId) },
  ContactPhoneNumberUpdate: changeIn(ContactPhoneType),
  ContactAddressUpdate: { current: optional(ContactAddress), update: optional(ContactAddress) },
  ContactRelationUpdate: { remove: set(ContactId), add: set(ContactId) },
});
export type ClientContactUpdateType = Type<typeof ClientContactUpdateType>;

/** A request to save an edited contact. */
export const ClientContactUpdate = record('ClientContactUpdate', {
  contactId: ContactId,
  updates: array(ClientContactUpdateType),
});
export type ClientContactUpdate = Type<typeof ClientContactUpdate>;
