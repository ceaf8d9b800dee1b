import type { Member } from '../../core/Codec';
import { compareByText } from '../../core/compareByText';
import { HashMap, Option } from '../../effect';
import type { ConfigurationUpdate } from '../../messages/config/ConfigurationUpdate';
import type { SkillId, UserAuxId, UserId, WorkspaceId } from '../../messages/shared/Ids';
import type { UserIn } from '../../messages/user/UserIn';
import * as UserInSyntax from '../../messages/user/UserInSyntax';
import type { UserStateUpdate } from '../../messages/user/UserStateUpdate';
import type { UserState, UserStateData } from './UserStateData';
import type { UserStateInfo } from './UserStateInfo';
import * as UserStateInfoSyntax from './UserStateInfoSyntax';

const findUserState = ({ users }: UserStateData, userId: UserId | undefined) =>
  userId && Option.getOrUndefined(HashMap.get(users, userId));

type StateId = UserAuxId | WorkspaceId;
const stateIdOf = (current: UserIn): StateId => (current.__tpe === 'Aux' ? current.auxId : current.workspaceId);

export const isUserInState = (data: UserStateData, userId: UserId, stateId: StateId): boolean => {
  const current = findUserState(data, userId)?.current;
  return current !== undefined && stateIdOf(current) === stateId;
};

const userFieldsOf = ({ overriddenSkills, marked }: UserStateData, userId: UserId) => {
  const skills = overriddenSkills.get(userId);
  return { marked: marked.has(userId), ...(skills && { overriddenSkills: skills }) };
};

/** Returns undefined if the user's state is unknown, or if the company's configuration does not contain it. */
const makeCurrentInfo = (
  data: UserStateData,
  userId: UserId,
  usage = 0,
  currentStayMs?: number,
): UserStateInfo | undefined => {
  const current = findUserState(data, userId)?.current;
  if (current?.__tpe === 'Aux') {
    const aux = data.auxes.get(current.auxId);
    return aux && UserStateInfoSyntax.auxInfo(aux, usage, userFieldsOf(data, userId), currentStayMs);
  }
  const workspace = current && data.workspaces.get(current.workspaceId);
  return workspace && UserStateInfoSyntax.workspaceInfo(workspace, usage, userFieldsOf(data, userId), current.status);
};

const refreshInfosOf = (data: UserStateData, userIds: Iterable<UserId>): UserStateData => ({
  ...data,
  stateInfos: HashMap.mutate(data.stateInfos, (infos) => {
    for (const userId of userIds) {
      const info = makeCurrentInfo(data, userId);
      if (info) HashMap.set(infos, userId, info);
      else HashMap.remove(infos, userId);
    }
  }),
});
const refreshAllInfos = (data: UserStateData) =>
  refreshInfosOf({ ...data, stateInfos: HashMap.empty() }, HashMap.keys(data.users));

export const setConfiguration = (
  data: UserStateData,
  { auxList, workspaces, defaultWorkspace }: Member<typeof ConfigurationUpdate, 'AuxConfigUpdate'>,
): UserStateData =>
  refreshAllInfos({ ...data, auxes: new Map(auxList.map((aux) => [aux.id, aux])), workspaces, defaultWorkspace });

export const setMarkedUsers = (data: UserStateData, marked: ReadonlySet<UserId>): UserStateData =>
  refreshInfosOf({ ...data, marked }, new Set([...data.marked, ...marked]));

/** Creates the state of a user. If several `usages` contain the same aux state or workspace, the last one wins. */
const makeUserState = (
  current: UserIn | undefined,
  lastChange: number,
  ...usages: readonly (UserState['usage'] | undefined)[]
): UserState => ({
  ...(current && { current }),
  usage: new Map(usages.flatMap((usage) => [...(usage ?? [])])),
  lastChange,
});

export const applyNotification = (data: UserStateData, update: UserStateUpdate, now: number): UserStateData => {
  switch (update.__tpe) {
    case 'UserStateUpdated': {
      const { userId, state, auxUsage, workspaceUsage } = update;
      const user = makeUserState(state, now, findUserState(data, userId)?.usage, auxUsage, workspaceUsage);
      return refreshInfosOf({ ...data, now, users: HashMap.set(data.users, userId, user) }, [userId]);
    }
    case 'UserSkillOverridden': {
      const { userId, overridden } = update;
      const overriddenSkills = new Map(data.overriddenSkills);
      if (overridden) overriddenSkills.set(userId, overridden);
      else overriddenSkills.delete(userId);
      return refreshInfosOf({ ...data, overriddenSkills }, [userId]);
    }
    case 'ActiveUsers': {
      const { userState: current, paused, overridden, auxUsages, workspaceUsages } = update;
      const userIds = new Set([current, paused, auxUsages, workspaceUsages].flatMap((users) => [...users.keys()]));
      const stateOf = (userId: UserId) =>
        makeUserState(current.get(userId), now, auxUsages.get(userId), workspaceUsages.get(userId));
      return refreshAllInfos({
        ...data,
        now,
        users: HashMap.fromIterable([...userIds].map((userId) => [userId, stateOf(userId)])),
        hasAllStates: true,
        overriddenSkills: new Map([...overridden].filter(([userId]) => userIds.has(userId))),
        marked: new Set(),
      });
    }
  }
};

interface StateChoices {
  /** Undefined if the user is in no state, or in one that the company's configuration does not contain. */
  readonly current: UserStateInfo | undefined;
  readonly choices: readonly UserStateInfo[];
}
const byName = compareByText(({ name }: UserStateInfo) => name);
/** Sorts states with a time limit first, then by name. */
const compareInfos = (a: UserStateInfo, b: UserStateInfo) =>
  Number(UserStateInfoSyntax.hasLimit(b)) - Number(UserStateInfoSyntax.hasLimit(a)) || byName(a, b);

/** Returns the user's current state, and all states that the user can choose. */
export const stateChoices = (data: UserStateData, userId: UserId): StateChoices => {
  const { usage, current, lastChange } = findUserState(data, userId) ?? makeUserState(undefined, data.now);
  const currentId = current && stateIdOf(current);
  const timeSpentIn = (stateId: StateId) =>
    (usage.get(stateId) ?? 0) + (stateId === currentId ? data.now - lastChange : 0);
  const info = currentId && makeCurrentInfo(data, userId, timeSpentIn(currentId), data.now - current.since);
  const userFields = userFieldsOf(data, userId);
  const choices = [
    ...[...data.auxes.values()].map((aux) => UserStateInfoSyntax.auxInfo(aux, timeSpentIn(aux.id), userFields)),
    ...[...data.workspaces.values()].map((workspace) =>
      UserStateInfoSyntax.workspaceInfo(workspace, timeSpentIn(workspace.id), userFields),
    ),
  ];
  return { current: info, choices: choices.sort(compareInfos) };
};

/** Returns the skill for the user's outgoing calls, or an empty set if the current state defines none. */
export const outgoingCallSkill = (data: UserStateData, userId: UserId | undefined): ReadonlySet<SkillId> => {
  const current = findUserState(data, userId)?.current;
  const stateConfig =
    current?.__tpe === 'Aux' ? data.auxes.get(current.auxId) : current && data.workspaces.get(current.workspaceId);
  return new Set(stateConfig?.outgoingCallSkill === undefined ? [] : [stateConfig.outgoingCallSkill]);
};

/** Returns the workspace that the user is working in, if it is open. */
export const activeWorkspace = (data: UserStateData, userId: UserId | undefined): WorkspaceId | undefined => {
  const current = findUserState(data, userId)?.current;
  return current && UserInSyntax.openWorkspaceId(current);
};
