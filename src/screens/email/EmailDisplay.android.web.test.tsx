import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { mountInSession } from '../../../test/inSession';
import { Effect } from '../../effect';
import type { EmailMessage } from '../../messages/email/EmailMessage';
import type { Route } from '../../services/navigation/Route';
import { emailDisplay } from './EmailDisplay';

vi.mock('../../platform/Platform', () => ({ isAndroid: true, isBrowser: true, androidApiLevel: 35 }));

test('an e-mail that is too long for its web view fills the screen, so that its page can scroll', async () => {
  const { screen: Display, prepare } = emailDisplay;
  const route = { __tpe: 'EmailDetail', mailId: 'mail', taskId: 'task' } as Route<'EmailDetail'>;
  const email = {
    ...{ mailId: 'mail', taskId: 'task', hashTags: [], destination: new Map() },
    attachments: Array.from({ length: 20 }, (_, index) => ({ fileId: `${index}`, fileName: `Photo ${index}` })),
    from: { __tpe: 'UserEndPoint', userId: 'ann', source: { __tpe: 'EmailGatewaySource', gwId: 'g', account: 'a' } },
    emailMessageBody: { __tpe: 'HtmlBody', body: '<p style="height: 30000px">Look</p>' },
  } as unknown as EmailMessage;
  const session = mountInSession(<Display route={route} />, {
    runtime: { routing: { email: { emailDetail: () => Effect.succeed(email), markRead: () => Effect.void } } },
  });
  await Effect.runPromise(prepare!(route, session));
  await expect.element(page.getByText('Photo 0')).toBeVisible();
  const getHeight = () => document.querySelector('iframe')?.clientHeight;
  await expect.poll(getHeight).toBeLessThan(window.innerHeight);
  expect(getHeight()).toBeGreaterThan(100);
});
