import { change, changeIn, put } from '../../core/change';
import { Logger } from '../../core/Logger';
import { Effect } from '../../effect';
import { AddressBookUpdate } from '../../messages/addressbook/AddressBookUpdate';
import { GatewayUpdate } from '../../messages/gateway/GatewayUpdate';
import { UserStateUpdate } from '../../messages/user/UserStateUpdate';
import * as UserStateUpdateSyntax from '../../messages/user/UserStateUpdateSyntax';
import type { Route } from '../../services/navigation/Route';
import { StateManager } from '../../services/StateManager';
import * as MessagingStateSyntax from '../chat/MessagingStateSyntax';
import * as TaskNotificationStateSyntax from '../feed/TaskNotificationStateSyntax';
import * as MainScreenStateSyntax from '../MainScreenStateSyntax';
import * as TaskStateSyntax from '../task/TaskStateSyntax';
import * as UserAuxTeamStateSyntax from '../team/UserAuxTeamStateSyntax';
import { each, forOtherApps, type PushRow, type PushTable, part } from './PushRow';

const typingTimeout = '10 seconds';

const byId = <K, A extends { readonly id: K }>(items: Iterable<A>): ReadonlyMap<A['id'], A> =>
  new Map([...items].map((item) => [item.id, item]));

/** Closes the chat screens of rooms that the user no longer belongs to, wherever they are in the navigation stack. */
const closeLeftRooms: NonNullable<PushRow<unknown>['work']> = ({ runtime }, _, { after }) => {
  const isLeft = (route: Route) => route.__tpe === 'GroupSingle' && !after.messaging.rooms.has(route.roomId);
  return after.navigationState.some(isLeft) ? runtime.navigator.close(isLeft) : Effect.void;
};

/** How the app handles each push message. */
export const pushTable: PushTable = {
  ActiveCallState: {
    ActiveCallInfo: { work: ({ calls }, news) => calls.follow(news) },
    MobileOffHooks: {
      change: part('userAuxTeam', (team, { offHookUsers }) => change(team, { mobileOffHook: offHookUsers })),
    },
    SimpleCall: forOtherApps,
    UserOffHook: forOtherApps,
    InitialUsersOfHook: forOtherApps,
    FullCallInfo: forOtherApps,
  },

  /** Ignored, because `ContactContentUpdate` reports the changes of open contacts. */
  AddressBookUpdate: each(AddressBookUpdate, {}),

  ClientMessageUpdate: {
    MessagePublished: { change: part('messaging', MessagingStateSyntax.messagePublished) },
    MessagingStateUpdate: {
      change: part('messaging', MessagingStateSyntax.messagingStateUpdate),
      work: closeLeftRooms,
    },
    PrivateMessageRead: { change: part('messaging', MessagingStateSyntax.privateMessageRead) },
    RoomMessageRead: { change: part('messaging', MessagingStateSyntax.roomMessageRead) },
    RoomUpdated: { change: part('messaging', MessagingStateSyntax.roomUpdated) },
    UserInvited: { change: part('messaging', MessagingStateSyntax.userInvited) },
    UserSubscriptionChanged: {
      change: part('messaging', MessagingStateSyntax.userSubscriptionChanged),
      work: (workers, pushed, states) =>
        pushed.userId === workers.userId && !pushed.subscribed ? closeLeftRooms(workers, pushed, states) : Effect.void,
    },
    UserTyping: {
      change: part('messaging', MessagingStateSyntax.userTyping),
      work: ({ state }, typist, { before }) => {
        // The loop below already runs for this user.
        if (MessagingStateSyntax.isMarked(before.messaging, typist)) return Effect.void;
        const look = state.part('messaging').modify((messaging) => {
          const after = MessagingStateSyntax.expireTyping(messaging, typist);
          return [after, MessagingStateSyntax.isMarked(after, typist)];
        });
        return Effect.repeat(Effect.andThen(Effect.sleep(typingTimeout), look), { while: (isMarked) => isMarked });
      },
    },
  },

  ClientNotification: {
    UnSeenCountUpdated: {
      change: part('taskNotifications', (feed, { count, lastFullAck }) =>
        change(feed, { unseenCount: count, lastFullAck, isCountedAhead: undefined }),
      ),
    },
    UserClientNotification: {
      change: part('taskNotifications', TaskNotificationStateSyntax.receive),
      work: ({ feed }, notification, { before: { taskNotifications } }) =>
        taskNotifications.loaded || taskNotifications.pages.__tpe === 'Loading'
          ? feed.loadRelated([notification], taskNotifications)
          : feed.loadNewest,
    },
    UserSeenNotification: { change: part('taskNotifications', TaskNotificationStateSyntax.userSeenNotification) },
    CommunicationNotification: forOtherApps,
    TaskDetailSeen: forOtherApps,
  },

  ClientTaskNotification: {
    RemoveFromContact: {
      work: ({ runtime }, { taskId, contact }) =>
        Effect.forEach(contact, (at) => runtime.addressBook.removeFromTaskHistory(taskId, ...at)),
    },
    RemoveFromQuery: { change: part('tasks', TaskStateSyntax.removeFromQuery) },
    TaskCommented: {
      change: part('tasks', TaskStateSyntax.addComment),
      work: ({ runtime }, { comment: { localId } }) => runtime.outgoingFiles.remove(localId),
    },
    TaskCommunicationUpdated: {
      work: ({ runtime }, { taskId, by, update }) =>
        Effect.flatMap(runtime.messenger.conversation(taskId), (conversation) => {
          if (!conversation) return Effect.void;
          switch (update.__tpe) {
            case 'MessageAppended':
              return conversation.queueMessage(update.messageId, update.localId);
            case 'MessageRead':
              return conversation.applyRead(update.messageId, by);
            case 'MessageStateUpdated':
              return conversation.refreshMessage(update.messageId);
            case 'OtherPartyDelivered':
              return conversation.applyDelivered(update.messageId);
            case 'Typing':
              return Effect.void;
          }
        }),
    },
    TaskSubscribed: { change: part('tasks', TaskStateSyntax.taskSubscribed) },
    UpdateTask: {
      change: (state, push) =>
        changeIn(
          changeIn(state, 'tasks', (tasks) => TaskStateSyntax.updateTask(tasks, push)),
          'taskNotifications',
          (feed) => TaskNotificationStateSyntax.updateTask(feed, push.task),
        ),
      work: ({ runtime }, { taskId, task, updateContact }) =>
        Effect.gen(function* () {
          for (const at of updateContact) yield* runtime.addressBook.refreshTaskHistory(task, ...at);
          if (task.result) yield* runtime.messenger.taskClosed(taskId, task.result[1]);
        }),
    },
  },

  CompatibilityTag: {
    UnknownCompatibilityTag: {
      change: part('compatibilityTags', (tags, tag) => [...tags, tag]),
      work: () => Effect.sync(() => Logger.warn('Received unknown compatibility tag')),
    },
  },

  ConfigurationUpdate: {
    AuxConfigUpdate: { work: ({ runtime }, configuration) => runtime.userStates.setConfiguration(configuration) },
    HashTagConfigUpdate: {
      change: part('configuration', (configuration, { hashTags }) =>
        change(configuration, { hashTags: byId(hashTags) }),
      ),
    },
    RegionUpdate: {
      change: part('configuration', (configuration, { region }) => change(configuration, { region })),
    },
    SkillConfigUpdate: {
      change: part('configuration', (configuration, { skillList }) =>
        change(configuration, { skills: byId(skillList) }),
      ),
    },
    TaskAccessUpdate: forOtherApps,
  },

  /** The first message of a connection. Earlier push messages may have been missed, so the app refreshes its data. */
  ConnectionId: {
    ConnectionId: {
      change: (state, { cxId }) =>
        change(state, {
          connectionId: cxId,
          connectionProblem: undefined,
          taskNotifications: TaskNotificationStateSyntax.reset(state.taskNotifications),
          messaging: MessagingStateSyntax.connected(state.messaging),
        }),
      work: ({ runtime, feed, openTasks, chats, calls }) =>
        Effect.gen(function* () {
          yield* calls.dropEnded;
          yield* runtime.addressBook.monitorContacts;
          yield* openTasks.reopen;
          yield* chats.reload;
          yield* feed.loadNewest;
        }),
    },
  },

  ContactContentUpdate: {
    ContactContentUpdate: { work: ({ runtime }, update) => runtime.addressBook.applyContentUpdate(update) },
  },

  GatewayUpdate: each(GatewayUpdate, { change: MainScreenStateSyntax.gatewayUpdate }),

  TaskQueryNotification: {
    AllSent: { change: part('tasks', TaskStateSyntax.allSent) },
    SavedTaskQuery: { change: part('tasks', TaskStateSyntax.savedTaskQuery) },
    SavingQuery: {},
    TaskQueryDeleted: { change: part('tasks', TaskStateSyntax.taskQueryDeleted) },
  },

  UserAndTeamProfileUpdate: {
    ActiveTeams: { change: part('userAuxTeam', (team, { teams }) => change(team, { teams })) },
    ActiveUsers: {
      change: (state, { users }) =>
        changeIn(state, 'userAuxTeam', (team) =>
          change(UserAuxTeamStateSyntax.activeUsers(team, { users }), { toldBy: state.connectionId }),
        ),
      work: ({ avatars }, { users }) => avatars.refresh([...users.values()]),
    },
    InvitedUsers: {
      change: part('userAuxTeam', (team, { invited }) => change(team, { invitedUsers: invited })),
    },
    TeamInfoUpdate: {
      change: part('userAuxTeam', (known, { team }) => changeIn(known, 'teams', (teams) => put(teams, team.id, team))),
    },
    UserInfoUpdate: {
      change: part('userAuxTeam', UserAuxTeamStateSyntax.userInfoUpdate),
      work: ({ avatars }, { user }) => (user.deactivated === undefined ? avatars.refresh([user]) : Effect.void),
    },
    UserProfileUpdate: {
      change: part('userAuxTeam', UserAuxTeamStateSyntax.userInfoUpdate),
      work: ({ state }) =>
        Effect.flatMap(StateManager.appId, (appId) => state.update((main) => change(main, { appId }))),
    },
    UserWorkspaceModified: forOtherApps,
  },

  UserStateUpdate: each(UserStateUpdate, {
    change: part('tasks', (tasks, update, me) => {
      const place = UserStateUpdateSyntax.openWorkspaceOf(update, me);
      return place ? TaskStateSyntax.enterWorkspace(tasks, place.workspaceId) : tasks;
    }),
    work: ({ runtime }, update) => runtime.userStates.applyNotification(update),
  }),

  ApiIntegration: forOtherApps,
  ClientDashboardUpdate: forOtherApps,
  ClientMessengerBotUpdate: forOtherApps,
  ClientStatisticsUpdate: forOtherApps,
  ClientTallyrailStatisticsUpdate: forOtherApps,
  ClientTeamStatisticsUpdate: forOtherApps,
  ClientWorkspaceUpdated: forOtherApps,
  DeviceConfigUpdate: forOtherApps,
  DeviceDetailUpdated: forOtherApps,
  SIPDeviceAvailability: forOtherApps,
  TallyrailStatisticsConfigurationUpdate: forOtherApps,
  UserIdleNotification: forOtherApps,
  UserOffHook: forOtherApps,
  WebRTCEvent: forOtherApps,
};
