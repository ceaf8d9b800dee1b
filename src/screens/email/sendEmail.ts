import { change } from '../../core/change';
import { getRequestExpiry, pollUntilFound } from '../../core/confirmByPolling';
import { isDeepEqual } from '../../core/isDeepEqual';
import { normaliseForSearch } from '../../core/LangUtil';
import { Logger } from '../../core/Logger';
import { isRefusal, type RequestFailure } from '../../core/RequestFailure';
import { hasServiceResponded, retryUntilFinal } from '../../core/retryUntilSettled';
import { catchAndLogFailure } from '../../core/work';
import { Effect, Result } from '../../effect';
import * as CommunicationEndPointSyntax from '../../messages/communication/CommunicationEndPointSyntax';
import type { EmailMessage } from '../../messages/email/EmailMessage';
import type { EmailPreview } from '../../messages/email/EmailPreview';
import type { MailSendRequest } from '../../messages/email/MailSendRequest';
import { matchesRoute, type Route } from '../../services/navigation/Route';
import type { Composer, Delivery } from '../../session/email/Composer';
import * as EmailStateSyntax from '../../session/email/EmailStateSyntax';
import type { Session } from '../../session/Session';
import { notifyFailure } from '../../ui/components/runOrNotify';
import { Labels } from '../../ui/labels/Labels';
import { refusalText } from './refusalText';

/** Returns the first required field that is still empty, or undefined if the e-mail can be sent. */
export const findMissingPart = ({
  sender,
  recipients,
  text,
}: Composer): 'sender' | 'recipients' | 'text' | undefined => {
  if (!sender) return 'sender';
  if (recipients.size === 0) return 'recipients';
  return text.trim() === '' ? 'text' : undefined;
};

const toSendRequest = (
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

/** Prepares a text for comparison with a preview, from which the server may have removed the Markdown characters. */
const removeMarkdown = (text: string) => normaliseForSearch(text).replace(/[#*_`~>]+/g, '');
/** Whether a preview shows the text of the sent e-mail. Previews may be cut off, or include the signature. */
const isPreviewOf = ({ preview }: EmailPreview, { plaintextBody }: MailSendRequest) => {
  const shown = removeMarkdown(preview);
  const written = removeMarkdown(plaintextBody);
  const beginning = shown.replace(/(\.\.+|…)$/, '');
  return shown.startsWith(written) || (beginning !== '' && written.startsWith(beginning));
};

/** Whether an e-mail has all these recipients. The user may have sent the same text to other people as well. */
const wasSentTo = ({ destination }: EmailMessage, addresses: readonly string[]) => {
  const recipients = [...destination.values()].flat().map(CommunicationEndPointSyntax.emailAddress);
  const known = new Set(recipients.map((address) => address.toLowerCase()));
  return addresses.every((address) => known.has(address.toLowerCase()));
};

/** Returns undefined if the service responds with an error. A broken e-mail in a task must not prevent a reply. */
const orIfBroken = <A>(request: Effect.Effect<A, RequestFailure>) =>
  Effect.catch(request, (failure) => (hasServiceResponded(failure) ? Effect.undefined : Effect.fail(failure)));

/**
 * Sends an e-mail. If the response is lost, looks in the task for a new e-mail with the same text and recipients before
 * any retry. To recognise new e-mails, first loads those that the user has already sent in the task. Sends nothing if
 * the service cannot be reached for that.
 */
export const sendEmail = (route: Route<'NewEmail'>, { runtime, state, userId, notices }: Session) =>
  Effect.gen(function* () {
    const { composerId, taskId } = route;
    const { email: routing } = runtime.routing;
    const composer = (yield* state.get).email.composers.get(composerId);
    const request = composer && toSendRequest(route, composer);
    if (!request || findMissingPart(composer) || EmailStateSyntax.isSendingOrSent(composer)) return;

    const setDelivery = (delivery: Delivery | undefined) =>
      state
        .part('email')
        .update((email) =>
          EmailStateSyntax.changeComposer(email, (written) => change(written, { delivery }), composerId),
        );
    /** Makes the e-mail editable again. If the user has left the composer, they can reopen it from the menu. */
    const returnToUser = (delivery: Delivery | undefined) =>
      Effect.tap(runtime.navigator.keepFormReachable(route), () => setDelivery(delivery));
    const finishSending = Effect.gen(function* () {
      yield* setDelivery({ __tpe: 'Sent' });
      yield* notices.showNotice(Labels.email.isSent);
      // Lets the composer render as sent before it closes.
      yield* Effect.yieldNow;
      yield* catchAndLogFailure(runtime.navigator.close(matchesRoute(route)), 'Failed to close the e-mail composer');
    });

    const isOwn = ({ from, sendState }: EmailPreview) =>
      sendState !== undefined && (from.__tpe !== 'UserEndPoint' || from.userId === userId);
    const loadOwnMails: Effect.Effect<readonly EmailPreview[], RequestFailure> = taskId
      ? Effect.map(routing.emailConversation(taskId), (thread) => thread.filter(isOwn))
      : Effect.succeed([]);
    const loadOwnIds = Effect.map(loadOwnMails, (mails) => new Set(mails.map(({ mailId }) => mailId)));

    const doubtfulDelivery = composer.delivery?.__tpe === 'Doubtful' ? composer.delivery : undefined;
    const sendOnce = Effect.gen(function* () {
      const before = doubtfulDelivery ? doubtfulDelivery.unanswered.before : yield* orIfBroken(loadOwnIds);
      const canCheck = taskId !== undefined && before !== undefined;
      const checkIfSent = (one: MailSendRequest) =>
        Effect.gen(function* () {
          if (!canCheck) return undefined;
          const newMails = (yield* loadOwnMails).filter((mail) => !before.has(mail.mailId) && isPreviewOf(mail, one));
          for (const { mailId } of newMails)
            if (wasSentTo(yield* routing.emailDetail(mailId, taskId), [...one.to, ...one.cc])) return true;
          return undefined;
        });
      if (doubtfulDelivery) {
        const { unanswered } = doubtfulDelivery;
        const wasEarlierSent = Effect.suspend(() => {
          let errors = 0;
          return retryUntilFinal(
            checkIfSent(unanswered.request),
            'Unable to check whether an earlier e-mail was sent',
            // A single error must not make the customer get the e-mail twice.
            (failure) => !hasServiceResponded(failure) || ++errors > 2,
          );
        });
        if (yield* pollUntilFound(orIfBroken(wasEarlierSent), unanswered.mayArriveUntil)) {
          if (isDeepEqual(unanswered.request, request)) return yield* finishSending;
          return yield* notices.showNotice(Labels.email.delivery.earlierSent, yield* returnToUser(undefined));
        }
      }

      const mayArriveUntil = canCheck ? yield* getRequestExpiry : 0;
      const unanswered = { request, mayArriveUntil, ...(before && { before }) };
      yield* setDelivery({ __tpe: 'Sending', unanswered });
      const result = yield* Effect.result(routing.sendEmail(taskId, request));
      if (Result.isSuccess(result)) return yield* result.success ? Effect.fail(result.success) : finishSending;
      const wasNeverSent = result.failure.reason === 'NotArrived';
      if (wasNeverSent || isRefusal(result.failure)) return yield* Effect.fail(result.failure);

      yield* setDelivery({ __tpe: 'Looking', unanswered });
      const checkAgain = retryUntilFinal(
        checkIfSent(request),
        'Unable to check whether an e-mail was sent',
        ({ reason }) => reason !== 'NotArrived',
      );
      const end = result.failure.reason === 'Unanswered' ? unanswered.mayArriveUntil : 0;
      // No error response ends the search, because a new e-mail may be "not found" at first.
      const wasSent = yield* Effect.result(pollUntilFound(checkAgain, end, () => false));
      if (Result.isSuccess(wasSent) && wasSent.success) return yield* finishSending;
      const notFound = canCheck && Result.isSuccess(wasSent);
      const linkToForm = yield* returnToUser({ __tpe: 'Doubtful', unanswered, notFound });
      if (linkToForm) yield* notices.showNotice(Labels.email.delivery.inDoubt, linkToForm);
    });

    yield* notices.removeForForm(route);
    yield* setDelivery({ __tpe: 'Sending', ...(doubtfulDelivery && { unanswered: doubtfulDelivery.unanswered }) });
    yield* Effect.catch(sendOnce, (failure) => {
      // Logs only the type of a rejection, because its other fields may contain an e-mail address.
      Logger.error('Failed to send e-mail', '__tpe' in failure ? failure.__tpe : failure);
      const { email: notDone } = Labels.notDone;
      return Effect.flatMap(returnToUser(doubtfulDelivery), (linkToForm = { failedForm: route }) =>
        '__tpe' in failure
          ? notices.showNotice(`${notDone} ${refusalText(failure)}`, linkToForm)
          : notifyFailure({ notices }, notDone, failure, linkToForm),
      );
    });
  });
