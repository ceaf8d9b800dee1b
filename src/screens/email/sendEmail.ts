import { changeIn } from '../../core/change';
import { Logger } from '../../core/Logger';
import { untilAnswered } from '../../core/untilAnswered';
import { Effect, Equal, Result } from '../../effect';
import type { MailSendRequest } from '../../messages/email/MailSendRequest';
import type { CommunicationMessageId } from '../../messages/shared/Ids';
import type { Route } from '../../services/navigation/Route';
import type { Composer, Delivery } from '../../session/EmailState';
import * as EmailStateSyntax from '../../session/EmailStateSyntax';
import type { Session } from '../../session/Session';
import { tellFailure } from '../../ui/components/orTell';
import { Labels } from '../../ui/labels/Labels';
import { refusalText } from './refusalText';

/** What keeps an e-mail from being sent. */
export const missingIn = ({ sender, recipients, text }: Composer): 'sender' | 'recipients' | 'text' | undefined => {
  if (!sender) return 'sender';
  if (recipients.size === 0) return 'recipients';
  return text.trim() === '' ? 'text' : undefined;
};
/** Nothing can be changed meanwhile. */
export const isOnItsWay = ({ delivery }: Composer): boolean => delivery !== undefined && delivery.__tpe !== 'Doubtful';

export const mailRequest = (
  { previousMail, forward }: Route<'NewEmail'>,
  { sender, recipients, subject, text }: Composer,
): MailSendRequest | undefined => {
  if (!sender) return undefined;
  const addresses = (kind: 'To' | 'Cc' | 'Bcc') => (recipients.get(kind) ?? []).map(([, address]) => address);
  return {
    from: sender[1],
    gw: sender[0],
    plaintextBody: text,
    subject,
    to: addresses('To'),
    cc: addresses('Cc'),
    bcc: addresses('Bcc'),
    attachments: [],
    ...(previousMail && {
      previousMail: {
        messageId: previousMail.mailId,
        blockQuote: true,
        attachments: previousMail.attachments && forward,
        forward,
      },
    }),
    locale: Labels.locale,
    addSignature: true,
    mailAttachments: [],
  };
};

const nobody: ReadonlySet<CommunicationMessageId> = new Set();

/**
 * Sends an e-mail once. In a task it first looks what the user has written there: so a lost answer can be made up for,
 * and without a connection nothing is sent at all.
 */
export const sendEmail = (route: Route<'NewEmail'>, { runtime, state, userId }: Session) =>
  Effect.gen(function* () {
    const { composerId, taskId } = route;
    const { email: routing } = runtime.routing;
    const { email: notDone } = Labels.notDone;
    const composer = (yield* state.get).email.composers.get(composerId);
    const request = composer && mailRequest(route, composer);
    if (!request || missingIn(composer) || isOnItsWay(composer)) return;

    const deliver = (delivery: Delivery | undefined) =>
      state.update((held) =>
        changeIn(held, 'email', (email) =>
          EmailStateSyntax.changeComposer(
            email,
            ({ delivery: _, ...written }) => ({ ...written, ...(delivery && { delivery }) }),
            composerId,
          ),
        ),
      );
    const sent = Effect.gen(function* () {
      yield* deliver({ __tpe: 'Sent' });
      yield* runtime.notices.tell(Labels.email.isSent);
      yield* Effect.yieldNow; // until nobody asks any more whether to leave it
      yield* runtime.navigator.close((shown) => shown.__tpe === 'NewEmail' && shown.composerId === composerId);
    });
    const ownMails = taskId
      ? Effect.map(
          routing.emailConversation(taskId),
          (thread) =>
            new Set(
              thread.flatMap(({ from, mailId }) =>
                from.__tpe === 'UserEndPoint' && from.userId === userId ? mailId : [],
              ),
            ),
        )
      : Effect.succeed(nobody);

    const doubt = composer.delivery?.__tpe === 'Doubtful' ? composer.delivery : undefined;
    yield* deliver({ __tpe: 'Sending' });
    const found = yield* Effect.result(ownMails);
    if (Result.isFailure(found)) {
      Logger.error('Failed to send e-mail', found.failure);
      yield* deliver(doubt);
      return yield* tellFailure({ runtime }, notDone, found.failure);
    }
    const before = doubt?.before ?? found.success;
    const isNew = (mailId: CommunicationMessageId) => !before.has(mailId);
    if (doubt && [...found.success].some(isNew)) {
      if (Equal.equals(doubt.request, request)) return yield* sent;
      yield* deliver(undefined);
      return yield* runtime.notices.tell(Labels.email.delivery.earlierSent);
    }

    const answer = yield* Effect.result(routing.sendEmail(taskId, request));
    const refusal = Result.isSuccess(answer) ? answer.success : answer.failure;
    if (!refusal) return yield* sent;
    Logger.error('Failed to send e-mail', refusal);
    if ('__tpe' in refusal) {
      yield* deliver(doubt);
      return yield* runtime.notices.tell(`${notDone} ${refusalText(refusal)}`);
    }
    if (refusal.reason !== 'Unanswered' && refusal.reason !== 'Broken') {
      yield* deliver(doubt);
      return yield* tellFailure({ runtime }, notDone, refusal);
    }

    yield* deliver({ __tpe: 'Looking' });
    let now = nobody;
    yield* untilAnswered(
      Effect.map(ownMails, (mails) => (now = mails)),
      'Unable to look for an e-mail',
    );
    if ([...now].some(isNew)) return yield* sent;
    yield* deliver({ __tpe: 'Doubtful', request, before });
  });
