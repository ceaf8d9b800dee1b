import type { FailureReason } from '../../core/RequestFailure';
import type { UserId } from '../../messages/shared/Ids';

export type InvitationProblem = FailureReason | 'UserNameConflict';

export interface Invitation {
  readonly email: string;
  /** Set after a failed attempt. A retry reuses the id, so that the service sees the same invitation. */
  readonly id?: UserId;
  readonly problem?: InvitationProblem;
  readonly isSending?: true;
}
/** The rows of the invitation form. The last row is usually empty, ready for the next address. */
export type InvitationForm = readonly Invitation[];
export const initialInvitationForm: InvitationForm = [{ email: '' }];
