import type { SourceRef } from '../core/SourceRef';
import type { Effect } from '../effect';
import type { UserId } from '../messages/shared/Ids';
import type { MobileRuntime } from '../services/MobileRuntime';
import type { Notices } from '../services/Notices';
import type { MainScreenState } from './MainScreenState';

/** What every part of the session works with. */
export interface SessionContext {
  readonly runtime: MobileRuntime;
  /** The signed-in user. */
  readonly userId: UserId;
  readonly state: SourceRef<MainScreenState>;
  /** What is told here goes with the session: the next user must not read it. */
  readonly notices: Notices;
  /**
   * Ends when the service must have told of all that was done before, or nobody should wait any longer. Until then the user
   * reads that there is no answer yet.
   */
  readonly untilKnown: Effect.Effect<unknown>;
  /** The same for a call. One that begins late would be a second one if its user had called again, so they wait longer. */
  readonly untilGivenUp: Effect.Effect<unknown>;
  /** Starts something that ends with the session at the latest. If it fails, the text and what follows it are logged. */
  readonly run: (
    work: Effect.Effect<unknown, unknown>,
    failed: string,
    ...about: readonly unknown[]
  ) => Effect.Effect<void>;
}
