import { change } from '../../core/change';
import { normaliseForSearch } from '../../core/LangUtil';
import { Logger } from '../../core/Logger';
import { mayArriveUntil, untilFound } from '../../core/orFound';
import { isRefusal, type RequestFailure } from '../../core/RequestFailure';
import { same } from '../../core/same';
import { insist } from '../../core/untilAnswered';
import { logFailure } from '../../core/work';
import { Effect, Result } from '../../effect';
import type { EmailPreview } from '../../messages/email/EmailPreview';
import type { MailSendRequest } from '../../messages/email/MailSendRequest';
import { type Route, sameAs } from '../../services/navigation/Route';
import type { Composer, Delivery } from '../../session/email/Composer';
import * as EmailStateSyntax from '../../session/email/EmailStateSyntax';
import type { Session } from '../../session/Session';
import { tellFailure } from '../../ui/components/orTell';
import { Labels } from '../../ui/labels/Labels';
import { refusalText } from './refusalText';

/** Returns what an e-mail lacks before it can be sent. */
export const missingIn = ({ sender, recipients, text }: Composer): 'sender' | 'recipients' | 'text' | undefined => {
  if (!sender) return 'sender';
  if (recipients.size === 0) return 'recipients';
  return text.trim() === '' ? 'text' : undefined;
};

const mailRequest = (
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

/** Removes Markdown characters, because previews from the server may lack them. */
const withoutSigns = (text: string) => normaliseForSearch(text).replace(/[#*_`~>]+/g, '');
/** Whether a preview shows the text of this request: its beginning, or all of it and what follows. */
const shows = ({ preview }: EmailPreview, { plaintextBody }: MailSendRequest) => {
  const shown = withoutSigns(preview).replace(/(\.\.+|…)$/, '');
  const written = withoutSigns(plaintextBody);
  return shown.startsWith(written) || written.startsWith(shown);
};

/**
 * Sends an e-mail only once. In a task, it first requests the e-mails that the user has sent there. If that fails,
 * nothing is sent. If the response to the new e-mail is lost, its appearance in the task proves that it was sent.
 */
export const sendEmail = (route: Route<'NewEmail'>, { runtime, state, userId, notices }: Session) =>
  Effect.gen(function* () {
    const { composerId, taskId } = route;
    const { email: routing } = runtime.routing;
    const composer = (yield* state.get).email.composers.get(composerId);
    const request = composer && mailRequest(route, composer);
    if (!request || missingIn(composer) || EmailStateSyntax.isOnItsWay(composer)) return;

    const deliver = (delivery: Delivery | undefined) =>
      state
        .part('email')
        .update((email) =>
          EmailStateSyntax.changeComposer(email, (written) => change(written, { delivery }), composerId),
        );
    /** Lets the user edit the e-mail again. If they have left the composer, the menu offers the e-mail. */
    const giveBack = (delivery: Delivery | undefined) =>
      Effect.tap(runtime.navigator.bringBack(route), () => deliver(delivery));
    const sent = Effect.gen(function* () {
      yield* deliver({ __tpe: 'Sent' });
      yield* notices.tell(Labels.email.isSent);
      yield* Effect.yieldNow; // the composer must know that the e-mail is sent, or it would ask whether to discard it
      yield* logFailure(runtime.navigator.close(sameAs(route)), 'Failed to close a composer');
    });

    const isOwn = ({ from, sendState }: EmailPreview) =>
      sendState !== undefined && (from.__tpe !== 'UserEndPoint' || from.userId === userId);
    const ownMails: Effect.Effect<readonly EmailPreview[], RequestFailure> = taskId
      ? Effect.map(routing.emailConversation(taskId), (thread) => thread.filter(isOwn))
      : Effect.succeed([]);

    const doubt = composer.delivery?.__tpe === 'Doubtful' ? composer.delivery : undefined;
    const attempt = Effect.gen(function* () {
      const before = doubt?.unanswered.before ?? new Set((yield* ownMails).map(({ mailId }) => mailId));
      const isThere = (one: MailSendRequest) =>
        Effect.map(
          ownMails,
          (mails) => mails.some((mail) => !before.has(mail.mailId) && shows(mail, one)) || undefined,
        );
      if (doubt && (yield* untilFound(isThere(doubt.unanswered.request), doubt.unanswered.mayArriveUntil))) {
        if (same(doubt.unanswered.request, request)) return yield* sent;
        return yield* notices.tell(Labels.email.delivery.earlierSent, yield* giveBack(undefined));
      }

      const unanswered = { request, before, mayArriveUntil: taskId ? yield* mayArriveUntil : 0 };
      yield* deliver({ __tpe: 'Sending', unanswered });
      const answer = yield* Effect.result(routing.sendEmail(taskId, request));
      if (Result.isSuccess(answer)) return yield* answer.success ? Effect.fail(answer.success) : sent;
      if (isRefusal(answer.failure)) return yield* Effect.fail(answer.failure);

      yield* deliver({ __tpe: 'Looking', unanswered });
      const look = insist(isThere(request), 'Unable to look whether an e-mail was sent');
      const wasSent = untilFound(look, answer.failure.reason === 'Unanswered' ? unanswered.mayArriveUntil : 0);
      if (yield* Effect.orElseSucceed(wasSent, () => undefined)) return yield* sent;
      const back = yield* giveBack({ __tpe: 'Doubtful', unanswered, notFound: taskId !== undefined });
      if (back) yield* notices.tell(Labels.email.delivery.inDoubt, back);
    });

    yield* notices.forget(route);
    yield* deliver({ __tpe: 'Sending', ...(doubt && { unanswered: doubt.unanswered }) });
    yield* Effect.catch(attempt, (failure) => {
      Logger.error('Failed to send e-mail', '__tpe' in failure ? failure.__tpe : failure); // may contain an address
      const { email: notDone } = Labels.notDone;
      return Effect.flatMap(giveBack(doubt), (back = { about: route }) =>
        '__tpe' in failure
          ? notices.tell(`${notDone} ${refusalText(failure)}`, back)
          : tellFailure({ notices }, notDone, failure, back),
      );
    });
  });
