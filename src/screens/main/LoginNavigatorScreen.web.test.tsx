import { Text } from 'react-native';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { type OpenedServer, openServer } from '../../../standin/client';
import { mount } from '../../../test/mount';
import { recordAnnouncements } from '../../../test/recordAnnouncements';
import { silenceConsole } from '../../../test/silenceConsole';
import { Effect, Redacted } from '../../effect';
import * as CredentialStore from '../../platform/CredentialStore';
import { raise } from '../../platform/NativeEvents';
import { LocalStorageRuntime } from '../../services/LocalStorageRuntime';
import { build, type MobileRuntime } from '../../services/MobileRuntime';
import { RuntimeContext, type Signal } from '../../ui/framework/component';
import { LoginNavigatorScreen } from './LoginNavigatorScreen';
import type { LaunchActions, LaunchParameters } from './launchParameters';

interface MainScreenProps extends LaunchActions {
  readonly signal: Signal<'GoOffline' | 'LogInAgain'>;
}
/** Replaces the main screen with two links: one goes offline, the other returns to the login form. */
vi.mock('./MainScreen', () => ({
  MainScreen: ({ signal, openNotifications }: MainScreenProps) => {
    const leave = (where: 'GoOffline' | 'LogInAgain') =>
      Effect.runFork(Effect.andThen(runtime.httpService.signOut, signal(where)));
    return (
      <>
        <Text onPress={() => leave('GoOffline')}>{openNotifications ? 'Signed in, notifications' : 'Signed in'}</Text>
        <Text onPress={() => leave('LogInAgain')}>Log in again</Text>
      </>
    );
  },
}));

silenceConsole();
vi.mocked(LocalStorageRuntime.loadDrafts).mockRestore();

const { runPromise } = Effect;
const start = (parameters: LaunchParameters = {}) =>
  mount(
    <RuntimeContext value={runtime}>
      <LoginNavigatorScreen prop={parameters} />
    </RuntimeContext>,
  );
const remember = (userName: string, password: string) =>
  runPromise(CredentialStore.set({ userName, password: Redacted.make(password) }));

let server: OpenedServer;
let runtime: MobileRuntime;
beforeEach(async () => {
  localStorage.clear();
  await runPromise(CredentialStore.reset);
  server = await openServer();
  runtime = await runPromise(build);
  await runPromise(runtime.httpService.useServers([server]));
  return () => server.kill();
});
const paths = async () => (await server.requests()).map(({ path }) => path);

const email = page.getByRole('textbox', { name: 'E-mail' });
const password = page.getByLabelText('Password');
const button = (name: string) => page.getByRole('button', { name, exact: true });
const signedIn = page.getByText('Signed in');

test('signs in by itself with stored credentials', async () => {
  await remember('Ann@Example.com', 'welcome');
  start();
  await expect.element(signedIn).toBeVisible();
});

test('performs the action of a phone notification only once, not again after offline mode', async () => {
  await remember('ann@example.com', 'welcome');
  start({ roomInvitationId: '00000001-0000-1000-8000-000000000001' });
  await page.getByText('Signed in, notifications').click();
  await button('Go online').click();
  await expect.element(page.getByText('Signed in', { exact: true })).toBeVisible();
});

test('remembers a phone notification that the user presses in offline mode, but not for the next user', async () => {
  await remember('ann@example.com', 'welcome');
  start();
  await signedIn.click();
  await expect.element(button('Go online')).toBeVisible();
  raise('roomInvitation', {});
  await button('Go online').click();
  await page.getByText('Signed in, notifications').click();
  raise('roomInvitation', {});
  await button('Log out').click();
  await expect.element(button('Log in')).toBeVisible();
  raise('roomInvitation', {}); // an old notification of the last user
  await email.fill('petr@example.com');
  await password.fill('welcome');
  await button('Log in').click();
  await expect.element(page.getByText('Signed in', { exact: true })).toBeVisible();
});

test('reports a wrong password, and keeps the typed text', async () => {
  start();
  await email.click();
  const top = () => email.element().getBoundingClientRect().top;
  const before = top();
  await userEvent.keyboard('ann@example.com{Enter}Welcome{Enter}');
  await expect.element(page.getByText('Wrong e-mail or password')).toBeVisible();
  await expect.poll(top).toBe(before);
  await expect.element(email).toHaveValue('ann@example.com');
  await expect.element(password).toHaveValue('Welcome');
  await expect.element(password).toHaveFocus();

  await password.fill('welcome');
  await button('Log in').click();
  await expect.element(signedIn).toBeVisible();
  start();
  await expect.element(signedIn).toBeVisible();
});

test('explains why the login button is disabled, and ignores a space after the e-mail', async () => {
  start();
  await email.fill('ann@example');
  await password.fill('welc');
  await expect.element(page.getByText('This is not an e-mail address')).toBeVisible();
  await email.fill('ann@example.com ');
  await expect.element(page.getByText('Passwords have at least 5 characters')).toBeVisible();
  await expect.element(button('Log in')).toBeDisabled();
  await password.fill('welcome');
  await button('Log in').click();
  await expect.element(signedIn).toBeVisible();
});

test('signs in even if storage is full, and again after offline mode', async () => {
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new Error('Full');
  });
  onTestFinished(() => void vi.mocked(Storage.prototype.setItem).mockRestore());
  start();
  await email.fill('ann@example.com');
  await password.fill('welcome');
  await userEvent.keyboard('{Enter}');
  await signedIn.click();
  await button('Go online').click();
  await expect.element(signedIn).toBeVisible();
});

test('announces offline mode, and keeps it across restarts until the user goes online or logs out', async () => {
  const heard = recordAnnouncements();
  await remember('ann@example.com', 'welcome');
  start();
  await signedIn.click();
  await expect.poll(() => heard).toEqual(['You are in offline mode']);
  await expect.element(page.getByText('You are in offline mode')).toBeVisible();
  start();
  await server.simulateFault({ path: '/auth/1', fault: { status: 503 } });
  await button('Go online').click();
  await expect.element(page.getByText('Failed to connect, bad connection')).toBeVisible();
  await button('Go online').click();
  await signedIn.click();

  await button('Log out').click();
  await expect.element(email).toHaveValue('');
  await expect.element(password).toHaveValue('');
  start();
  await expect.element(button('Log in')).toBeDisabled();
});

test('asks for the new password if it has changed during offline mode', async () => {
  await remember('ann@example.com', 'old password');
  localStorage.setItem('offline-state', 'true');
  start();
  await button('Go online').click();
  await expect.element(page.getByText('Wrong e-mail or password')).toBeVisible();
  await expect.element(email).toHaveValue('ann@example.com');
  await password.fill('welcome');
  await button('Log in').click();
  await expect.element(signedIn).toBeVisible();
});

test('goes online as the same user, even if another user has signed in from another window', async () => {
  await remember('ann@example.com', 'welcome');
  start();
  await signedIn.click();
  await remember('petr@example.com', 'welcome');
  await button('Go online').click();
  await expect.element(signedIn).toBeVisible();
  expect(await runPromise(runtime.httpService.credentials)).toMatchObject({ userName: 'ann@example.com' });
});

test('asks whether to delete unsent texts when the user logs out, even after a restart', async () => {
  const userId = '00000001-0000-1000-8000-000000000001';
  const comments = { [userId]: { draft: 'Half a comment', sending: [] } };
  localStorage.setItem(`writing/${userId}`, JSON.stringify({ comments }));
  localStorage.setItem('last-user', userId);
  localStorage.setItem('offline-state', 'true');
  start();
  await button('Log out').click();
  await expect.element(page.getByRole('dialog')).toHaveTextContent('Comments on tasks');
  await button('Keep them').click();
  expect(localStorage).toHaveProperty(`writing/${userId}`);
  await button('Log out').click();
  await button('Delete and log out').click();
  await expect.element(email).toBeVisible();
  expect(localStorage).not.toHaveProperty(`writing/${userId}`);
});

test('shows the login form, filled in with the stored credentials, when the response is lost', async () => {
  await remember('ann@example.com', 'welcome');
  await server.simulateFault({ path: '/auth/1', fault: 'lost' });
  start();
  await expect.element(page.getByText('Failed to connect, bad connection')).toBeVisible();
  await expect.element(email).toHaveValue('ann@example.com');
  await userEvent.keyboard('{Enter}');
  await expect.element(signedIn).toBeVisible();
});

test('signs in with the stored credentials when the network returns, unless the user has begun to type', async () => {
  await remember('ann@example.com', 'welcome');
  await server.simulateFault({ path: '/auth/1', fault: 'unheard' });
  start();
  const findNetwork = () => window.dispatchEvent(new Event('online'));
  await password.click();
  findNetwork();
  document.execCommand('insertText', false, '!'); // while the app reads the stored credentials
  await expect.element(password).toHaveValue('welcome!');
  await password.fill('welcome');
  expect((await paths()).filter((path) => path === '/auth/1')).toHaveLength(1);
  findNetwork();
  await expect.element(signedIn).toBeVisible();
});

test('no longer signs in by itself once Android has closed the screen, although the app goes on running', async () => {
  await remember('ann@example.com', 'welcome');
  await server.simulateFault({ path: '/auth/1', fault: 'unheard' });
  start();
  await expect.element(page.getByText('Failed to connect, bad connection')).toBeVisible();
  const before = await paths();
  mount(<Text>Closed</Text>);
  window.dispatchEvent(new Event('online'));
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(await paths()).toEqual(before);
});

test('keeps the e-mail, but not the password, when the user has to log in again', async () => {
  await remember('ann@example.com', 'welcome');
  start();
  await page.getByText('Log in again').click();
  await expect.element(email).toHaveValue('ann@example.com');
  await expect.element(password).toHaveValue('');
  await password.fill('welcome');
  await button('Log in').click();
  await expect.element(signedIn).toBeVisible();
});

test('suggests retrying a password reset only if no response came, and never reveals who has an account', async () => {
  start();
  await email.fill('ann+work@example.com');
  await button('Forgot your password?').click();
  await expect.element(button('Reset password')).toBeVisible();
  await userEvent.keyboard('{Escape}'); // acts as the back button of a phone
  await button('Forgot your password?').click();
  await server.simulateFault({ path: '/auth/reset', fault: 'lost', times: 3 });
  await button('Reset password').click();
  await expect.element(page.getByText('Check your connection and try again.')).toBeVisible();
  await server.simulateFault({ path: '/auth/reset', fault: { status: 500 } });
  await email.click();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('a link is on its way')).toBeVisible();
  expect((await paths()).at(-1)).toBe('/auth/reset/ann%2Bwork%40example.com');
  await expect.element(button('Log in')).toBeVisible();
  await expect.element(email).toHaveValue('ann+work@example.com');
});

test('shows the logo of the test servers after ten taps, even after a restart, until ten more taps', async () => {
  start();
  const logo = page.getByRole('img', { name: 'Quelvan' });
  const picture = () => logo.element().querySelector('img')?.src;
  const tap = async (times: number) => {
    for (let i = 0; i < times; i++) await logo.click();
  };
  await expect.element(logo).toBeVisible();
  const usual = picture();
  await tap(9);
  expect(picture()).toBe(usual);
  await tap(1);
  expect(picture()).not.toBe(usual);
  start();
  await expect.poll(picture).not.toBe(usual);
  await tap(10);
  expect(picture()).toBe(usual);
});
