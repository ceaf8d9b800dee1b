import type { ReactElement } from 'react';
import { makeSourceRef } from '../src/core/SourceRef';
import { startForGood } from '../src/core/work';
import { Effect } from '../src/effect';
import type { CustomerConfigId, UserId } from '../src/messages/shared/Ids';
import type { MobileRuntime } from '../src/services/MobileRuntime';
import { makeNotices } from '../src/services/Notices';
import { initialMainScreenState, type MainScreenState } from '../src/session/MainScreenState';
import type { Session } from '../src/session/Session';
import { RuntimeContext } from '../src/ui/framework/component';
import { CurrentSession } from '../src/ui/framework/useSessionState';
import { mount } from './mount';

interface Given {
  /** What differs from the state of a session that has just begun. */
  readonly state?: Partial<MainScreenState>;
  /** The services that are asked, as far as the test needs them. */
  readonly runtime?: object;
  readonly userId?: string;
  /** Further parts of the session, such as its feed. */
  readonly session?: object;
}

/** Shows something that stands on the main screen, and yields the session around it. */
export const mountInSession = (element: ReactElement, given: Given = {}): Session => {
  const runtime = { ...given.runtime } as MobileRuntime;
  const state = makeSourceRef({ ...initialMainScreenState('company' as CustomerConfigId, 0), ...given.state });
  const session = {
    state,
    runtime,
    notices: makeNotices(),
    userId: (given.userId ?? 'me') as UserId,
    run: startForGood,
    untilKnown: Effect.never,
    ...given.session,
  } as unknown as Session;
  mount(
    <RuntimeContext value={runtime}>
      <CurrentSession value={session}>{element}</CurrentSession>
    </RuntimeContext>,
  );
  return session;
};
