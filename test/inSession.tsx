import type { ReactElement } from 'react';
import { makeSourceRef } from '../src/core/SourceRef';
import { startUnscoped } from '../src/core/work';
import { Effect } from '../src/effect';
import type { CustomerConfigId, UserId } from '../src/messages/shared/Ids';
import type { MobileRuntime } from '../src/services/MobileRuntime';
import { makeNoticeService } from '../src/services/NoticeService';
import { initialMainScreenState, type MainScreenState } from '../src/session/MainScreenState';
import type { Session } from '../src/session/Session';
import { RuntimeContext } from '../src/ui/framework/component';
import { CurrentSession } from '../src/ui/framework/useSessionState';
import { mount } from './mount';

interface SessionOptions {
  /** Differences from the initial state of a session. */
  readonly state?: Partial<MainScreenState>;
  /** The services that the rendered component uses. */
  readonly runtime?: object;
  readonly userId?: string;
  /** Other parts of the session, such as its feed. */
  readonly session?: object;
}

/** Renders an element as a part of the main screen, and returns its session. */
export const mountInSession = (element: ReactElement, options: SessionOptions = {}): Session => {
  const runtime = { ...options.runtime } as MobileRuntime;
  const state = makeSourceRef({ ...initialMainScreenState('company' as CustomerConfigId, 0), ...options.state });
  const session = {
    state,
    runtime,
    notices: makeNoticeService(),
    userId: (options.userId ?? 'me') as UserId,
    run: startUnscoped,
    untilOutcomeKnown: Effect.never,
    ...options.session,
  } as unknown as Session;
  mount(
    <RuntimeContext value={runtime}>
      <CurrentSession value={session}>{element}</CurrentSession>
    </RuntimeContext>,
  );
  return session;
};
