import { startOfDay } from '../core/DateTimeUtil';
import { Logger } from '../core/Logger';
import { follow, makeSourceRef } from '../core/SourceRef';
import { Cause, Clock, Effect, Exit, FiberSet, Scope } from '../effect';
import type { CustomerConfigId, UserId } from '../messages/shared/Ids';
import { StateManager } from '../services/StateManager';
import { makeAvatars } from './Avatars';
import { change } from './change';
import { dispatchPush } from './dispatchPush';
import { followDays } from './followDays';
import { initialMainScreenState } from './MainScreenState';
import { makeNotificationFeed } from './NotificationFeed';
import { keepConnected } from './PushChannel';
import type { PushWorkers } from './PushRow';
import type { SessionContext, SessionRuntime } from './SessionContext';
import { makeTaskList } from './TaskList';

/** What goes on while somebody is signed in: the state of the main screen, and all that keeps it current. */
export interface Session extends PushWorkers {
  /** Ends everything that the session has started. */
  readonly end: Effect.Effect<void>;
  /** Also signs the user out, here and on the phone. */
  readonly signOut: Effect.Effect<void>;
}

interface SignedInUser {
  readonly customerId: CustomerConfigId;
  readonly userId: UserId;
}

export const openSession = (runtime: SessionRuntime, { customerId, userId }: SignedInUser): Effect.Effect<Session> =>
  Effect.gen(function* () {
    const scope = yield* Scope.make();
    const fork = yield* Scope.provide(FiberSet.makeRuntime(), scope);
    const run: SessionContext['run'] = (work, failed, ...about) =>
      Effect.sync(() => {
        fork(
          Effect.catchCause(work, (cause) =>
            Effect.sync(() => {
              if (!Cause.hasInterruptsOnly(cause)) Logger.error(failed, ...about, Cause.squash(cause));
            }),
          ),
        );
      });

    const state = makeSourceRef(initialMainScreenState(customerId, startOfDay(yield* Clock.currentTimeMillis)));
    const context: SessionContext = { runtime, userId, state, run };
    const workers: PushWorkers = {
      ...context,
      feed: makeNotificationFeed(context),
      avatars: makeAvatars(context),
      taskList: makeTaskList(context),
    };

    const keepSkills = follow(runtime.userStates.overriddenSkillsSource, (overriddenSkills) =>
      state.update((held) => change(held, { overriddenSkills })),
    );
    yield* run(keepSkills, 'Failed to follow the skills of users');
    yield* run(followDays(state), 'Failed to follow the days');
    yield* run(
      keepConnected(context, (message) => dispatchPush(workers, message)),
      'Failed to stay connected',
    );

    const end = Scope.close(scope, Exit.void);
    return {
      ...workers,
      end,
      signOut: Effect.ignore(StateManager.logout({ customerId, userId })).pipe(
        Effect.andThen(end),
        Effect.andThen(runtime.httpService.signOut),
      ),
    };
  });
