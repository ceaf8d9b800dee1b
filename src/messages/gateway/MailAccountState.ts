import { either, instant, record, type Type, taggedUnion } from '../../core/Codec';
import { ServerError } from '../shared/MessageSendError';

const FailedDirection = record('FailedDirection', { reason: ServerError, since: instant });

/** Whether a mail account can reach its mail servers. */
export const MailAccountState = taggedUnion('MailAccountState', {
  Active: { since: instant, lastIncomingCheck: instant },
  PartiallyActive: {
    since: instant,
    lastCheck: instant,
    /** `L` if incoming mail fails, `R` if outgoing mail fails. */
    failedSide: either(FailedDirection, FailedDirection),
  },
  Failed: { incoming: FailedDirection, outgoing: FailedDirection },
});
export type MailAccountState = Type<typeof MailAccountState>;
