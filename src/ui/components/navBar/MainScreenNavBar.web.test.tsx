import { Text, View } from 'react-native';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { mountInSession } from '../../../../test/inSession';
import { Effect } from '../../../effect';
import type { CxId } from '../../../messages/shared/Ids';
import { initialTaskNotificationState } from '../../../session/feed/TaskNotificationState';
import type { ConnectionProblem, MainScreenState } from '../../../session/MainScreenState';
import { LogInAgainContext } from './ConnectionStatus';
import { CounterDrawerButton } from './CounterDrawerButton';
import { MainScreenNavBar, NavBarTitle } from './MainScreenNavBar';

const done: string[] = [];
const record = (what: string) => Effect.sync(() => void done.push(what));
const runtime = { navigator: { popOrExit: record('back'), openDrawer: record } };
const show = (leading: 'back' | 'menu', unseenCount: number) =>
  mountInSession(
    <MainScreenNavBar leading={leading}>
      <NavBarTitle>Tasks</NavBarTitle>
      <CounterDrawerButton />
    </MainScreenNavBar>,
    { state: { taskNotifications: { ...initialTaskNotificationState, unseenCount } }, runtime },
  );

test('has buttons to go back, to open the menu and to open the notifications', async () => {
  show('back', 123);
  await expect.element(page.getByRole('heading', { name: 'Tasks' })).toBeVisible();
  await page.getByRole('button', { name: 'Back' }).click();
  await page.getByText('123').click();
  show('menu', 0);
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('button', { name: 'Notifications', exact: true }).click();
  expect(done).toEqual(['back', 'right', 'left', 'right']);
  await expect.element(page.getByText('0')).not.toBeInTheDocument();
});

test('shows connection problems without moving the screen, and a login button after a refused login', async () => {
  const mountWithProblem = (problem: Partial<Record<'connectionProblem', ConnectionProblem>>) =>
    mountInSession(
      <LogInAgainContext value={record('login')}>
        <View>
          <MainScreenNavBar leading="menu" />
          <Text>First row</Text>
        </View>
      </LogInAgainContext>,
      { state: problem, runtime },
    );
  const top = () => page.getByText('First row').element().getBoundingClientRect().top;
  done.length = 0;
  const line = page.getByRole('status');
  const logIn = page.getByRole('button', { name: 'Log in' });
  mountWithProblem({});
  await expect.element(line).toHaveTextContent(/^$/);
  const before = top();
  mountWithProblem({ connectionProblem: 'Offline' });
  await expect.element(line).toHaveTextContent('Not connected');
  await expect.element(logIn).not.toBeInTheDocument();
  expect(top()).toBe(before);
  mountWithProblem({ connectionProblem: 'LoginRefused' });
  await expect.element(line).toHaveTextContent('Your password is no longer accepted.');
  expect(top()).toBe(before);
  await logIn.click();
  expect(done).toEqual(['login']);
});

test('turns yellow while the app is offline or not connected yet', async () => {
  const pollBarColour = (state: Partial<MainScreenState>) => {
    mountInSession(<MainScreenNavBar leading="menu" />, { state, runtime });
    return expect.poll(() => getComputedStyle(page.getByRole('banner').element()).backgroundColor);
  };
  const connectionId = 'cx' as CxId;
  const [green, yellow] = ['rgb(36, 155, 96)', 'rgb(216, 179, 15)'];
  await pollBarColour({ connectionId }).toBe(green);
  await pollBarColour({ connectionId, connectionProblem: 'Offline' }).toBe(yellow);
  await pollBarColour({}).toBe(yellow);
});
