import * as TestClock from 'effect/testing/TestClock';
import { expect, test, vi } from 'vitest';
import { change } from '../../core/change';
import { Logger } from '../../core/Logger';
import type { RequestFailure } from '../../core/RequestFailure';
import { makeSourceRef } from '../../core/SourceRef';
import { Effect, Fiber } from '../../effect';
import type { CustomerConfigId, UserId } from '../../messages/shared/Ids';
import type { UserInfo } from '../../messages/user/UserInfo';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import { initialMainScreenState, type MainScreenState } from '../../session/MainScreenState';
import type { Session } from '../../session/Session';
import { sendInvitations } from './inviteUsers';

const lost: RequestFailure = { reason: 'Unanswered', message: 'Lost' };

/** A form with these addresses, and a server whose responses are always lost. */
const setUp = (...addresses: readonly string[]) => {
  vi.spyOn(Logger, 'error').mockImplementation(() => {});
  const sent: UserInfo[] = [];
  const close = vi.fn(() => Effect.succeed(true));
  const state = makeSourceRef<MainScreenState>({
    ...initialMainScreenState('firm' as CustomerConfigId, 0),
    invitationForm: addresses.map((email) => ({ email })),
  });
  const createUser = (user: UserInfo) => Effect.suspend(() => Effect.fail(sent.push(user) && lost));
  const runtime = {
    routing: { user: { createUser } },
    navigator: { close, keepFormReachable: () => Effect.succeed(undefined) },
  };
  const untilOutcomeKnown = Effect.sleep('3 seconds');
  const notices = {
    showNotice: () => Effect.void,
    removeStartingWith: () => Effect.void,
    removeForForm: () => Effect.void,
  };
  const send = sendInvitations({ __tpe: 'InviteUsers' }, {
    state,
    runtime,
    notices,
    untilOutcomeKnown,
  } as unknown as Session);
  const press = () =>
    Effect.gen(function* () {
      const sending = yield* Effect.forkChild(send, { startImmediately: true });
      for (const _ of addresses) yield* TestClock.adjust('3 seconds'); // each invitation waits for a push message
      yield* Fiber.join(sending);
    }).pipe(Effect.provide(TestClock.layer()), Effect.runPromise);
  const form = () => state.now().invitationForm;
  const arrive = (...users: readonly UserInfo[]) =>
    Effect.runPromise(
      state.part('userAuxTeam').update((team) => change(team, { invitedUsers: users.map((user) => [user, 0]) })),
    );
  return { sent, close, form, arrive, press };
};

test('after lost responses, resends only the invitations that have not arrived, with the same ids', async () => {
  const { sent, close, form, arrive, press } = setUp('ann@example.com', 'petr@example.com', 'half@');
  await press();
  const [ann, petr] = sent;
  expect(ann!.id).not.toBe(petr!.id);
  expect(form().map(({ problem }) => problem)).toEqual(['Unanswered', 'Unanswered', undefined]);

  await arrive({ ...ann!, id: 'as the server names her' as UserId });
  await press();
  expect(sent.slice(2)).toEqual([petr]);
  expect(form().map(({ email }) => email)).toEqual(['petr@example.com', 'half@']);
  expect(close).not.toHaveBeenCalled();
});

test('does not invite a user again, because that would reset their name', async () => {
  const { sent, form, arrive, press } = setUp('Ann@example.com');
  await arrive({ ...UserInfoSyntax.makeInvitedUser('1' as UserId, 'ann@example.com'), firstName: 'Ann' });
  await press();
  expect(sent).toEqual([]);
  expect(form()[0]).toMatchObject({ problem: 'UserNameConflict' });
});
