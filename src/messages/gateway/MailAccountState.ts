import { either, family, instant, record, type Type } from '../../core/Codec';
import { ServerError } from '../shared/MessageSendError';

const FailedDirection = record('FailedDirection', { reason: ServerError, since: instant });

/** Whether a mail account reaches its servers. */
export const MailAccountState = family('MailAccountState', {
  Active: { since: instant, lastIncomingCheck: instant },
  PartiallyActive: {
    since: instant,
    lastCheck: instant,
    /** Left is incoming mail, right is outgoing mail. */
    failedSide: either(FailedDirection, FailedDirection),
  },
  Failed: { incoming: FailedDirection, outgoing: FailedDirection },
});
export type MailAccountState = Type<typeof MailAccountState>;
