import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { mountInSession } from '../../../test/inSession';
import type { FailureReason, RequestFailure } from '../../core/RequestFailure';
import { Effect } from '../../effect';
import type { EmailMessage, EmailMessageBody } from '../../messages/email/EmailMessage';
import type { ClientFileContent } from '../../messages/shared/ClientMessageContent';
import * as Files from '../../platform/Files';
import type { DownloadFileRequest } from '../../services/files/DownloadFileRequest';
import type { Route } from '../../services/navigation/Route';
import { emailDisplay } from './EmailDisplay';

const errors = vi.spyOn(console, 'error');
beforeEach(() => void errors.mockReset().mockImplementation(() => {}));

const { screen: Display, header, prepare } = emailDisplay;
const route = {
  __tpe: 'EmailDetail',
  mailId: '11111111-1111-11e0-8000-000000000001',
  taskId: 'task',
} as Route<'EmailDetail'>;
const account = { __tpe: 'EmailGatewaySource', gwId: 'g', account: 'care@example.com' };
const mail = (changes: Partial<EmailMessage>) =>
  ({
    ...{ mailId: route.mailId, taskId: route.taskId, subject: 'Tea', attachments: [], hashTags: [] },
    from: { __tpe: 'UserEndPoint', userId: 'gone', source: account },
    destination: new Map([['To', [{ __tpe: 'GatewayEndPoint', source: account }]]]),
    emailMessageBody: { __tpe: 'EmptyBody' },
    ...changes,
  }) as EmailMessage;

const show = async (answer: Effect.Effect<EmailMessage, RequestFailure>) => {
  const done: unknown[] = [];
  const note = (...what: unknown[]) => Effect.sync(() => void done.push(what.join(' ')));
  const screen = (
    <>
      {header(route, null as never)}
      <Display route={route} />
    </>
  );
  const session = mountInSession(screen, {
    runtime: {
      navigator: { push: ({ __tpe }: Route) => note(__tpe), openDrawer: () => Effect.void },
      routing: { email: { emailDetail: () => answer, markRead: (mailId: string) => note('read', mailId) } },
      httpService: { token: () => Effect.succeed('token') },
      fileDownload: {
        open: ({ path }: DownloadFileRequest) => note(path),
        cachedEmailAttachment: (fileId: string) => Effect.succeed(`/cache/${fileId}`),
      },
    },
  });
  await Effect.runPromise(prepare!(route, session));
  return done;
};
const button = (name: string) => page.getByRole('button', { name });
const title = (name: string) => page.getByRole('heading', { name, exact: true });
const file = (fileId: string, more: Partial<ClientFileContent> = {}) =>
  ({ fileId, fileName: `${fileId}.png`, mimeType: 'image/png', size: 1, ...more }) as ClientFileContent;

test.each<[string, EmailMessageBody, string]>([
  ['plain text', { __tpe: 'PlainTextBody', body: 'Hello\n<b>there</b>' }, 'Hello <b>there</b>'],
  ['Markdown', { __tpe: 'MarkDownBody', body: 'Hello **there**' }, 'Hello there'],
  ['no text', { __tpe: 'EmptyBody' }, 'From'],
])('shows an e-mail with %s, and marks it as read', async (_, emailMessageBody, expected) => {
  const done = await show(Effect.succeed(mail({ emailMessageBody })));
  await expect.element(page.getByText(expected)).toBeVisible();
  await expect.element(page.getByText('Fromcare@example.com')).toBeVisible();
  expect(done).toEqual([`read ${route.mailId}`]);
  await button('Forward').click();
  expect(done.at(-1)).toBe('NewEmail');
});

test('shows images in the text, logs a missing one, and lists only the other files', async () => {
  const svg = '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="300"/>';
  await Effect.runPromise(Files.writeBlob('/cache/here', new Blob([svg], { type: 'image/svg+xml' })));
  const done = await show(
    Effect.succeed(
      mail({
        emailMessageBody: { __tpe: 'HtmlBody', body: '<p>Look</p><img src="cid:a"><img src="cid:b" alt="Map">' },
        attachments: [
          file('here', { contentId: 'a' }),
          file('missing', { contentId: 'b' }),
          file('logo', { contentId: 'c' }),
          file('nameless', { fileName: '' }),
        ],
      }),
    ),
  );
  await page.frameLocator(page.getByTitle('E-mail')).getByText('Look').click();
  await expect.poll(() => document.querySelector('iframe')!.clientHeight).toBeGreaterThan(300);
  expect(errors).toHaveBeenCalledWith('Failed to load an inline image', expect.anything());
  await button('File').click();
  await button('logo.png').click();
  expect(done.slice(1)).toEqual(['email/attachment/nameless', 'email/attachment/logo']);
  await expect.element(button('missing.png')).not.toBeInTheDocument();
});

test('lists the files only once the text above them has its final height', async () => {
  const answer = Effect.succeed(
    mail({
      emailMessageBody: { __tpe: 'HtmlBody', body: '<p style="height: 900px">Look</p><img src="cid:a">' },
      attachments: [file('plan'), file('missing', { contentId: 'a' })],
    }),
  );
  const heights = new Set<number>();
  const begun = performance.now();
  const watch = new MutationObserver(() => {
    if (performance.now() - begun > 5000) return; // after 5 s, the app no longer waits for images
    if (button('plan.png').elements().length > 0) heights.add(document.querySelector('iframe')!.clientHeight);
  });
  watch.observe(document.body, { subtree: true, childList: true, attributes: true });
  await show(answer);
  await button('plan.png').click();
  watch.disconnect();
  expect(Math.min(...heights)).toBeGreaterThan(900);
});

test('reports an e-mail that could not be loaded, and lets the user retry', async () => {
  let reason: FailureReason | undefined = 'Unanswered';
  const done = await show(
    Effect.suspend(() =>
      reason
        ? Effect.fail({ reason, message: '' })
        : Effect.succeed(
            mail({ sendState: { __tpe: 'SendFailed', err: { __tpe: 'RemoteServerUnavailable' }, at: 0 } }),
          ),
    ),
  );
  await expect.element(page.getByText('This could not be loaded. Check your connection')).toBeVisible();
  await expect.element(title('E-mail')).toBeInTheDocument();
  expect(done).toEqual([]);
  reason = 'Overtaken';
  await button('Try again').click();
  await expect.element(page.getByText('This e-mail is no longer available.')).toBeVisible();
  reason = undefined;
  await button('Try again').click();
  await expect.element(page.getByText('Not sent. The mail server was not available.')).toBeVisible();
  await expect.element(title('Tea')).toBeVisible();
});
