import * as TestClock from 'effect/testing/TestClock';
import { expect, test } from 'vitest';
import { silenceConsole } from '../../../test/silenceConsole';
import { resetBackoff } from '../../core/pause';
import type { RequestFailure } from '../../core/RequestFailure';
import { makeSourceRef } from '../../core/SourceRef';
import { Effect, Fiber } from '../../effect';
import type { EmailPreview } from '../../messages/email/EmailPreview';
import type { MailSendRequest } from '../../messages/email/MailSendRequest';
import type { CustomerConfigId, UserId } from '../../messages/shared/Ids';
import type { MessageSendError } from '../../messages/shared/MessageSendError';
import type { Route } from '../../services/navigation/Route';
import type { ComposerChoice } from '../../session/email/Composer';
import * as EmailStateSyntax from '../../session/email/EmailStateSyntax';
import { initialMainScreenState } from '../../session/MainScreenState';
import type { Session } from '../../session/Session';
import { sendEmail } from './sendEmail';

const logged = silenceConsole();

const lostResponse: RequestFailure = { reason: 'Unanswered', message: 'lost' };
type Answer = Effect.Effect<MessageSendError | undefined, RequestFailure>;
const sent: Answer = Effect.succeed(undefined);
const previousMail = { mailId: 'm', attachments: true };
const inTask = { __tpe: 'NewEmail', composerId: 'c', taskId: 't', forward: false, previousMail } as Route<'NewEmail'>;
const withoutTask = { __tpe: 'NewEmail', composerId: 'c', forward: false } as Route<'NewEmail'>;

/** A composer with a finished e-mail, and a fake server that responds to requests with the `answers` in turn. */
const compose = (route: Route<'NewEmail'>, ...answers: readonly Answer[]) => {
  const done: string[] = [];
  const requests: MailSendRequest[] = [];
  const thread = [
    { mailId: 'old', preview: '', from: { __tpe: 'UserEndPoint', userId: 'me' }, sendState: { __tpe: 'Sending' } },
  ] as unknown as EmailPreview[];
  const service = {
    threadFailure: undefined as RequestFailure['reason'] | undefined,
    onLook: (): unknown => undefined,
  };
  const choice: ComposerChoice = {
    sender: ['g', 'care@x.cz'] as never,
    recipients: new Map([['Cc', [['eva', 'eva@y.cz']]]]) as never,
  };
  const state = makeSourceRef(initialMainScreenState('company' as CustomerConfigId, 0));
  const open = () =>
    Effect.runSync(
      state
        .part('email')
        .update((email) => EmailStateSyntax.openComposer(email, route.composerId, { subject: 'Tea', ...choice })),
    );
  open();
  const write = (text: string) =>
    Effect.runSync(
      state.update((main) => ({
        ...main,
        email: EmailStateSyntax.changeComposer(main.email, (composer) => ({ ...composer, text })),
      })),
    );
  write('Hello');
  const session = {
    state,
    userId: 'me' as UserId,
    notices: {
      showNotice: (text: string) => Effect.sync(() => void done.push(text)),
      removeForForm: () => Effect.void,
    },
    runtime: {
      navigator: {
        close: () => Effect.sync(() => done.push('closed')),
        keepFormReachable: () => Effect.succeed(undefined),
      },
      routing: {
        email: {
          emailConversation: () =>
            Effect.suspend(() => {
              service.onLook();
              return service.threadFailure
                ? Effect.fail<RequestFailure>({ reason: service.threadFailure, message: '' })
                : Effect.succeed([...thread]);
            }),
          emailDetail: (id: string) => Effect.succeed(thread.find(({ mailId }) => mailId === id)),
          sendEmail: (_: unknown, request: MailSendRequest) =>
            Effect.suspend(() => {
              requests.push(request);
              return answers[requests.length - 1] ?? sent;
            }),
        },
      },
    },
  } as unknown as Session;
  return {
    ...{ done, requests, service, open, write },
    arrive: (preview = 'Hello', email = 'Eva@y.cz') => {
      const destination = new Map([['Cc', [{ source: { __tpe: 'EmailSource', email } }]]]);
      return thread.push({ ...thread[0]!, mailId: `new${thread.length}`, preview, destination } as never);
    },
    press: (afterMs = 0) =>
      Effect.gen(function* () {
        yield* TestClock.adjust(afterMs);
        const sending = yield* Effect.forkChild(sendEmail(route, session), { startImmediately: true });
        // The app checks for a minute whether the e-mail was sent. Meanwhile, the user goes on pressing buttons.
        for (let second = 0; second < 60; second += 4) {
          yield* TestClock.adjust('4 seconds');
          resetBackoff();
        }
        yield* Fiber.join(sending);
      }).pipe(Effect.provide(TestClock.layer()), Effect.runPromise),
    delivery: () => state.now().email.composers.get(route.composerId)?.delivery,
  };
};

test('sends an e-mail only once, however often the user presses Send', async () => {
  const { press, requests, done } = compose(inTask);
  await Promise.all([press(), press()]);
  await press();
  expect(done).toEqual(['Your e-mail was sent.', 'closed']);
  expect(requests).toEqual([
    {
      ...{ from: 'care@x.cz', gw: 'g', plaintextBody: 'Hello', subject: 'Tea', to: [], cc: ['eva@y.cz'], bcc: [] },
      ...{ attachments: [], mailAttachments: [], locale: 'en_US', addSignature: true },
      previousMail: { messageId: 'm', blockQuote: true, attachments: false, forward: false },
    },
  ]);
});

test.each<[string, Answer, string]>([
  ['is refused', Effect.succeed({ __tpe: 'RemoteServerUnavailable' }), 'The mail server was not available.'],
  [
    'has a wrong address',
    Effect.succeed({ __tpe: 'InvalidEmail', mail: 'eva@y.cz' as never }),
    'This e-mail address is not valid: eva@y.cz',
  ],
  ['is forbidden', Effect.fail({ reason: 'Forbidden', message: '' }), 'You do not have permission.'],
  ['never left the device', Effect.fail({ reason: 'NotArrived', message: '' }), 'Check your connection and try again.'],
])('keeps an e-mail that %s, and lets the user resend it', async (_, answer, reason) => {
  const { press, delivery, done } = compose(inTask, answer);
  await press();
  expect(done).toEqual([`Your e-mail was not sent. ${reason}`]);
  expect(delivery()).toBeUndefined();
  expect(JSON.stringify(logged())).not.toContain('eva@y.cz');
  await press();
  expect(done.at(-1)).toBe('closed');
});

test('sends no e-mail from a task while there is no connection, and reports that it was not sent', async () => {
  const { press, service, delivery, requests, done } = compose(inTask);
  service.threadFailure = 'NotArrived';
  await press();
  expect(requests).toEqual([]);
  expect(done).toEqual(['Your e-mail was not sent. Check your connection and try again.']);
  expect(delivery()).toBeUndefined();
});

test.each(['Broken', 'Overtaken'] as const)(
  'sends an e-mail even if its thread cannot be loaded: %s',
  async (reason) => {
    const { press, arrive, service, delivery, requests, done } = compose(inTask, Effect.fail(lostResponse));
    service.threadFailure = reason;
    arrive(); // earlier
    await press();
    expect(delivery()).toMatchObject({ __tpe: 'Doubtful', notFound: false });
    service.threadFailure = undefined;
    await press();
    expect(requests).toHaveLength(2);
    expect(done.at(-1)).toBe('closed');
  },
);

test('if a thread can no longer be loaded, does not claim that an e-mail was not sent, but sends it again', async () => {
  const { press, service, delivery, requests } = compose(
    inTask,
    Effect.suspend(() => {
      service.threadFailure = 'Broken';
      return Effect.fail(lostResponse);
    }),
  );
  await press();
  expect(delivery()).toMatchObject({ __tpe: 'Doubtful', notFound: false });
  await press(60_000);
  expect(requests).toHaveLength(2);
});

test('when the response was lost, finds out from the task whether the e-mail was sent', async () => {
  const { press, arrive, requests, done } = compose(
    inTask,
    Effect.suspend(() => {
      arrive();
      return Effect.fail(lostResponse);
    }),
  );
  await press();
  expect(requests).toHaveLength(1);
  expect(done.at(-1)).toBe('closed');
});

test('keeps looking for a sent e-mail if the service responds with 404 at first', async () => {
  const { press, arrive, service, done } = compose(
    inTask,
    Effect.suspend(() => {
      arrive();
      return Effect.fail(lostResponse);
    }),
  );
  let looks = 0;
  service.onLook = () => {
    service.threadFailure = ++looks === 2 ? 'Overtaken' : undefined;
  };
  await press();
  expect(done.at(-1)).toBe('closed');
});

test.each([
  ['does not mistake another e-mail for the sent one', 'Thank you, Eva.', 'Doubtful'],
  ['does not mistake an e-mail in another script for the sent one', 'Вибачте, я забула: Ann', 'Doubtful'],
  [
    'does not mistake a longer e-mail with the same beginning for the sent one',
    'Thank you, Eva.',
    'Doubtful',
    'Thank you.',
  ],
  ['does not mistake a shorter e-mail for the sent one', 'Thank you.', 'Doubtful', 'Thank you, Eva.'],
  ['does not mistake another e-mail for a sent one that has no letters', 'Thank you.', 'Doubtful', ':-)'],
  ['does not mistake an e-mail without text for the sent one', '', 'Doubtful'],
  ['does not mistake the same text to another person for the sent one', 'FYI', 'Doubtful', 'FYI', 'jan@y.cz'],
  ['recognises a short e-mail that ends with dots', 'Hi...', 'Sent', 'Hi...'],
  ['recognises the sent e-mail by a preview that is cut off and lacks Markdown characters', 'Your order 123 …', 'Sent'],
])(
  'when the response was lost, %s',
  async (_, preview, delivery, text = 'Your order #123 is on its way.', address?: string) => {
    const composed = compose(
      inTask,
      Effect.suspend(() => {
        composed.arrive(preview, address);
        return Effect.fail(lostResponse);
      }),
    );
    composed.write(text);
    await composed.press();
    expect(composed.delivery()?.__tpe).toBe(delivery);
  },
);

test('does not resend an e-mail that has arrived late, but lets the user send a changed version', async () => {
  const unchanged = compose(inTask, Effect.fail(lostResponse));
  await unchanged.press();
  expect(unchanged.delivery()).toMatchObject({ __tpe: 'Doubtful', notFound: true });
  unchanged.arrive();
  await unchanged.press();
  expect(unchanged.requests).toHaveLength(1);
  expect(unchanged.done.at(-1)).toBe('closed');

  const changed = compose(inTask, Effect.fail(lostResponse));
  await changed.press();
  changed.arrive();
  changed.write('Hello again');
  await changed.press();
  expect(changed.done).toEqual([expect.stringMatching(/^An earlier version of this e-mail was sent/)]);
  await changed.press();
  expect(changed.requests.map(({ plaintextBody }) => plaintextBody)).toEqual(['Hello', 'Hello again']);
  expect(changed.done.at(-1)).toBe('closed');
});

test('keeps looking for an unconfirmed e-mail while it can still arrive', async () => {
  const { press, arrive, service, requests, done } = compose(inTask, Effect.fail(lostResponse));
  await press();
  let looks = 0;
  service.onLook = () => ++looks === 3 && arrive();
  await press(); // each press starts a new test clock at zero, so the e-mail can still arrive
  expect(requests).toHaveLength(1);
  expect(done.at(-1)).toBe('closed');
});

test('does not resend an e-mail that has arrived because of a few error responses', async () => {
  const { press, arrive, service, requests, done } = compose(inTask, Effect.fail(lostResponse));
  await press();
  arrive();
  let looks = 0;
  service.onLook = () => {
    service.threadFailure = ++looks < 5 ? 'Broken' : undefined;
  };
  await press(57_000); // the app looks once more when the e-mail can no longer arrive
  expect(requests).toHaveLength(1);
  expect(done.at(-1)).toBe('closed');
});

test('lets the user decide whether to resend an e-mail without a task, because the app cannot check it', async () => {
  const { press, delivery, requests, done } = compose(withoutTask, Effect.fail(lostResponse));
  await press();
  expect(delivery()).toMatchObject({ __tpe: 'Doubtful', notFound: false });
  expect(done).toEqual([]);
  await press();
  expect(requests).toHaveLength(2);
  expect(done.at(-1)).toBe('closed');
});
