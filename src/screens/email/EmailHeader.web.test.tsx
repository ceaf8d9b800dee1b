import { View } from 'react-native';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { mountInSession } from '../../../test/inSession';
import { Effect } from '../../effect';
import type { EmailMessage } from '../../messages/email/EmailMessage';
import type { UserId } from '../../messages/shared/Ids';
import type { UserInfo } from '../../messages/user/UserInfo';
import type { Route } from '../../services/navigation/Route';
import { Container } from '../../ui/style/Container';
import { Dimensions } from '../../ui/style/Dimensions';
import { EmailHeader } from './EmailHeader';

const show = (to: readonly string[]) => {
  const source = { __tpe: 'EmailGatewaySource', gwId: 'g', account: 'care@example.com' };
  const party = (userId: string) => ({ __tpe: 'UserEndPoint', userId, source });
  const email = {
    mailId: '11111111-1111-11e0-8000-000000000001',
    from: party('petr'),
    destination: new Map([['To', to.map(party)]]),
  } as unknown as EmailMessage;
  const users = new Map(
    ['Petr', 'Jana'].map((name) => [name.toLowerCase() as UserId, { firstName: name, lastName: '' } as UserInfo]),
  );
  const opened: unknown[] = [];
  const push = (route: Route) => Effect.sync(() => void opened.push(route));
  mountInSession(
    <View style={Container.fill}>
      <EmailHeader email={email} known={{ users, currentUserId: 'me' as UserId, contacts: undefined }} />
    </View>,
    {
      runtime: { navigator: { push } },
    },
  );
  return opened;
};

test("opens a colleague's chat when their name is pressed, and makes the links large enough for a finger", async () => {
  const opened = show(['gone', 'jana', 'me']);
  for (const name of ['Petr', 'Jana']) {
    const link = page.getByRole('link', { name });
    await link.click();
    expect(link.element().getBoundingClientRect().height).toBeGreaterThanOrEqual(Dimensions.minTouchSize);
  }
  await expect.poll(() => opened).toEqual(['petr', 'jana'].map((userId) => ({ __tpe: 'UserSingle', userId })));
});

test('shows only the first six of many recipients until the user presses them', async () => {
  show([...Array(23).fill('gone'), 'jana']);
  const [more, last] = [page.getByRole('button', { name: 'and 18 others' }), page.getByRole('link', { name: 'Jana' })];
  await expect.element(more).toHaveTextContent(/^(care@example.com,? ){6}and 18 others$/);
  await expect.element(last).not.toBeInTheDocument();
  await more.click();
  await expect.element(last).toBeVisible();
  await expect.element(more).not.toBeInTheDocument();
});
