import { startOfDay } from '../core/DateTimeUtil';
import type { SignedIn } from '../core/HttpService';
import { fetchAhead } from '../core/later';
import { timeToArrive } from '../core/orFound';
import { timeForPush } from '../core/orPushed';
import { follow, makeSourceRef } from '../core/SourceRef';
import { logFailure, startIn } from '../core/work';
import { Clock, Deferred, Effect, Exit, Scope } from '../effect';
import type { MobileRuntime } from '../services/MobileRuntime';
import { makeNotices } from '../services/Notices';
import { sendWaiting } from '../services/outbox/sendWaiting';
import { StateManager } from '../services/StateManager';
import { makeCalls } from './call/Calls';
import { type AnswerInvitation, makeAnswerInvitation } from './chat/answerInvitation';
import { makeChats } from './chat/Chats';
import { makeNotificationFeed } from './feed/NotificationFeed';
import { followDays } from './followDays';
import { informServices } from './informServices';
import { initialMainScreenState } from './MainScreenState';
import { dispatchPush } from './push/dispatchPush';
import { makePushChannel } from './push/PushChannel';
import type { PushWorkers } from './push/PushRow';
import type { SessionContext } from './SessionContext';
import { makeComments } from './task/Comments';
import { makeOpenTasks } from './task/OpenTasks';
import { makeTaskList } from './task/TaskList';
import { makeAvatars } from './team/Avatars';
import { type ChangeProfile, makeChangeProfile } from './team/changeProfile';
import { followFiles } from './writing/followFiles';
import { awaitReturn, beginWith, keepWriting, sendLeft } from './writing/keepWriting';

/** A signed-in user's session: the state of the main screen, and everything that keeps the state current. */
export interface Session extends PushWorkers {
  readonly changeProfile: ChangeProfile;
  readonly answerInvitation: AnswerInvitation;
  /** Reopens the forms that the user was filling in when the app ended, then starts saving unsent content. */
  readonly goOnWriting: Effect.Effect<void>;
  /** Completes when unsent content could not be saved, for example because the device's storage is full. */
  readonly notKept: Effect.Effect<void>;
  /** Stops all background work of the session. */
  readonly end: Effect.Effect<void>;
  /** Ends the session and signs the user out, in the app and in its native module. */
  readonly signOut: Effect.Effect<void>;
}

/** Browsers fetch the code of other screens only after this delay, so that the first screen is quickly usable. */
const timeToDraw = '3 seconds';
/** How long a dialled call may take to begin after the response was lost. */
const timeToBegin = '30 seconds';

export const openSession = (runtime: MobileRuntime, { ccId, userId }: SignedIn): Effect.Effect<Session> =>
  Effect.gen(function* () {
    const scope = yield* Scope.make();
    const run: SessionContext['run'] = (work, failed, ...about) => startIn(scope, work, failed, ...about);

    const initial = initialMainScreenState(ccId, startOfDay(yield* Clock.currentTimeMillis));
    const begun = yield* beginWith(initial, runtime, userId);
    const state = makeSourceRef(begun.state);
    const notices = makeNotices();
    const channel = makePushChannel({ runtime, state }, (message) => dispatchPush(workers, message));
    const told = Effect.andThen(channel.renewed, Effect.sleep(timeForPush));
    const untilKnown = notices.await(Effect.timeoutOption(told, timeToArrive));
    const untilGivenUp = notices.await(Effect.timeoutOption(Effect.andThen(told, Effect.never), timeToBegin));
    const context: SessionContext = { runtime, userId, state, notices, untilKnown, untilGivenUp, run };
    yield* awaitReturn(context);
    yield* informServices(context, scope);
    const comments = makeComments(context);
    const workers: PushWorkers = {
      ...context,
      feed: makeNotificationFeed(context),
      avatars: makeAvatars(context),
      taskList: makeTaskList(context),
      openTasks: makeOpenTasks(context, comments),
      comments,
      chats: makeChats(context),
      calls: makeCalls(context),
    };

    const keepSkills = follow(runtime.userStates.overriddenSkillsSource, (overriddenSkills) =>
      overriddenSkills === state.now().overriddenSkills
        ? Effect.void // setting an unchanged value would still notify all subscribers
        : state.part('overriddenSkills').set(overriddenSkills),
    );
    yield* run(keepSkills, 'Failed to follow the skills of users');
    yield* run(followDays(state), 'Failed to follow the days');
    yield* run(followFiles(context, workers.chats, comments), 'Failed to follow the files on their way');
    const newConnection = Effect.flatMap(state.source.subscribe, ({ next }) => {
      const before = state.now().connectionId;
      return Effect.repeat(next, { while: ({ connectionId = before }) => connectionId === before });
    });
    yield* run(sendWaiting(workers.chats.outbox, newConnection), 'Failed to send messages');
    yield* run(sendWaiting(comments.outbox, newConnection), 'Failed to send comments');
    yield* run(sendWaiting(runtime.addressBook.outbox, newConnection), 'Failed to send notes');
    // No immediate resend after a reconnect: without deduplication, the customer could get a message twice.
    yield* run(sendWaiting(runtime.messenger.outbox), 'Failed to send messages to customers');
    yield* run(workers.taskList.keepCurrent, 'Failed to keep the task list current');
    yield* run(channel.keepConnected, 'Failed to stay connected');

    const { next } = yield* state.source.subscribe;
    const firstScreen = Effect.repeat(next, { until: ({ userAuxTeam }) => userAuxTeam.usersLoaded });
    yield* run(Effect.andThen(firstScreen, Effect.delay(fetchAhead, timeToDraw)), 'Failed to fetch what can wait');

    const { interrupted } = begun;
    const notKept = yield* Deferred.make<void>();
    const goOnWriting = Effect.gen(function* () {
      if (!interrupted) return; // saved content could not be read, and saving would overwrite it
      for (const route of interrupted) yield* logFailure(runtime.navigator.push(route), 'Failed to go on writing');
      yield* keepWriting(context, scope, notKept);
      yield* run(sendLeft(workers), 'Failed to go on with what another window was sending');
    });

    const end = Scope.close(scope, Exit.void);
    return {
      ...workers,
      changeProfile: makeChangeProfile(context, channel),
      answerInvitation: makeAnswerInvitation(context),
      goOnWriting,
      notKept: Deferred.await(notKept),
      end,
      signOut: Effect.ignore(StateManager.logout({ customerId: ccId, userId })).pipe(
        Effect.andThen(end),
        Effect.andThen(runtime.httpService.signOut),
      ),
    };
  });
