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
 * A change to an ordered list. If `current` is absent, the entry was added. If `update` is absent, it was removed. If
 * both are present, the entry was changed or moved.
 */
const entryChangeFields = <A>(type: Codec<A>) => ({
  current: optional(tuple(type, text)),
  update: optional(tuple(type, text)),
  /** The position of the entry in the edited list. */
  idx: optional(int32),
});

/** A change to one part of a contact. */
export const ClientContactUpdateType = taggedUnion('ClientContactUpdateType', {
  ContactEmailUpdate: entryChangeFields(ContactEmailType),
  /** `add` holds all hashtags after the edit, not only the new ones. */
  ContactHashTagUpdate: { remove: set(HashTagId), add: map(HashTagId, HashTag) },
  ContactTypeUpdate: { current: ContactType, update: ContactType },
  ContactSkillUpdate: { current: set(SkillId), update: set(SkillId) },
  ContactPhoneNumberUpdate: entryChangeFields(ContactPhoneType),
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
