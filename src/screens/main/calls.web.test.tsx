import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { type OpenedServer, openServer } from '../../../standin/client';
import { showMainScreen, signInUser, type User } from '../../../test/mainScreen';
import { silenceConsole } from '../../../test/silenceConsole';
import { Effect, Redacted } from '../../effect';
import type { UserId } from '../../messages/shared/Ids';
import { reEmitCallEvents } from '../../platform/ActivityManagerModule';
import { listen, raise } from '../../platform/NativeEvents';
import { forgetUser } from './LogOut';
import { signIn } from './signIn';

const logged = silenceConsole();

const button = (name: string | RegExp) => page.getByRole('button', { name });
const press = (name: string | RegExp) => button(name).click();
const heading = (name: string) => page.getByRole('heading', { name });
const run = Effect.runPromise;

const annAndJana = async () => {
  const server = await openServer({ fresh: true, sendsInitialState: true });
  const [ann, jana] = [await signInUser('ann', server), await signInUser('jana', server)];
  const { call } = jana.runtime.routing;
  showMainScreen(ann);
  await expect.element(button(/Jana Malá/)).toBeVisible();
  return {
    ...{ server, ann, jana, janasCalls: call },
    janaCalls: (userId: UserId) =>
      run(call.dial({ target: { __tpe: 'UserTarget', userId }, skills: new Set(), hashTags: [] })),
  };
};

/** Lets Petr call the user during another call. The screen of the new call opens above the other one. */
const petrCalls = async ({ user }: User, server: OpenedServer) => {
  const { call } = (await signInUser('petr', server)).runtime.routing;
  await run(call.dial({ target: { __tpe: 'UserTarget', userId: user.userId }, skills: new Set(), hashTags: [] }));
  await expect.element(heading('Petr Dvořák')).toBeVisible();
};

test('opens a call above the current screen, shows it in a strip on all others, and keeps their content', async () => {
  const { server, ann, jana, janaCalls, janasCalls } = await annAndJana();
  await press('Team: Search');
  const search = page.getByRole('textbox', { name: 'Search' });
  await search.fill('clarke');
  const sessionId = await janaCalls(ann.user.userId);
  await expect.element(heading('Jana Malá')).toBeVisible();
  await press('Hold');
  await expect.element(heading('Jana Malá, on hold')).toBeVisible();
  await press('Back');
  await expect.element(search).toHaveFocus();
  await expect.element(search).toHaveValue('clarke');

  await press('Jana Malá, on hold');
  await expect.element(heading('Jana Malá, on hold')).toBeVisible();
  await run(ann.runtime.navigator.push({ __tpe: 'UserSingle', userId: jana.user.userId }));
  await expect.element(button('Hang up: Jana Malá')).toBeVisible();
  await run(janasCalls.release(sessionId));
  await expect.element(button('Hang up: Jana Malá')).not.toBeInTheDocument();
  await press('Back');
  await expect.element(search).toBeVisible(); // the call's screen was removed from the stack
  await expect.element(search).toHaveValue('clarke');
  await server.kill();
});

test.each([
  ['the next screen', [], 'Decline'],
  ['the next row', ['Back', 'Back'], 'Hang up: Petr Dvořák'],
])('does not end the next call on %s if the current caller hangs up a moment before the user', async (_, way, name) => {
  const { server, ann, janaCalls, janasCalls } = await annAndJana();
  await petrCalls(ann, server);
  const sessionId = await janaCalls(ann.user.userId);
  await expect.element(heading('Jana Malá')).toBeVisible();
  for (const step of way) await press(step);
  const hangUps = button(/^(Decline|Hang up)/);
  await expect.poll(() => hangUps.elements()).toHaveLength(2);
  await expect.element(hangUps.first()).toBeEnabled();
  await run(janasCalls.release(sessionId));
  await expect.poll(() => hangUps.elements()).toHaveLength(1);
  (button(name).element() as HTMLElement).click(); // at once, while `press` waits until the button is enabled
  await expect.element(button(name)).toBeEnabled();
  expect((await server.requests()).filter(({ path }) => path.endsWith('release'))).toHaveLength(1);
  await press(name);
  await expect.element(hangUps).not.toBeInTheDocument();
  await server.kill();
});

test('calls a colleague only once after a double press in their chat, and ends the call for both', async () => {
  const { server, janasCalls } = await annAndJana();
  await press(/Jana Malá/);
  await page.getByRole('textbox').fill('Are you');
  await server.simulateFault({ path: 'call/dial', fault: { status: 500 } });
  await press('Call');
  const notice = button('The call could not be started. Try again.');
  await expect.element(notice).toBeVisible();
  await button(/^Call$/).dblClick();
  await expect.element(button('Decline')).toBeVisible();
  await expect.element(notice).not.toBeInTheDocument(); // removed when the user retried
  const dialled = (await server.requests()).filter(({ path }) => path.endsWith('call/dial'));
  expect(dialled).toHaveLength(2);

  const microphone = page.getByRole('switch', { name: 'Microphone' });
  await microphone.click();
  await expect.element(microphone).not.toBeChecked();
  await press('Back');
  await expect.element(button('Call')).not.toBeInTheDocument();
  await press('Hang up: Jana Malá');
  await expect.element(button('Call')).toBeVisible();
  await expect.element(page.getByRole('textbox')).toHaveValue('Are you');
  const released = (await server.requests()).filter(({ path }) => path.endsWith('release'));
  const sessionId = released[0]?.path.split('/').at(-2) as Parameters<typeof janasCalls.transfer>[0];
  await expect(run(janasCalls.transfer(sessionId, { __tpe: 'AnonymousEndPoint' }))).rejects.toThrow('404');
  await server.kill();
});

const choose = (name: RegExp | string) => page.getByRole('radio', { name }).click();
const transfer = () => page.getByRole('button', { name: 'Transfer', exact: true }).click();

test('releases a call only after it has been transferred', async () => {
  const { server, ann, janaCalls } = await annAndJana();
  const countRequests = async (what: string) =>
    (await server.requests()).filter(({ path }) => path.endsWith(what)).length;
  await janaCalls(ann.user.userId);
  await press('Hold');
  await transfer();
  await expect.element(page.getByText('Choose who takes the call')).toBeVisible();
  await choose(/Petr Dvořák/);
  await server.simulateFault({ path: '/transfer', fault: { status: 500 } });
  await transfer();
  await expect.element(button(/^The call was not transferred and is still on hold/)).toBeVisible();
  await expect.element(page.getByRole('radio', { name: /Petr Dvořák/ })).toBeChecked();
  expect(await countRequests('/release')).toBe(0);

  await server.simulateFault({ path: '/transfer', fault: 'lost' });
  await transfer();
  await expect.element(button('Team: Search')).toBeVisible();
  expect([await countRequests('/transfer'), await countRequests('/release')]).toEqual([2, 1]);
  await server.kill();
});

test('shows the transfer hint at full width on a small phone, even if text is twice as large', async () => {
  await page.viewport(320, 568);
  onTestFinished(() => page.viewport(390, 700));
  const { server, ann, janaCalls } = await annAndJana();
  await janaCalls(ann.user.userId);
  await press('Hold');
  await transfer();
  const hint = page.getByText('Choose who takes the call');
  await expect.element(hint).toBeVisible();
  for (const text of document.querySelectorAll<HTMLElement>('[dir="auto"]')) {
    text.style.fontSize = `${2 * Number.parseFloat(getComputedStyle(text).fontSize)}px`;
  }
  expect(hint.element().getBoundingClientRect().width).toBeGreaterThan(250);
  await server.kill();
});

test.each<[string, () => Promise<void>]>([
  [
    'to a colleague',
    async () => {
      await press(/Jana Malá/);
      await expect.element(heading('Jana Malá')).toBeVisible();
    },
  ],
  [
    'to a number',
    async () => {
      await press(/^Call$/);
      await page.getByRole('textbox').fill('+420601999888');
    },
  ],
  [
    'back to a missed caller',
    async () => {
      await press('Menu');
      await press('Tasks');
      await press(/Zdeněk Dub/);
      await press('More options');
    },
  ],
])('does not report a failure if the response is lost but the call %s starts', async (_, prepare) => {
  const { server } = await annAndJana();
  await prepare();
  await server.simulateFault({ path: 'call/', fault: 'lost' });
  await page
    .getByRole('menuitem', { name: 'Call' })
    .or(button(/^Call$/))
    .click();
  await press('Decline');
  await expect.element(button('Decline')).not.toBeInTheDocument();
  await expect.element(button(/^The call was not started/)).not.toBeInTheDocument();
  await server.kill();
});

const goOfflineDuringCall = async (caller: string) => {
  await expect.element(heading(caller)).toBeVisible();
  await press('Back');
  await press('Menu');
  await press(/^Ann Baker/);
  await press('Go offline');
  await expect.element(page.getByText('Offline')).toBeVisible();
};

test('continues a call in offline mode, and removes it from the device when the user logs out', async () => {
  const { server, ann, jana } = await annAndJana();
  const { call } = (await signInUser('petr', server)).runtime.routing;
  const target = { __tpe: 'UserTarget', userId: ann.user.userId } as const;
  await run(call.dial({ target, skills: new Set(), hashTags: [] }));
  await goOfflineDuringCall('Petr Dvořák');
  const user = await run(signIn(ann.runtime, { userName: 'ann@example.com', password: Redacted.make('welcome') }));
  showMainScreen({ ...ann, user });
  await goOfflineDuringCall('Petr Dvořák');
  await run(forgetUser(ann.runtime));
  showMainScreen(jana);
  await expect.element(button(/Petr Dvořák/)).toBeVisible();
  await expect.element(button(/^(Hang up|Decline)/)).not.toBeInTheDocument();
  await server.kill();
});

test('removes a call from the device even if the user logs out without a connection', async () => {
  const { server, ann, janaCalls } = await annAndJana();
  await janaCalls(ann.user.userId);
  await goOfflineDuringCall('Jana Malá');
  await server.simulateFault({ path: '/auth/2', fault: 'never' });
  await run(forgetUser(ann.runtime));
  const onCall = vi.fn();
  await run(Effect.andThen(listen('call', onCall), reEmitCallEvents));
  expect(onCall).not.toHaveBeenCalled();
  await server.kill();
});

test.each([
  ['was dialled', 'ann', 'jana'],
  ['may have been answered', 'jana', 'ann'],
] as const)('does not end a call that %s on another device when the user logs out', async (_, caller, called) => {
  const { server, ann, jana } = await annAndJana();
  const { call } = (await signInUser(caller, server)).runtime.routing;
  const target = { __tpe: 'UserTarget', userId: { ann, jana }[called].user.userId } as const;
  const sessionId = await run(call.dial({ target, skills: new Set(), hashTags: [] }));
  await expect.element(heading('Jana Malá')).toBeVisible();
  await run(forgetUser(ann.runtime));
  await run(call.release(sessionId)); // the server would refuse this if the call had ended
  await server.kill();
});

test('keeps a call when the connection is lost, and closes a call that ended before the reconnect', async () => {
  const { server, ann, janaCalls, janasCalls } = await annAndJana();
  const sessionId = await janaCalls(ann.user.userId);
  await expect.element(heading('Jana Malá')).toBeVisible();
  await petrCalls(ann, server);
  await server.cutSockets();
  await expect.element(page.getByRole('status').getByText('Not connected')).toBeVisible();
  await run(janasCalls.release(sessionId));
  document.dispatchEvent(new Event('visibilitychange')); // reconnects at once instead of waiting for the next retry
  await expect.element(button('Hang up: Jana Malá')).not.toBeInTheDocument();
  await expect.element(heading('Petr Dvořák')).toBeVisible();
  await server.kill();
});

test('connects two callers with each other', async () => {
  const { server, ann, jana, janaCalls } = await annAndJana();
  await janaCalls(ann.user.userId);
  await expect.element(heading('Jana Malá')).toBeVisible();
  await petrCalls(ann, server);
  await press(/^Hold$/);
  await transfer();
  await page.getByRole('radiogroup', { name: 'ACTIVE CALLS' }).getByRole('radio', { name: 'Jana Malá' }).click();
  await transfer();
  await expect.element(button('Team: Search')).toBeVisible();
  await expect.element(button(/^Hang up/)).not.toBeInTheDocument();
  showMainScreen(jana);
  await expect.element(heading('Petr Dvořák')).toBeVisible();
  await server.kill();
});

test('opens what a pressed phone notification refers to, and logs an invalid notification', async () => {
  const { server, jana } = await annAndJana();
  raise('user', { userId: 'Jana' });
  const problem = 'Problem in Event Emitter listener for type: user';
  await expect.poll(logged).toContainEqual([problem, expect.any(Error)]);
  raise('user', { userId: jana.user.userId });
  await expect.element(heading('Jana Malá')).toBeVisible();
  raise('roomInvitation', {});
  await expect.element(page.getByRole('dialog', { name: 'Notifications' })).toBeVisible();
  await server.kill();
});
