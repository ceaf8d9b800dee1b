import { change, changeField, withEntry } from '../../core/change';
import { maxPushDelay } from '../../core/confirmByPush';
import { Logger } from '../../core/Logger';
import { Effect } from '../../effect';
import { AddressBookUpdate } from '../../messages/addressbook/AddressBookUpdate';
import { GatewayUpdate } from '../../messages/gateway/GatewayUpdate';
import { UserStateUpdate } from '../../messages/user/UserStateUpdate';
import * as UserStateUpdateSyntax from '../../messages/user/UserStateUpdateSyntax';
import * as MessagingStateSyntax from '../chat/MessagingStateSyntax';
import * as TaskNotificationStateSyntax from '../feed/TaskNotificationStateSyntax';
import * as MainScreenStateSyntax from '../MainScreenStateSyntax';
import * as TaskStateSyntax from '../task/TaskStateSyntax';
import * as UserAuxTeamStateSyntax from '../team/UserAuxTeamStateSyntax';
import { makeFieldUpdater, type PushRow, type PushTable, rowForAllMembers, unusedPush } from './PushRow';

const typingTimeout = '10 seconds';

const indexById = <K, A extends { readonly id: K }>(items: Iterable<A>): ReadonlyMap<A['id'], A> =>
  new Map([...items].map((item) => [item.id, item]));

/** Closes the chat screens of rooms that the user no longer belongs to, wherever they are in the navigation stack. */
const closeChatsOfLeftRooms: NonNullable<PushRow<unknown>['work']> = ({ runtime }, _, { after }) => {
  const isChatOfLeftRoom = MessagingStateSyntax.isChatOfLeftRoom(after.messaging);
  return after.navigationState.some(isChatOfLeftRoom) ? runtime.navigator.close(isChatOfLeftRoom) : Effect.void;
};

/** How the app handles each push message. */
export const pushTable: PushTable = {
  ActiveCallState: {
    ActiveCallInfo: { work: ({ calls }, news) => calls.applyPush(news) },
    MobileOffHooks: {
      change: makeFieldUpdater('userAuxTeam', (team, { offHookUsers }) =>
        change(team, { mobileOffHook: offHookUsers }),
      ),
    },
    SimpleCall: unusedPush,
    UserOffHook: unusedPush,
    InitialUsersOfHook: unusedPush,
    FullCallInfo: unusedPush,
  },

  /** Ignored, because `ContactContentUpdate` reports the changes of open contacts. */
  AddressBookUpdate: rowForAllMembers(AddressBookUpdate, {}),

  ClientMessageUpdate: {
    MessagePublished: { change: makeFieldUpdater('messaging', MessagingStateSyntax.addPublishedMessage) },
    MessagingStateUpdate: {
      change: makeFieldUpdater('messaging', MessagingStateSyntax.applySnapshot),
      work: closeChatsOfLeftRooms,
    },
    PrivateMessageRead: { change: makeFieldUpdater('messaging', MessagingStateSyntax.applyPrivateRead) },
    RoomMessageRead: { change: makeFieldUpdater('messaging', MessagingStateSyntax.applyRoomRead) },
    RoomUpdated: { change: makeFieldUpdater('messaging', MessagingStateSyntax.updateRoom) },
    UserInvited: { change: makeFieldUpdater('messaging', MessagingStateSyntax.addInvitation) },
    UserSubscriptionChanged: {
      change: makeFieldUpdater('messaging', MessagingStateSyntax.changeMembership),
      work: (parts, pushed, states) =>
        pushed.userId === parts.userId && !pushed.subscribed
          ? closeChatsOfLeftRooms(parts, pushed, states)
          : Effect.void,
    },
    UserTyping: {
      change: makeFieldUpdater('messaging', MessagingStateSyntax.markTyping),
      work: ({ state }, typist, { before }) => {
        // The loop below already runs for this user.
        if (MessagingStateSyntax.hasTypingMark(before.messaging, typist)) return Effect.void;
        const expireMark = state.part('messaging').modify((messaging) => {
          const after = MessagingStateSyntax.expireTyping(messaging, typist);
          return [after, MessagingStateSyntax.hasTypingMark(after, typist)];
        });
        return Effect.repeat(Effect.andThen(Effect.sleep(typingTimeout), expireMark), {
          while: (isMarked) => isMarked,
        });
      },
    },
  },

  ClientNotification: {
    UnSeenCountUpdated: {
      change: makeFieldUpdater('taskNotifications', (feed, { count, lastFullAck }) =>
        change(feed, { unseenCount: count, lastFullAck, isCountIncomplete: undefined }),
      ),
    },
    UserClientNotification: {
      change: makeFieldUpdater('taskNotifications', TaskNotificationStateSyntax.addPushed),
      work: ({ feed }, notification, { before: { taskNotifications } }) =>
        taskNotifications.loaded || taskNotifications.pages.__tpe === 'Loading'
          ? feed.loadRelated([notification], taskNotifications)
          : feed.loadNewest,
    },
    UserSeenNotification: {
      change: makeFieldUpdater('taskNotifications', TaskNotificationStateSyntax.markSeen),
    },
    CommunicationNotification: unusedPush,
    TaskDetailSeen: unusedPush,
  },

  ClientTaskNotification: {
    RemoveFromContact: {
      work: ({ runtime }, { taskId, contact }) =>
        Effect.forEach(contact, (at) => runtime.addressBook.removeFromTaskHistory(taskId, ...at)),
    },
    RemoveFromQuery: { change: makeFieldUpdater('tasks', TaskStateSyntax.removeFromQuery) },
    TaskCommented: {
      change: makeFieldUpdater('tasks', TaskStateSyntax.addComment),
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
    TaskSubscribed: { change: makeFieldUpdater('tasks', TaskStateSyntax.updateSubscriber) },
    UpdateTask: {
      change: (state, push) =>
        changeField(
          changeField(state, 'tasks', (tasks) => TaskStateSyntax.updateTask(tasks, push)),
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
      change: makeFieldUpdater('compatibilityTags', (tags, tag) => [...tags, tag]),
      work: () => Effect.sync(() => Logger.warn('Received unknown compatibility tag')),
    },
  },

  ConfigurationUpdate: {
    AuxConfigUpdate: { work: ({ runtime }, configuration) => runtime.userStates.setConfiguration(configuration) },
    HashTagConfigUpdate: {
      change: makeFieldUpdater('configuration', (configuration, { hashTags }) =>
        change(configuration, { hashTags: indexById(hashTags) }),
      ),
    },
    RegionUpdate: {
      change: makeFieldUpdater('configuration', (configuration, { region }) => change(configuration, { region })),
    },
    SkillConfigUpdate: {
      change: makeFieldUpdater('configuration', (configuration, { skillList }) =>
        change(configuration, { skills: indexById(skillList) }),
      ),
    },
    TaskAccessUpdate: unusedPush,
  },

  /**
   * One of the first messages of each connection. Push messages may have been missed before, so the app refreshes its
   * data.
   */
  ConnectionId: {
    ConnectionId: {
      change: (state, { cxId }) =>
        change(state, {
          connectionId: cxId,
          connectionProblem: undefined,
          taskNotifications: TaskNotificationStateSyntax.markOutdated(state.taskNotifications),
          messaging: MessagingStateSyntax.markMessagesMissed(state.messaging),
        }),
      work: ({ runtime, feed, taskList, openTasks, chats, calls }) =>
        Effect.gen(function* () {
          yield* taskList.reload;
          yield* calls.removeEndedCalls;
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

  GatewayUpdate: rowForAllMembers(GatewayUpdate, { change: MainScreenStateSyntax.applyGatewayUpdate }),

  TaskQueryNotification: {
    AllSent: { change: makeFieldUpdater('tasks', TaskStateSyntax.markQueriesReceived) },
    SavedTaskQuery: { change: makeFieldUpdater('tasks', TaskStateSyntax.storeSavedQuery) },
    SavingQuery: {},
    TaskQueryDeleted: { change: makeFieldUpdater('tasks', TaskStateSyntax.removeSavedQuery) },
  },

  UserAndTeamProfileUpdate: {
    ActiveTeams: { change: makeFieldUpdater('userAuxTeam', (team, { teams }) => change(team, { teams })) },
    ActiveUsers: {
      change: (state, push) =>
        change(state, {
          userAuxTeam: UserAuxTeamStateSyntax.mergeActiveUsers(state.userAuxTeam, push),
          usersConnection: state.connectionCount,
        }),
      work: ({ runtime, run, avatars }, _, { after }) => {
        const stopWaiting = Effect.delay(runtime.userStates.stopWaitingForStates, maxPushDelay);
        return Effect.andThen(
          run(stopWaiting, 'Failed to show the users without their states'),
          // Includes the users of earlier messages: the server may send the users in several parts.
          avatars.refreshAll([...after.userAuxTeam.users.values()]),
        );
      },
    },
    InvitedUsers: {
      change: makeFieldUpdater('userAuxTeam', (team, { invited }) => change(team, { invitedUsers: invited })),
    },
    TeamInfoUpdate: {
      change: makeFieldUpdater('userAuxTeam', (known, { team }) =>
        changeField(known, 'teams', (teams) => withEntry(teams, team.id, team)),
      ),
    },
    UserInfoUpdate: {
      change: makeFieldUpdater('userAuxTeam', UserAuxTeamStateSyntax.updateUser),
      work: ({ avatars }, { user }) => (user.deactivated === undefined ? avatars.refresh([user]) : Effect.void),
    },
    UserProfileUpdate: {
      change: makeFieldUpdater('userAuxTeam', UserAuxTeamStateSyntax.updateUser),
      work: ({ calls }) => calls.readPushAddress,
    },
    UserWorkspaceModified: unusedPush,
  },

  UserStateUpdate: rowForAllMembers(UserStateUpdate, {
    change: makeFieldUpdater('tasks', (tasks, update, me) => {
      const workspace = UserStateUpdateSyntax.openWorkspaceOf(update, me);
      return workspace ? TaskStateSyntax.enterWorkspace(tasks, workspace.workspaceId) : tasks;
    }),
    work: ({ runtime }, update) => runtime.userStates.applyNotification(update),
  }),

  ApiIntegration: unusedPush,
  ClientDashboardUpdate: unusedPush,
  ClientMessengerBotUpdate: unusedPush,
  ClientStatisticsUpdate: unusedPush,
  ClientTallyrailStatisticsUpdate: unusedPush,
  ClientTeamStatisticsUpdate: unusedPush,
  ClientWorkspaceUpdated: unusedPush,
  DeviceConfigUpdate: unusedPush,
  DeviceDetailUpdated: unusedPush,
  SIPDeviceAvailability: unusedPush,
  TallyrailStatisticsConfigurationUpdate: unusedPush,
  UserIdleNotification: unusedPush,
  UserOffHook: unusedPush,
  WebRTCEvent: unusedPush,
};
