import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { mountInSession } from '../../../test/inSession';
import { Deferred, Effect } from '../../effect';
import type { E164, UserId } from '../../messages/shared/Ids';
import type { UserCallSetting, UserInfo } from '../../messages/user/UserInfo';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import type { UserRoutingResult } from '../../services/api/UserRouting';
import { type ChangeProfile, makeChangeProfile } from '../../session/team/changeProfile';
import { initialUserAuxTeamState } from '../../session/team/UserAuxTeamState';
import * as UserAuxTeamStateSyntax from '../../session/team/UserAuxTeamStateSyntax';
import { settingsScreen } from './SettingsScreen';

const { screen: Settings } = settingsScreen;

/** The state of the mocked phone. `checks` counts how often the app has read `exempt`. */
const phone = vi.hoisted(() => ({ sim: '', exempt: false, checks: 0 }));
vi.mock('../../platform/Platform', () => ({ isAndroid: true, isBrowser: true, androidApiLevel: 35 }));
vi.mock('../../platform/LoggerModule', () => ({ bugfenderDeviceId: Effect.succeed('phone-7') }));
vi.mock('../../platform/StateManagerModule', () => ({
  readSimNumber: Effect.sync(() => phone.sim),
  requestIgnoreAndroidOpts: Effect.void,
  getRecentDial: Effect.never,
  getAppId: Effect.never,
  isIgnoringAndroidOpts: Effect.sync(() => {
    phone.checks++;
    return phone.exempt;
  }),
}));

const errors = vi.spyOn(console, 'error');
beforeEach(() => {
  errors.mockReset().mockImplementation(() => {});
  Object.assign(phone, { sim: '', exempt: false, checks: 0 });
});
afterEach(() => void vi.useRealTimers());

const saved: UserRoutingResult = { __tpe: 'UserModifiedSuccessfully' };
const show = (calls: UserCallSetting, answer: Effect.Effect<UserRoutingResult, unknown> = Effect.succeed(saved)) => {
  const sent: UserInfo[] = [];
  const modifyUser = (user: UserInfo) =>
    Effect.andThen(
      Effect.sync(() => void sent.push(user)),
      answer,
    );
  const ownProfile: UserInfo = {
    ...UserInfoSyntax.makeInvitedUser('me' as UserId, 'me@example.com'),
    position: 'Agent',
    calls,
  };
  const users = new Map([[ownProfile.id, ownProfile]]);
  const session = mountInSession(<Settings route={{ __tpe: 'Settings' }} />, {
    state: { userAuxTeam: { ...initialUserAuxTeamState, users } },
    runtime: { routing: { user: { modifyUser } } },
    session: { changeProfile: (...asked: Parameters<ChangeProfile>) => changeProfile(...asked) },
  });
  const changeProfile = makeChangeProfile(session, { ensureProfilesCurrent: Effect.void });
  return { sent, ownProfile, state: session.state };
};
const row = (name: string) => page.getByRole('checkbox', { name });
const dialog = page.getByText('Cannot read your phone number');

const forward = { onlyWhenOffline: true, destination: '+420111222333' as E164 };
const mine = (active: boolean) => ({ destination: '+420777123456' as E164, active });
test.each<[string, UserCallSetting, string, string, UserCallSetting]>([
  ['call waiting off', { callWaiting: true, forward }, '', 'Call waiting', { callWaiting: false, forward }],
  [
    'GSM calling on with the previous number',
    { callWaiting: true, mobileGSM: mine(false) },
    '+420 602 000 111',
    'GSM calling',
    { callWaiting: true, mobileGSM: mine(true) },
  ],
  [
    'GSM calling on with the number of the SIM card',
    { callWaiting: false, forward },
    '+420 777 123 456',
    'GSM calling',
    { callWaiting: false, forward, mobileGSM: mine(true) },
  ],
])('turns %s, and keeps the rest of the profile', async (_, calls, sim, name, expected) => {
  phone.sim = sim;
  const { sent, ownProfile } = show(calls);
  await row(name).click();
  await vi.waitFor(() => expect(sent).toEqual([{ ...ownProfile, calls: expected }]));
  expect(errors).not.toHaveBeenCalled();
});

test.each(['', '777 123 456'])('tells the user that "%s" on the SIM card is not a usable number', async (sim) => {
  phone.sim = sim;
  const { sent } = show({ callWaiting: true });
  await row('GSM calling').click();
  await dialog.click();
  await expect.element(dialog).not.toBeInTheDocument();
  await row('GSM calling').click();
  await expect.element(dialog).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).not.toBeInTheDocument();
  expect(sent).toEqual([]);
});

test('logs a refused change, and ignores other changes until the response has come', async () => {
  const answer = Deferred.makeUnsafe<UserRoutingResult>();
  const { sent } = show({ callWaiting: true, mobileGSM: mine(true) }, Deferred.await(answer));
  await row('Call waiting').click();
  await row('GSM calling').click();
  expect(sent).toHaveLength(1);
  Effect.runSync(Deferred.succeed(answer, { __tpe: 'Unauthorized' }));
  await vi.waitFor(() =>
    expect(errors).toHaveBeenCalledWith('Failed to save User', expect.objectContaining({ reason: 'Forbidden' })),
  );
  await row('GSM calling').click();
  await vi.waitFor(() => expect(sent).toHaveLength(2));
});

test('polls for a minute to find out whether the user has turned off battery optimizations', async () => {
  show({ callWaiting: true });
  const battery = row('Turned off battery optimizations');
  await expect.element(page.getByText('DeviceId: phone-7')).toBeVisible();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  await battery.click();
  await vi.advanceTimersByTimeAsync(120_000);
  expect(phone.checks).toBe(1 + 12);
  await battery.click();
  await vi.advanceTimersByTimeAsync(9000);
  phone.exempt = true;
  await vi.advanceTimersByTimeAsync(120_000);
  expect(phone.checks).toBe(1 + 12 + 2);
  await expect.element(battery).toBeChecked();
  await expect.element(battery).toBeDisabled();
});

test('keeps the first change when a second one follows before the server has pushed the profile', async () => {
  const { sent, ownProfile } = show({ callWaiting: true, mobileGSM: mine(false) });
  await row('Call waiting').click();
  await expect.element(row('Call waiting')).not.toBeChecked();
  await row('GSM calling').click();
  await vi.waitFor(() => expect(sent).toHaveLength(2));
  expect(sent[1]).toEqual({ ...ownProfile, calls: { callWaiting: false, mobileGSM: mine(true) } });
});

test('treats a change as saved when the server pushes it, even if the response was lost', async () => {
  const { sent, state } = show({ callWaiting: true }, Effect.fail({ reason: 'Unanswered', message: 'Lost' }));
  await row('Call waiting').click();
  await vi.waitFor(() => expect(sent).toHaveLength(1));
  const user = sent[0]!;
  Effect.runSync(state.part('userAuxTeam').update((team) => UserAuxTeamStateSyntax.updateUser(team, { user })));
  await expect.element(row('Call waiting')).not.toBeChecked();
  expect(errors).not.toHaveBeenCalled();
});
