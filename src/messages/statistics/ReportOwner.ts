import { type Type, taggedUnion } from '../../core/Codec';
import { TeamId, UserId } from '../shared/Ids';

/** The user, team or company that statistics are set up for. */
export const ReportOwner = taggedUnion('ReportOwner', {
  User: { userId: UserId },
  Team: { teamId: TeamId },
  /** The entire company. */
  Customer: {},
});
export type ReportOwner = Type<typeof ReportOwner>;
