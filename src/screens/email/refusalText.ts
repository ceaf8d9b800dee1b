import type { MessageSendError } from '../../messages/shared/MessageSendError';
import { Labels } from '../../ui/labels/Labels';

/** The text that tells the user why an e-mail was refused. */
export const refusalText = (error: MessageSendError): string => {
  const reason = Labels.email.refusals[error.__tpe];
  return error.__tpe === 'InvalidEmail' ? `${reason} ${error.mail}` : reason;
};
