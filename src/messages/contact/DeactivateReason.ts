import { family, instant, type Type, text } from '../../core/Codec';
import { ContactId, UserId } from '../shared/Ids';

/** Why a contact is inactive: a user deactivated it or merged it into another contact. */
export const DeactivateReason = family('DeactivateReason', {
  Deactivated: { by: UserId, at: instant, reason: text },
  Merged: { by: UserId, at: instant, to: ContactId },
});
export type DeactivateReason = Type<typeof DeactivateReason>;
