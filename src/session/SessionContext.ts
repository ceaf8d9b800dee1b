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
   * Reconnects, then waits until the effects of all earlier requests must have been pushed, but at most a minute.
   * Meanwhile, a notice tells the user that there is no response yet.
   */
  readonly untilOutcomeKnown: Effect.Effect<unknown>;
  /**
   * Like `untilOutcomeKnown`, but for dialling, and always waits 30 seconds. If the user could redial earlier, a call that
   * begins late would be a second call.
   */
  readonly untilDialTimeout: Effect.Effect<unknown>;
  /** Starts background work, which is interrupted when the session ends. Logs a failure with `failed` and `about`. */
  readonly run: (
    work: Effect.Effect<unknown, unknown>,
    failed: string,
    ...about: readonly unknown[]
  ) => Effect.Effect<void>;
}
