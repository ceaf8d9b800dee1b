import { isDeepEqual } from '../../src/core/isDeepEqual';
import { isEmail } from '../../src/core/isEmail';
import { UserAuxId, UserId, WorkspaceId } from '../../src/messages/shared/Ids';
import type { UserIn } from '../../src/messages/user/UserIn';
import { UserInfo } from '../../src/messages/user/UserInfo';
import * as UserInfoSyntax from '../../src/messages/user/UserInfoSyntax';
import { pushInvitations, putPerson } from '../changes/putPerson';
import { usageOf } from '../changes/usageOf';
import { type Company, findUserByName } from '../company/company';
import { auxes, ccId, workspaces } from '../company/configuration';
import { newId } from '../company/newId';
import { portrait } from '../company/pictures';
import { everyone } from '../push';
import { download, getOrRefuse, json, noContent, refuse, requireText } from '../reply';
import { path, route } from '../route';

/** Changes the state of a user, and adds the time spent in the previous state to the user's usage. */
const changeUserState = (company: Company, mover: UserInfo, userId: UserId, state: UserIn) => {
  if (userId !== mover.id && !UserInfoSyntax.canManageUsers(mover))
    return refuse(403, 'Only team leaders and administrators may change the state of other users');
  getOrRefuse(company.people, userId, 'user');
  const usage = usageOf(company, userId);
  company.userStates.set(userId, state);
  company.usage.set(userId, usage);
  company.channel.push(everyone, 'UserStateUpdate', {
    __tpe: 'UserStateUpdated',
    userId,
    state,
    auxUsage: usage.aux,
    workspaceUsage: usage.workspace,
  });
  return noContent;
};

const moveToAux = (company: Company, mover: UserInfo, userId: UserId, auxId: UserAuxId) => {
  if (!Object.values(auxes).some(({ id }) => id === auxId)) return refuse(404, 'No such aux state');
  return changeUserState(company, mover, userId, { __tpe: 'Aux', auxId, since: Date.now() });
};
const moveToWorkspace = (company: Company, mover: UserInfo, userId: UserId, workspaceId: WorkspaceId) => {
  if (!Object.values(workspaces).some(({ id }) => id === workspaceId)) return refuse(404, 'No such workspace');
  changeUserState(company, mover, userId, {
    __tpe: 'Workspace',
    workspaceId,
    since: Date.now(),
    status: { __tpe: 'Open' },
  });
  // A user who works in a workspace becomes a member, and so sees its tasks.
  const user = getOrRefuse(company.people, userId, 'user');
  if (![...user.workspaces].some((one) => one.workspaceId === workspaceId)) {
    putPerson(company, { ...user, workspaces: new Set([...user.workspaces, { ccId, workspaceId }]) });
  }
  return noContent;
};

/** The fields that users may not change in their own profile, unless they are team leaders or administrators. */
const managedFields = [
  'roles',
  'permissions',
  'featurePermissions',
  'workspaces',
  'memberOf',
  'skills',
  'deactivated',
] as const satisfies readonly (keyof UserInfo)[];
/** The user's roles that only administrators may grant or revoke. Empty for deactivated users. */
const getAdminManagedRoles = (user: UserInfo | undefined) =>
  new Set(
    [...(user && !user.deactivated ? user.roles : [])].filter((role) => role !== 'User' && role !== 'TeamLeader'),
  );

/** Returns why `person` cannot make this change to a profile, or undefined if they can. New users have no `before`. */
const refusalOf = (person: UserInfo, before: UserInfo | undefined, after: UserInfo) => {
  const isOwn = before?.id === person.id && managedFields.every((right) => isDeepEqual(before[right], after[right]));
  if (!isOwn && !UserInfoSyntax.canManageUsers(person))
    return 'Only team leaders and administrators may change permissions or other users';
  const isHigher = !isDeepEqual(getAdminManagedRoles(before), getAdminManagedRoles(after));
  return isHigher && !person.roles.has('Administrator')
    ? 'Only administrators may grant or revoke this role'
    : undefined;
};

export const users = [
  route({
    method: 'POST',
    path: path`/user`,
    body: UserInfo,
    respond: ({ company, person, body }) => {
      if (!isEmail(body.userName)) return refuse(400, 'The user name must be an e-mail address');
      const existing = findUserByName(company, body.userName);
      const refusal = refusalOf(person, undefined, body);
      if (refusal) return refuse(401, refusal);
      if (existing && !company.invited.has(existing.id)) return refuse(409, 'The user name is already taken');
      const user = { ...body, id: existing?.id ?? newId<'User'>() };
      company.invited.set(user.id, Date.now());
      putPerson(company, user);
      pushInvitations(company);
      return json(UserId, user.id);
    },
  }),
  route({
    method: 'PUT',
    path: path`/user`,
    body: UserInfo,
    respond: ({ company, person, body }) => {
      const before = getOrRefuse(company.people, body.id, 'user');
      const refusal = refusalOf(person, before, body);
      if (refusal) return refuse(401, refusal);
      for (const name of ['firstName', 'lastName'] as const) if (body[name] !== before[name]) requireText(body[name]);
      const namesake = findUserByName(company, body.userName);
      if (namesake && namesake.id !== body.id) return refuse(409, 'The user name is already taken');
      putPerson(company, body);
      if (company.invited.has(body.id)) pushInvitations(company);
      return noContent;
    },
  }),
  route({
    method: 'DELETE',
    path: path`/user/${UserId}/cancel-invite`,
    respond: ({ company, person, pathValues: [userId] }) => {
      getOrRefuse(company.invited, userId, 'invitation');
      const before = getOrRefuse(company.people, userId, 'user');
      const user = { ...before, deactivated: Date.now() };
      const refusal = refusalOf(person, before, user);
      if (refusal) return refuse(401, refusal);
      company.invited.delete(userId);
      company.people.delete(userId);
      company.channel.push(everyone, 'UserAndTeamProfileUpdate', { __tpe: 'UserInfoUpdate', user });
      pushInvitations(company);
      return noContent;
    },
  }),

  route({
    method: 'PUT',
    path: path`/user/aux/${UserAuxId}`,
    respond: ({ company, person, pathValues: [auxId] }) => moveToAux(company, person, person.id, auxId),
  }),
  route({
    method: 'PUT',
    path: path`/user/${UserId}/aux/${UserAuxId}`,
    respond: ({ company, person, pathValues: [userId, auxId] }) => moveToAux(company, person, userId, auxId),
  }),
  route({
    method: 'PUT',
    path: path`/user/ws/${WorkspaceId}/false`,
    respond: ({ company, person, pathValues: [workspaceId] }) =>
      moveToWorkspace(company, person, person.id, workspaceId),
  }),
  route({
    method: 'PUT',
    path: path`/user/${UserId}/ws/${WorkspaceId}/false`,
    respond: ({ company, person, pathValues: [userId, workspaceId] }) =>
      moveToWorkspace(company, person, userId, workspaceId),
  }),

  route({
    method: 'GET',
    path: path`/user/photo/${UserId}`,
    access: 'file',
    respond: ({ company, pathValues: [userId] }) => {
      const { avatar, firstName } = getOrRefuse(company.people, userId, 'user');
      if (!avatar) return refuse(404, 'The user has no picture');
      const number = Number.parseInt(avatar.slice(-8), 16);
      return download({ mimeType: 'image/png', bytes: portrait(number, /[ay]$/.test(firstName)) });
    },
  }),
];
