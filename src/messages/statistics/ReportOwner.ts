import { family, type Type } from '../../core/Codec';
import { TeamId, UserId } from '../shared/Ids';

export const ReportOwner = family('ReportOwner', {
  User: { userId: UserId },
  Team: { teamId: TeamId },
  /** The whole company. */
  Customer: {},
});
export type ReportOwner = Type<typeof ReportOwner>;
