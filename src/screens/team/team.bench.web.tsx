import { memo, useState } from 'react';
import { View } from 'react-native';
import { beforeAll, test, vi } from 'vitest';
import { compare } from '../../../test/bench';
import { mount } from '../../../test/mount';
import { makeSourceRef } from '../../core/SourceRef';
import { makeWebSocketService } from '../../core/WebSocketService';
import { startForGood } from '../../core/work';
import { Effect } from '../../effect';
import type { CustomerConfigId, UserAuxId, UserId } from '../../messages/shared/Ids';
import { invited } from '../../messages/user/UserInfoSyntax';
import { build } from '../../services/MobileRuntime';
import { dispatchPush } from '../../session/dispatchPush';
import { initialMainScreenState } from '../../session/MainScreenState';
import type { Session } from '../../session/Session';
import { RuntimeContext } from '../../ui/framework/component';
import { screen } from '../../ui/framework/kinds';
import { CurrentSession } from '../../ui/framework/useSessionState';
import { TeamScreen, teamScreenProps } from './TeamScreen';
import { UserListItem } from './UserListItem';

const idOf = <I extends string>(i: number) => `${String(i).padStart(8, '0')}-0b0a-11f1-8000-0123456789ab` as I;
const auxes = ['Lunch', 'Meeting'].map((label, i) => ({
  id: idOf<UserAuxId>(5000 + i),
  label,
  iconSetId: i + 3,
  hardLimit: false,
  active: true,
}));
const team = Array.from({ length: 1000 }, (_, i) => ({
  ...invited(idOf<UserId>(i), ''),
  firstName: 'Ann',
  lastName: `Baker ${String(i).padStart(3, '0')}`,
}));
const atLunch = new Map(team.map(({ id }) => [id, auxes[0]!.id]));

/** Each moves another one of the first ten colleagues. */
const frames = Array.from({ length: 20 }, (_, i) => {
  const state = { __tpe: 'Aux', auxId: auxes[i < 10 ? 1 : 0]!.id, since: 0 };
  const data = { __tpe: 'UserStateUpdated', userId: idOf((i % 10) + 1), state, auxUsage: {}, workspaceUsage: {} };
  return JSON.stringify({ __tpe: 'UserStateUpdate', data });
});
const framesInTurn = () => {
  let sent = 0;
  return () => frames[sent++ % frames.length]!;
};

/** The app, from its socket to the team screen. Gives the end of the socket where frames arrive. */
const openApp = Effect.gen(function* () {
  const runtime = yield* build;
  const state = makeSourceRef(initialMainScreenState(idOf<CustomerConfigId>(9000), 0));
  yield* state.update((held) => ({
    ...held,
    userAuxTeam: { ...held.userAuxTeam, users: new Map(team.map((user) => [user.id, user])), usersLoaded: true },
  }));
  yield* runtime.userStates.setConfiguration({
    __tpe: 'AuxConfigUpdate',
    auxList: auxes,
    workspaces: new Map(),
    defaultWorkspace: idOf(6000),
  });
  yield* runtime.userStates.applyNotification({
    __tpe: 'ActiveUsers',
    userState: new Map([...atLunch].map(([id, auxId]) => [id, { __tpe: 'Aux', auxId, since: 0 }])),
    paused: new Map(),
    overridden: new Map(),
    auxUsages: new Map(),
    workspaceUsages: new Map(),
  });
  const run: Session['run'] = startForGood;
  const session = { runtime, userId: team[0]!.id, state, run } as Session;

  let arrive = (_frame: string) => {};
  const socket = makeWebSocketService((_url, _protocol, { message }) => {
    arrive = message;
    return Effect.never;
  });
  yield* socket.handle({ onMessage: (message) => dispatchPush(session, message) });
  yield* startForGood(socket.open({ hostName: '', port: 0, secure: false }, ''), 'The socket failed');
  return { runtime, session, arrive };
});

const BareRow = memo(({ name, icon }: { readonly name: string; readonly icon: string }) => (
  <div style={{ display: 'flex', height: 48 }}>
    <img alt="" />
    <span>{name}</span>
    <span>{icon}</span>
  </div>
));
let arriveBare = (_frame: string) => {};
const BareList = () => {
  const [places, setPlaces] = useState<ReadonlyMap<string, string>>(atLunch);
  arriveBare = (frame) => {
    const { userId, state } = JSON.parse(frame).data;
    setPlaces((held) => new Map(held).set(userId, state.auxId));
  };
  return team.map(({ id, firstName, lastName }) => (
    <BareRow key={id} name={`${firstName} ${lastName}`} icon={places.get(id) === auxes[0]!.id ? 'L' : 'M'} />
  ));
};

/** Until the page shows what the frame says. */
const shown = (place: string, frame: string, arrive: (frame: string) => void) =>
  new Promise<void>((resolve) => {
    const observer = new MutationObserver(() => {
      observer.disconnect();
      resolve();
    });
    const options = { subtree: true, childList: true, characterData: true, attributes: true };
    observer.observe(document.getElementById(place)!, options);
    arrive(frame);
  });

const painted = () => new Promise<void>((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

const Team = screen(TeamScreen, teamScreenProps, () => () => Effect.void);
const { runtime, session, arrive } = await Effect.runPromise(openApp);
mount(
  <RuntimeContext value={runtime}>
    <View id="app" style={{ width: 390 }}>
      <CurrentSession value={session}>
        <Team route={{ __tpe: 'Team' }} />
      </CurrentSession>
    </View>
    <div id="bare" style={{ width: 390, overflow: 'auto' }}>
      <BareList />
    </div>
  </RuntimeContext>,
);
// The list goes on for a while with rows beyond the visible ones.
beforeAll(() => Effect.runPromise(Effect.sleep('2 seconds')));

const [counted, ours, bare] = [framesInTurn(), framesInTurn(), framesInTurn()];
test('Rows drawn again', async () => {
  const draws = vi.spyOn(UserListItem.prototype, 'render');
  for (const _ of frames) await shown('app', counted(), arrive);
  console.log(`Rows that one pushed change in a team of 1,000 draws again: ${draws.mock.calls.length / frames.length}`);
  draws.mockRestore();
});
compare(
  'From a pushed frame to the screen in a team of 1,000, to a bare React list',
  () => shown('app', ours(), arrive),
  () => shown('bare', bare(), (frame) => arriveBare(frame)),
  { before: painted },
);
