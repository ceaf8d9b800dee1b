import type { MessageSendError } from '../../messages/shared/MessageSendError';
import { Labels } from '../../ui/labels/Labels';

/** The error message for an e-mail that was rejected or could not be delivered. */
export const refusalText = (error: MessageSendError): string => {
  const reason = Labels.email.refusals[error.__tpe];
  return error.__tpe === 'InvalidEmail' ? `${reason} ${error.mail}` : reason;
};
