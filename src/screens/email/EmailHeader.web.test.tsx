import { View } from 'react-native';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { mountInSession } from '../../../test/inSession';
import { Effect } from '../../effect';
import type { EmailMessage } from '../../messages/email/EmailMessage';
import type { UserId } from '../../messages/shared/Ids';
import type { UserInfo } from '../../messages/user/UserInfo';
import type { Route } from '../../services/navigation/Route';
import { Dimensions } from '../../ui/style/Dimensions';
import { EmailHeader } from './EmailHeader';

test('each name in an e-mail leads to its person, and a finger hits it', async () => {
  const source = { __tpe: 'EmailGatewaySource', gwId: 'g', account: 'care@example.com' };
  const party = (userId: string) => ({ __tpe: 'UserEndPoint', userId, source });
  const email = {
    mailId: '11111111-1111-11e0-8000-000000000001',
    from: party('petr'),
    destination: new Map([['To', [party('gone'), party('jana'), party('me')]]]),
  } as unknown as EmailMessage;
  const users = new Map(
    ['Petr', 'Jana'].map((name) => [name.toLowerCase() as UserId, { firstName: name, lastName: '' } as UserInfo]),
  );
  const opened: unknown[] = [];
  const push = (route: Route) => Effect.sync(() => void opened.push(route));
  mountInSession(
    <View>
      <EmailHeader email={email} known={{ users, currentUserId: 'me' as UserId, contacts: undefined }} />
    </View>,
    {
      runtime: { navigator: { push } },
    },
  );
  for (const name of ['Petr', 'Jana']) {
    const link = page.getByRole('link', { name });
    await link.click();
    expect(link.element().getBoundingClientRect().height).toBeGreaterThanOrEqual(Dimensions.target);
  }
  await expect.poll(() => opened).toEqual(['petr', 'jana'].map((userId) => ({ __tpe: 'UserSingle', userId })));
});
