import type { FailureReason } from '../../core/RequestFailure';
import type { UserId } from '../../messages/shared/Ids';

/** Why somebody was not invited. */
export type InvitationProblem = FailureReason | 'UserNameConflict';

export interface Invitation {
  readonly email: string;
  /** Once it has been sent. Sent again, it is still the same invitation. */
  readonly id?: UserId;
  readonly problem?: InvitationProblem;
  readonly onItsWay?: true;
}
/** Those who are about to be invited. The last one is mostly still empty. */
export type InvitationForm = readonly Invitation[];
export const initialInvitationForm: InvitationForm = [{ email: '' }];
