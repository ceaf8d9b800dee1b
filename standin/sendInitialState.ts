import * as UserNotificationTypeSyntax from '../src/messages/feed/UserNotificationTypeSyntax';
import type { UserId } from '../src/messages/shared/Ids';
import * as UserInfoSyntax from '../src/messages/user/UserInfoSyntax';
import { callsOf } from './changes/calls';
import { chatIn, roomInfo, unreadOf } from './changes/chatMessages';
import { invitations } from './changes/putPerson';
import { usageOf } from './changes/usageOf';
import type { Company } from './company/company';
import { auxes, hashTags, region, skills, teams, workspaces } from './company/configuration';
import type { Connection, PushMessages } from './push';

const byId = <Item extends { readonly id: string }>(items: readonly Item[]) =>
  new Map<Item['id'], Item>(items.map((item) => [item.id, item]));

/** A user's group rooms, and the user's private chats with unread messages. */
const messagingState = (company: Company, userId: UserId) => {
  const own = [...company.rooms.values()].filter(({ members }) => members.has(userId));
  const unread = [...company.people.keys()].flatMap((other) => {
    const news = unreadOf(chatIn(company, { __tpe: 'UserPrivateRoom', from: userId, to: other }), userId);
    return news ? [[other, news] as const] : [];
  });
  return {
    __tpe: 'MessagingStateUpdate',
    rooms: new Map(own.map((room) => [room.id, roomInfo(company, room, userId)])),
    privateUnread: new Map(unread),
  } as const;
};

/** Sends a new client the initial state that the app needs. */
export const sendInitialState = (company: Company, connection: Connection) => {
  const { userId } = connection;
  const { people, userStates, gateways, rooms, savedQueries, offHook } = company;
  const usages = [...company.usage.keys()].map((one) => [one, usageOf(company, one)] as const);
  const user = people.get(userId)!;
  const tell = <Name extends keyof PushMessages>(type: Name, message: PushMessages[Name]) =>
    company.channel.push((other) => other === connection, type, message);

  tell('UserAndTeamProfileUpdate', { __tpe: 'UserProfileUpdate', user });
  tell('ConfigurationUpdate', { __tpe: 'RegionUpdate', region });
  tell('ConfigurationUpdate', { __tpe: 'SkillConfigUpdate', skillList: skills });
  tell('ConfigurationUpdate', {
    __tpe: 'AuxConfigUpdate',
    auxList: Object.values(auxes),
    defaultWorkspace: workspaces.care.id,
    workspaces: byId(Object.values(workspaces)),
  });
  tell('ConfigurationUpdate', { __tpe: 'HashTagConfigUpdate', hashTags: new Set(Object.values(hashTags)) });
  tell('UserAndTeamProfileUpdate', { __tpe: 'ActiveTeams', teams: byId(Object.values(teams)) });
  tell('UserAndTeamProfileUpdate', { __tpe: 'ActiveUsers', users: people });
  if (UserInfoSyntax.canManageUsers(user)) tell('UserAndTeamProfileUpdate', invitations(company));

  tell('UserStateUpdate', {
    __tpe: 'ActiveUsers',
    userState: userStates,
    paused: new Map(),
    overridden: new Map(),
    auxUsages: new Map(usages.map(([one, { aux }]) => [one, aux])),
    workspaceUsages: new Map(usages.map(([one, { workspace }]) => [one, workspace])),
  });
  tell('ActiveCallState', { __tpe: 'MobileOffHooks', offHookUsers: offHook });
  for (const call of callsOf(company, userId)) tell('ActiveCallState', call);
  for (const gateway of gateways.values()) tell('GatewayUpdate', gateway);

  tell('ClientMessageUpdate', messagingState(company, userId));
  for (const { id: room, invited, label } of rooms.values()) {
    const invitedBy = invited.get(userId);
    if (invitedBy) tell('ClientMessageUpdate', { __tpe: 'UserInvited', room, userId, invitedBy, label });
  }

  const lastFullAck = company.lastFullAck.get(userId);
  const unseen = company.notifications
    .get(userId)
    ?.filter(({ seen, tpe }) => !seen && !UserNotificationTypeSyntax.isCallStatusProgress(tpe));
  tell('ClientNotification', {
    __tpe: 'UnSeenCountUpdated',
    count: unseen?.length ?? 0,
    ...(lastFullAck && { lastFullAck }),
  });

  for (const query of savedQueries.get(userId) ?? []) {
    tell('TaskQueryNotification', { __tpe: 'SavedTaskQuery', ...query });
  }
  tell('TaskQueryNotification', { __tpe: 'AllSent' }); // the last message, which tests wait for
};
