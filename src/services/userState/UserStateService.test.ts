import * as TestClock from 'effect/testing/TestClock';
import { expect, test } from 'vitest';
import { read } from '../../../test/read';
import type { Id } from '../../core/Id';
import type { Source } from '../../core/SourceRef';
import { Effect, Fiber, HashMap, Option } from '../../effect';
import { ConfigurationUpdate } from '../../messages/config/ConfigurationUpdate';
import type { UserId } from '../../messages/shared/Ids';
import { UserStateUpdate } from '../../messages/user/UserStateUpdate';
import { makeLoggedUser } from '../LoggedUser';
import type { UserStateInfo } from './UserStateInfo';
import * as UserStateInfoSyntax from './UserStateInfoSyntax';
import { makeUserStateService } from './UserStateService';

const id = (n: number) => `${String(n).padStart(8, '0')}-0000-1000-8000-000000000000` as Id<never>;
const [ann, petr, eva, lunch, doctor, sales, support] = [id(1), id(2), id(3), id(11), id(12), id(13), id(14)];
const minutes = (n: number) => n * 60_000;

const configuration = read(ConfigurationUpdate, {
  __tpe: 'AuxConfigUpdate',
  auxList: [
    { id: doctor, label: 'Doctor', iconSetId: 1, outgoingCallSkill: 'private' },
    { id: lunch, label: 'Lunch', iconSetId: 2, limit: minutes(60), leaveLimit: minutes(15) },
  ],
  defaultWorkspace: sales,
  workspaces: {
    [support]: { id: support, name: 'Support', skills: ['it'], iconSetId: 3, active: true },
    [sales]: { id: sales, name: 'Sales', skills: [], iconSetId: 4, active: true, outgoingCallSkill: 'out' },
  },
}) as Parameters<ReturnType<typeof makeUserStateService>['setConfiguration']>[0];
const inLunch = (since = 0) => ({ __tpe: 'Aux', auxId: lunch, since });
const inSales = (status = 'Open') => ({
  ...{ __tpe: 'Workspace', workspaceId: sales, since: 0 },
  status: { __tpe: status, by: ann, at: 0 },
});

const setUp = () => {
  const loggedUser = makeLoggedUser();
  const asked: string[] = [];
  const ask = (what: string) => (user: UserId | undefined, place: string) => {
    asked.push(`${what} ${user ?? 'me'} ${place}`);
    return Effect.fail({ reason: 'Unanswered' as const, message: 'no network' });
  };
  const service = makeUserStateService(loggedUser, { setAux: ask('aux'), setWorkspace: ask('ws') });
  const push = (json: object) => service.applyNotification(read(UserStateUpdate, json));
  const moved = (userId: UserId, state?: object, auxUsage = {}) =>
    push({ __tpe: 'UserStateUpdated', userId, ...(state && { state }), auxUsage, workspaceUsage: {} });
  const activeUsers = (userState: object, more = {}) =>
    push({
      ...{ __tpe: 'ActiveUsers', userState, paused: {}, overridden: {}, auxUsages: {}, workspaceUsages: {} },
      ...more,
    });
  const signIn = loggedUser.update((user) => ({ ...user, user: ann }));
  return { service, loggedUser, asked, push, moved, activeUsers, signIn };
};
const current = <A>(source: Source<A>) => Effect.flatMap(source.subscribe, ({ next }) => next);
const run = <A, E>(effect: Effect.Effect<A, E>) => Effect.runPromise(Effect.provide(effect, TestClock.layer()));

test('shows the state of each user once the configuration contains it', () =>
  run(
    Effect.gen(function* () {
      const { service, push, moved, activeUsers } = setUp();
      const shown = Effect.map(current(service.userStates), (states) =>
        Object.fromEntries([...states!].map(([userId, info]) => [userId, [info.name, info.marked]])),
      );
      expect(yield* current(service.userStates)).toBeUndefined();
      yield* service.stopWaitingForStates;
      expect(yield* shown).toEqual({});
      yield* activeUsers({ [ann]: inLunch(), [petr]: inSales() }, { overridden: { [eva]: ['it'], [ann]: ['it'] } });
      expect(yield* shown).toEqual({});
      yield* service.setConfiguration(configuration);
      expect(yield* shown).toEqual({ [ann]: ['Lunch', false], [petr]: ['Sales', false] });
      expect(yield* current(service.overriddenSkillsSource)).toEqual(new Map([[ann, new Set(['it'])]]));

      yield* service.setMarkedUsers(new Set([ann, eva]));
      yield* moved(eva, { ...inLunch(), auxId: doctor });
      yield* moved(petr);
      yield* push({ __tpe: 'UserSkillOverridden', userId: ann });
      expect(yield* shown).toEqual({ [ann]: ['Lunch', true], [eva]: ['Doctor', true] });
      expect(yield* current(service.overriddenSkillsSource)).toEqual(new Map());
      yield* service.setMarkedUsers(new Set());
      expect(yield* shown).toEqual({ [ann]: ['Lunch', false], [eva]: ['Doctor', false] });

      yield* activeUsers({ [petr]: inLunch() });
      expect(yield* shown).toEqual({ [petr]: ['Lunch', false] });
    }),
  ));

test('replaces only the entry of a user who changes state, and none as time passes', () =>
  run(
    Effect.gen(function* () {
      const { service, moved, activeUsers } = setUp();
      yield* Effect.forkChild(service.keepDurationsCurrent);
      yield* service.setConfiguration(configuration);
      yield* activeUsers(Object.fromEntries(Array.from({ length: 1000 }, (_, n) => [id(100 + n), inSales()])));
      const before = (yield* current(service.userStates))!;
      yield* TestClock.adjust('2 minutes');
      expect(yield* current(service.userStates)).toBe(before);
      yield* moved(id(500), inLunch());
      const after = (yield* current(service.userStates))!;
      const changed = [...after].filter(
        ([userId, info]) => Option.getOrUndefined(HashMap.get(before, userId)) !== info,
      );
      expect(changed.map(([userId, { name }]) => [userId, name])).toEqual([[id(500), 'Lunch']]);
    }),
  ));

test('lists the available states with the time spent or left, starting with those that have a limit', () =>
  run(
    Effect.gen(function* () {
      const { service, loggedUser, moved } = setUp();
      yield* loggedUser.update((user) => ({ ...user, serverClockAheadMs: minutes(4) })); // the device's clock is slow
      yield* Effect.forkChild(service.keepDurationsCurrent);
      const shown = (info: UserStateInfo) => [info.name, info.duration / minutes(1), UserStateInfoSyntax.colour(info)];
      const choices = Effect.map(current(service.stateChoices(ann)), (told) => ({
        current: told.current && shown(told.current),
        choices: told.choices.map(shown),
      }));
      yield* TestClock.setTime(minutes(6));
      yield* moved(ann, inLunch(), { [lunch]: minutes(30), [doctor]: minutes(5) });
      expect(yield* choices).toEqual({ choices: [] });
      yield* service.setConfiguration(configuration);
      yield* TestClock.adjust('10 minutes');
      expect(yield* choices).toEqual({
        current: ['Lunch', -5, 'red'], // 20 minutes at lunch, 5 over the limit; pushed 10 minutes ago
        choices: [
          ['Lunch', 20, 'orange'],
          ['Doctor', 5, 'green'],
          ['Sales', 0, 'green'],
          ['Support', 0, 'green'],
        ],
      });
      yield* moved(ann, { ...inLunch(), auxId: doctor }, { [lunch]: minutes(61) });
      expect((yield* choices).choices[0]).toEqual(['Lunch', -1, 'red']);
    }),
  ));

test("derives the skill for calls and the workspace for tasks from the signed-in user's state", () =>
  run(
    Effect.gen(function* () {
      const { service, moved, signIn } = setUp();
      const now = Effect.all([service.outgoingCallSkill, service.activeWorkspace]);
      yield* service.setConfiguration(configuration);
      yield* moved(ann, inSales());
      expect(yield* now).toEqual([new Set(), undefined]);
      yield* signIn;
      expect(yield* now).toEqual([new Set(['out']), sales]);
      yield* moved(ann, inSales('Suspended'));
      expect(yield* now).toEqual([new Set(['out']), undefined]);
      yield* moved(ann, { ...inLunch(), auxId: doctor });
      expect(yield* now).toEqual([new Set(['private']), undefined]);
      yield* service.reset;
      expect(yield* now).toEqual([new Set(), undefined]);
    }),
  ));

test('changes a state only when the user is signed in, and checks the pushed state after a lost response', () =>
  run(
    Effect.gen(function* () {
      const { service, asked, moved, signIn } = setUp();
      const inTime = Effect.sleep('3 seconds');
      yield* service.setAux(ann, lunch, inTime);
      yield* signIn;
      yield* moved(ann, inLunch());
      yield* service.setAux(ann, lunch, inTime);
      const unanswered = yield* Effect.forkChild(Effect.flip(service.setWorkspace(petr, sales, inTime)));
      yield* TestClock.adjust('3 seconds');
      expect(yield* Fiber.join(unanswered)).toMatchObject({ reason: 'Unanswered' });
      expect(asked).toEqual([`aux me ${lunch}`, `ws ${petr} ${sales}`]);
    }),
  ));
