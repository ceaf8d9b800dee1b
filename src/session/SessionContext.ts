import type { SourceRef } from '../core/SourceRef';
import type { Effect } from '../effect';
import type { UserId } from '../messages/shared/Ids';
import type { MobileRuntime } from '../services/MobileRuntime';
import type { NoticeService } from '../services/NoticeService';
import type { MainScreenState } from './MainScreenState';

/** What all parts of a session share. */
export interface SessionContext {
  readonly runtime: MobileRuntime;
  /** The signed-in user. */
  readonly userId: UserId;
  readonly state: SourceRef<MainScreenState>;
  /** The notices of this session. They are discarded when it ends, so that the next user never reads them. */
  readonly notices: NoticeService;
  /**
   * Waits until it is known whether a request without a response has succeeded: reconnects, and gives the server time
   * to push the result. Takes at most a minute. Meanwhile, a notice tells the user that there is no response yet.
   */
  readonly untilOutcomeKnown: Effect.Effect<unknown>;
  /**
   * Like `untilOutcomeKnown`, but for dial requests. Always waits 30 seconds: the call may still begin in that time, so
   * the user must not redial yet.
   */
  readonly untilDialTimeout: Effect.Effect<unknown>;
  /** Starts background work, which is interrupted when the session ends. Logs a failure with a message and details. */
  readonly run: (
    work: Effect.Effect<unknown, unknown>,
    failed: string,
    ...about: readonly unknown[]
  ) => Effect.Effect<void>;
}
