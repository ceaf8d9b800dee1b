import { array, type Codec, family, int32, map, optional, record, set, type Type, text, tuple } from '../../core/Codec';
import { HashTag } from '../shared/HashTag';
import { ContactId, HashTagId, SkillId } from '../shared/Ids';
import { ContactAddress } from './ContactAddress';
import { ContactEmailType } from './ContactEmail';
import { ContactPhoneType } from './ContactPhoneNumber';
import { ContactType } from './ContactType';

/** An entry of an ordered list: added without `current`, removed without `update`, otherwise changed or moved. */
const changeIn = <A>(type: Codec<A>) => ({
  current: optional(tuple(type, text)),
  update: optional(tuple(type, text)),
  /** Its place in the edited list. */
  idx: optional(int32),
});

/** A part of a contact that an edit changed. */
export const ClientContactUpdateType = family('ClientContactUpdateType', {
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

/** The request to save an edited contact. */
export const ClientContactUpdate = record('ClientContactUpdate', {
  contactId: ContactId,
  updates: array(ClientContactUpdateType),
});
export type ClientContactUpdate = Type<typeof ClientContactUpdate>;
