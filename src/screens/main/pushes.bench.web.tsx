import { memo, useState } from 'react';
import { View } from 'react-native';
import { beforeAll, test } from 'vitest';
import { openServer } from '../../../standin/client';
import { compareTimes } from '../../../test/bench';
import { mount } from '../../../test/mount';
import { PlainList } from '../../../test/PlainList';
import { makeScrollStep, measureStepMs, measureStepWorkMs, stepCount } from '../../../test/pageWork';
import { Effect, Redacted } from '../../effect';
import type { UserAuxId, UserId } from '../../messages/shared/Ids';
import { UserInfo } from '../../messages/user/UserInfo';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import { build } from '../../services/MobileRuntime';
import { RuntimeContext } from '../../ui/framework/component';
import { parseLaunchParameters } from './launchParameters';
import { MainScreen } from './MainScreen';
import { signIn } from './signIn';

const idOf = <I extends string>(i: number) => `${String(i).padStart(8, '0')}-0b0a-11f1-8000-0123456789ab` as I;
const aux = (i: number, label: string, limit?: number) => ({
  id: idOf<UserAuxId>(5000 + i),
  label,
  iconSetId: i + 3,
  hardLimit: false,
  active: true,
  ...(limit && { limit }),
});
const [desk, car, lunch] = [aux(0, 'Desk'), aux(1, 'Car'), aux(2, 'Lunch', 3_600_000)];
const team = Array.from({ length: 1000 }, (_, i) => ({
  ...UserInfoSyntax.makeInvitedUser(idOf<UserId>(i), ''),
  firstName: 'Ann',
  lastName: `Baker ${String(i).padStart(3, '0')}`,
}));
const byId = <A,>(of: (user: (typeof team)[number]) => A) =>
  Object.fromEntries(team.map((user) => [user.id, of(user)]));

const frame = (__tpe: string, data: object) => JSON.stringify({ __tpe, data });
const company = [
  frame('ConfigurationUpdate', {
    __tpe: 'AuxConfigUpdate',
    auxList: [desk, car, lunch],
    workspaces: {},
    defaultWorkspace: idOf(6000),
  }),
  frame('UserAndTeamProfileUpdate', { __tpe: 'ActiveUsers', users: byId(UserInfo.write) }),
  frame('UserStateUpdate', {
    __tpe: 'ActiveUsers',
    userState: byId(() => ({ __tpe: 'Aux', auxId: desk.id, since: 0 })),
    paused: {},
    overridden: {},
    auxUsages: {},
    workspaceUsages: {},
  }),
];
/** Creates push messages: ten colleagues change to the first state, one after the other, then to the next state. */
const makeStatePushes = (...auxStates: readonly { readonly id: UserAuxId }[]) => {
  let sent = 0;
  return () => {
    const [user, auxStateIndex] = [sent % 10, Math.floor(sent / 10) % auxStates.length];
    sent++;
    const state = { __tpe: 'Aux', auxId: auxStates[auxStateIndex]!.id, since: 0 };
    const data = { userId: idOf(user + 1), state, auxUsage: {}, workspaceUsage: {}, __tpe: 'UserStateUpdated' };
    return frame('UserStateUpdate', data);
  };
};
const notifications = () => {
  let count = 0;
  return () => frame('ClientNotification', { __tpe: 'UnSeenCountUpdated', count: ++count });
};

const PlainRow = memo(({ name, icon }: { readonly name: string; readonly icon: string }) => (
  <button type="button" style={{ display: 'flex', height: 48, width: '100%' }}>
    <img alt="" />
    <span>{name}</span>
    <span>{icon}</span>
  </button>
));
let receivePlainPush = (_frame: string) => {};
/** The baseline: a plain React page with only the team and the number of unread notifications. */
const PlainTeam = () => {
  const [auxIds, setAuxIds] = useState<ReadonlyMap<string, string>>(() => new Map(team.map(({ id }) => [id, desk.id])));
  const [unread, setUnread] = useState(0);
  receivePlainPush = (text) => {
    const { data } = JSON.parse(text);
    if (data.__tpe === 'UnSeenCountUpdated') setUnread(data.count);
    else setAuxIds((before) => new Map(before).set(data.userId, data.state.auxId));
  };
  return (
    <>
      <h1>{unread}</h1>
      <PlainList
        rows={[false, true].flatMap((busy) => team.filter(({ id }) => (auxIds.get(id) === lunch.id) === busy))}
        renderRow={({ id, firstName, lastName }) => (
          <PlainRow key={id} name={`${firstName} ${lastName}`} icon={auxIds.get(id)!} />
        )}
      />
    </>
  );
};

let receivePush = (_frame: string) => {};
globalThis.WebSocket = class extends WebSocket {
  constructor(...args: ConstructorParameters<typeof WebSocket>) {
    super(...args);
    receivePush = (data) => this.dispatchEvent(new MessageEvent('message', { data }));
  }
};
const settle = () => Effect.runPromise(Effect.sleep('2 seconds'));

beforeAll(async () => {
  const server = await openServer({ fresh: true, sendsInitialState: true });
  const runtime = await Effect.runPromise(build);
  await Effect.runPromise(runtime.httpService.useServers([server]));
  const ann = { userName: 'ann@example.com', password: Redacted.make('welcome') };
  const user = await Effect.runPromise(signIn(runtime, ann));
  mount(
    <RuntimeContext value={runtime}>
      <View id="app" style={{ width: 390 }}>
        <MainScreen {...user} {...parseLaunchParameters({})} signal={() => Effect.void} />
      </View>
      <div id="plain" style={{ width: 390, overflow: 'auto', contain: 'strict' }}>
        <PlainTeam />
      </div>
    </RuntimeContext>,
  );
  await settle();
  for (const part of company) receivePush(part);
  await settle();
});

const rounds = 5;
const cases = [
  ["a colleague's icon changes", () => makeStatePushes(car, desk)],
  ['a colleague moves to another group', () => makeStatePushes(lunch, desk)],
  ['the number of notifications changes', notifications],
] as const;
for (const [title, frames] of cases) {
  const [ours, plain] = [frames(), frames()];
  compareTimes(
    `Updating the page of a team of 1,000 when ${title}, compared to a plain React page`,
    () => measureStepWorkMs(() => receivePush(ours())),
    () => measureStepWorkMs(() => receivePlainPush(plain())),
    { rounds },
  );
  test(`Components rendered when ${title}`, async () => {
    const before = __REACT_DEVTOOLS_GLOBAL_HOOK__.renderCount;
    await measureStepMs(() => receivePush(ours()));
    console.log(
      `Components rendered when ${title}: ${(__REACT_DEVTOOLS_GLOBAL_HOOK__.renderCount - before) / stepCount}`,
    );
  });
}

/** Each call scrolls the list of the app, or of the plain page, down by ten rows. */
const [scrollOurs, scrollPlain] = [makeScrollStep('#app'), makeScrollStep('#plain')];
const [movesOurs, movesPlain] = [makeStatePushes(car, desk), makeStatePushes(car, desk)];
compareTimes(
  'Scrolling through a team of 1,000, compared to a plain list',
  () => measureStepWorkMs(scrollOurs),
  () => measureStepWorkMs(scrollPlain),
  { rounds },
);
compareTimes(
  "Scrolling through a team of 1,000 while a colleague's icon changes, compared to a plain list",
  () => measureStepWorkMs(() => [scrollOurs(), receivePush(movesOurs())]),
  () => measureStepWorkMs(() => [scrollPlain(), receivePlainPush(movesPlain())]),
  { rounds },
);
