import { instant, type Type, taggedUnion, text } from '../../core/Codec';
import { ContactId, UserId } from '../shared/Ids';

/** Why a contact is inactive: a user deactivated it or merged it into another contact. */
export const DeactivateReason = taggedUnion('DeactivateReason', {
  Deactivated: { by: UserId, at: instant, reason: text },
  Merged: { by: UserId, at: instant, to: ContactId },
});
export type DeactivateReason = Type<typeof DeactivateReason>;
