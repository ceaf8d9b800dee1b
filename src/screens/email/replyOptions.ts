import type { CommunicationEndPoint } from '../../messages/communication/CommunicationEndPoint';
import * as CommunicationEndPointSyntax from '../../messages/communication/CommunicationEndPointSyntax';
import type { DestinationType } from '../../messages/email/DestinationType';
import type { EmailMessage } from '../../messages/email/EmailMessage';
import * as EmailMessageSyntax from '../../messages/email/EmailMessageSyntax';
import type { Route } from '../../services/navigation/Route';
import type { ComposerDefaults, SenderAccount } from '../../session/email/Composer';
import * as EmailStateSyntax from '../../session/email/EmailStateSyntax';

/** The data for opening a composer: the parameters of its route, the recipients, and the preferred sender accounts. */
export interface NewEmailFor {
  readonly routeParameters: Omit<Route<'NewEmail'>, '__tpe' | 'composerId'>;
  readonly defaults: ComposerDefaults;
}
export interface ReplyOption extends NewEmailFor {
  readonly kind: 'reply' | 'replyAll' | 'forward';
}

/** The company's accounts that received an e-mail. If the company sent the e-mail, the account that sent it. */
const companyAccountsOf = ({ from, destination, sendState }: EmailMessage): readonly SenderAccount[] => {
  const received = (['To', 'Cc', 'Bcc'] as const).flatMap((kind) => destination.get(kind) ?? []);
  return (sendState ? [from] : received).flatMap(({ source }) =>
    source.__tpe === 'EmailGatewaySource' ? [[source.gwId, source.account] as const] : [],
  );
};

/**
 * The options for answering or forwarding an e-mail. Only contacts can be recipients, so "Reply" is missing if replies
 * would not go to a contact. It is also missing if the company itself sent the e-mail.
 */
export const replyOptionsFor = (email: EmailMessage): readonly ReplyOption[] => {
  const { mailId, taskId, subject, destination, sendState } = email;
  const author = EmailMessageSyntax.replyToOf(email) ?? email.from;
  const makeRecipients = (kind: DestinationType, parties: readonly CommunicationEndPoint[] = []) =>
    parties.flatMap((party) => {
      const contactId = CommunicationEndPointSyntax.contactId(party);
      return contactId ? { direction: kind, address: CommunicationEndPointSyntax.emailAddress(party), contactId } : [];
    });
  const makeReplyOption = (kind: ReplyOption['kind'], recipients: ReturnType<typeof makeRecipients>): ReplyOption => {
    const forward = kind === 'forward';
    return {
      kind,
      routeParameters: {
        taskId,
        subject: `${forward ? 'Fwd' : 'Re'}: ${subject}`,
        previousMail: { mailId, attachments: forward },
        forward,
      },
      defaults: { accounts: companyAccountsOf(email), recipients: EmailStateSyntax.toRecipients(recipients) },
    };
  };
  const [toAuthor, all] = [
    makeRecipients('To', [author]),
    [
      ...makeRecipients('To', [author, ...(destination.get('To') ?? [])]),
      ...makeRecipients('Cc', destination.get('Cc')),
      ...makeRecipients('Bcc', destination.get('Bcc')),
    ],
  ];
  return [
    ...(sendState || toAuthor.length === 0 ? [] : [makeReplyOption('reply', toAuthor)]),
    makeReplyOption('replyAll', all),
    makeReplyOption('forward', []),
  ];
};
