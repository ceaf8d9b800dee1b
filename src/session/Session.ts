import { requestLifetimeMs } from '../core/confirmByPolling';
import { maxPushDelay } from '../core/confirmByPush';
import { startOfDay } from '../core/DateTimeUtil';
import type { SignedInUser } from '../core/HttpService';
import { preloadModules } from '../core/lazyImport';
import { forEachValue, makeSourceRef, waitUntil } from '../core/SourceRef';
import { catchAndLogFailure, startInScope } from '../core/work';
import { Clock, Deferred, Effect, Exit, Scope } from '../effect';
import type { MobileRuntime } from '../services/MobileRuntime';
import { makeNoticeService } from '../services/NoticeService';
import { sendPendingMessages } from '../services/outbox/sendPendingMessages';
import { StateManager } from '../services/StateManager';
import { makeCalls } from './call/Calls';
import { type AnswerInvitation, makeAnswerInvitation } from './chat/answerInvitation';
import { makeChats } from './chat/Chats';
import * as MessagingStateSyntax from './chat/MessagingStateSyntax';
import { makeNotificationFeed } from './feed/NotificationFeed';
import { keepTodayCurrent } from './keepTodayCurrent';
import { initialMainScreenState } from './MainScreenState';
import { dispatchPush } from './push/dispatchPush';
import { makePushChannel } from './push/PushChannel';
import type { SessionParts } from './push/PushRow';
import type { SessionContext } from './SessionContext';
import { syncLoggedUser } from './syncLoggedUser';
import { makeComments } from './task/Comments';
import { makeOpenTasks } from './task/OpenTasks';
import { makeTaskList } from './task/TaskList';
import { makeAvatars } from './team/Avatars';
import { type ChangeProfile, makeChangeProfile } from './team/changeProfile';
import {
  autosaveUnsentContent,
  rememberSession,
  restoreSession,
  sendForClosedWindows,
} from './writing/saveUnsentContent';
import { syncOutgoingFiles } from './writing/syncOutgoingFiles';

/** A signed-in user's session: the state of the main screen, and everything that keeps the state current. */
export interface Session extends SessionParts {
  readonly changeProfile: ChangeProfile;
  readonly answerInvitation: AnswerInvitation;
  /**
   * Reopens the forms that were unfinished when the app or the previous session ended. From then on, saves unsent
   * content on the device.
   */
  readonly resumeWriting: Effect.Effect<void>;
  /** Waits until saving unsent content fails, for example because the device's storage is full. */
  readonly untilSavingFails: Effect.Effect<void>;
  /** Stops all background work of the session. */
  readonly end: Effect.Effect<void>;
  /** Ends the session and signs the user out, in the app and in its native module. */
  readonly signOut: Effect.Effect<void>;
}

/** Browsers prefetch the code of other screens only after this delay, so that the first screen is quickly usable. */
const codePrefetchDelay = '3 seconds';
/** How long to wait for a call to begin if the response to the dial request was lost. */
const callStartTimeout = '30 seconds';

export const openSession = (runtime: MobileRuntime, { ccId, userId }: SignedInUser): Effect.Effect<Session> =>
  Effect.gen(function* () {
    const scope = yield* Scope.make();
    const run: SessionContext['run'] = (work, failed, ...about) => startInScope(scope, work, failed, ...about);

    const initial = initialMainScreenState(ccId, startOfDay(yield* Clock.currentTimeMillis));
    const restored = yield* restoreSession(initial, runtime, userId);
    const state = makeSourceRef(restored.state);
    const notices = makeNoticeService();
    const channel = makePushChannel({ runtime, state }, (message) => dispatchPush(parts, message));
    const untilChangesPushed = Effect.andThen(channel.reconnect, Effect.sleep(maxPushDelay));
    const untilOutcomeKnown = notices.showWhilePending(Effect.timeoutOption(untilChangesPushed, requestLifetimeMs));
    const untilDialTimeout = notices.showWhilePending(
      Effect.timeoutOption(Effect.andThen(untilChangesPushed, Effect.never), callStartTimeout),
    );
    const context: SessionContext = {
      runtime,
      userId,
      state,
      notices,
      untilOutcomeKnown,
      untilDialTimeout,
      run,
    };
    yield* rememberSession(context);
    yield* syncLoggedUser(context, scope);
    const comments = makeComments(context);
    const parts: SessionParts = {
      ...context,
      feed: makeNotificationFeed(context),
      avatars: makeAvatars(context),
      taskList: makeTaskList(context),
      openTasks: makeOpenTasks(context, comments),
      comments,
      chats: makeChats(context),
      calls: makeCalls(context),
    };

    const syncOverriddenSkills = forEachValue(runtime.userStates.overriddenSkillsSource, (overriddenSkills) =>
      overriddenSkills === state.now().overriddenSkills
        ? Effect.void // setting an unchanged value would still notify all subscribers
        : state.part('overriddenSkills').set(overriddenSkills),
    );
    yield* run(syncOverriddenSkills, 'Failed to update the skills of users');
    yield* run(keepTodayCurrent(state), 'Failed to update the current date');
    yield* run(syncOutgoingFiles(context, parts.chats, comments), 'Failed to track outgoing files');
    const untilReconnected = Effect.suspend(() => {
      const before = state.now().connectionCount;
      return waitUntil(state.source, ({ connectionCount }) => connectionCount > before);
    });
    yield* run(sendPendingMessages(parts.chats.outbox, untilReconnected), 'Failed to send messages');
    yield* run(sendPendingMessages(comments.outbox, untilReconnected), 'Failed to send comments');
    yield* run(sendPendingMessages(runtime.addressBook.outbox, untilReconnected), 'Failed to send notes');
    // Messages to customers are not resent right after a reconnect. The service does not discard duplicates, so a
    // customer could get the same message twice.
    yield* run(sendPendingMessages(runtime.messenger.outbox), 'Failed to send messages to customers');
    yield* run(parts.taskList.keepCurrent, 'Failed to keep the task list up to date');
    yield* run(channel.keepConnected, 'Failed to stay connected');

    const untilUsersLoaded = waitUntil(state.source, ({ userAuxTeam }) => userAuxTeam.usersLoaded);
    yield* run(
      Effect.andThen(untilUsersLoaded, Effect.delay(preloadModules, codePrefetchDelay)),
      'Failed to preload the code of other screens',
    );

    const { screensToReopen } = restored;
    const savingFailed = yield* Deferred.make<void>();
    const resumeWriting = Effect.gen(function* () {
      for (const route of screensToReopen)
        yield* catchAndLogFailure(runtime.navigator.push(route), 'Failed to reopen a screen');
      const { messaging } = state.now();
      // The service may have pushed the user's rooms before the chats reopened.
      const isChatOfLeftRoom = MessagingStateSyntax.isChatOfLeftRoom(messaging);
      if (messaging.rooms.size > 0 && screensToReopen.some(isChatOfLeftRoom))
        yield* runtime.navigator.close(isChatOfLeftRoom);
      yield* autosaveUnsentContent(context, scope, savingFailed);
      yield* run(sendForClosedWindows(parts), 'Failed to send the pending messages of a closed window');
    });

    const end = Scope.close(scope, Exit.void);
    return {
      ...parts,
      changeProfile: makeChangeProfile(context, channel),
      answerInvitation: makeAnswerInvitation(context),
      resumeWriting,
      untilSavingFails: Deferred.await(savingFailed),
      end,
      signOut: Effect.ignore(StateManager.logout({ customerId: ccId, userId })).pipe(
        Effect.andThen(end),
        Effect.andThen(runtime.httpService.signOut),
      ),
    };
  });
