import { isEmail } from '../../src/core/isEmail';
import { same } from '../../src/core/same';
import { UserAuxId, UserId, WorkspaceId } from '../../src/messages/shared/Ids';
import type { UserIn } from '../../src/messages/user/UserIn';
import { UserInfo } from '../../src/messages/user/UserInfo';
import * as UserInfoSyntax from '../../src/messages/user/UserInfoSyntax';
import { putPerson, tellOfInvitations } from '../changes/putPerson';
import { usageOf } from '../changes/usageOf';
import { type Company, personNamed } from '../company/company';
import { auxes, ccId, workspaces } from '../company/configuration';
import { newId } from '../company/newId';
import { portrait } from '../company/pictures';
import { everyone } from '../push';
import { done, download, json, known, refuse, written } from '../reply';
import { path, route } from '../route';

/** Changes the state of a user, and adds the time spent in the previous state to the user's usage. */
const move = (company: Company, mover: UserInfo, userId: UserId, state: UserIn) => {
  if (userId !== mover.id && !UserInfoSyntax.managesUsers(mover))
    return refuse(403, 'Only team leaders may move others');
  known(company.people, userId, 'user');
  const usage = usageOf(company, userId);
  company.places.set(userId, state);
  company.usage.set(userId, usage);
  company.channel.push(everyone, 'UserStateUpdate', {
    __tpe: 'UserStateUpdated',
    userId,
    state,
    auxUsage: usage.aux,
    workspaceUsage: usage.workspace,
  });
  return done;
};

const toAux = (company: Company, mover: UserInfo, userId: UserId, auxId: UserAuxId) => {
  if (!Object.values(auxes).some(({ id }) => id === auxId)) return refuse(404, 'No such aux state');
  return move(company, mover, userId, { __tpe: 'Aux', auxId, since: Date.now() });
};
const toWorkspace = (company: Company, mover: UserInfo, userId: UserId, workspaceId: WorkspaceId) => {
  if (!Object.values(workspaces).some(({ id }) => id === workspaceId)) return refuse(404, 'No such workspace');
  move(company, mover, userId, { __tpe: 'Workspace', workspaceId, since: Date.now(), status: { __tpe: 'Open' } });
  // A user who works in a workspace becomes a member, and so sees its tasks.
  const user = known(company.people, userId, 'user');
  if (![...user.workspaces].some((one) => one.workspaceId === workspaceId)) {
    putPerson(company, { ...user, workspaces: new Set([...user.workspaces, { ccId, workspaceId }]) });
  }
  return done;
};

/** The fields of a profile that users may not change themselves. */
const rights = [
  'roles',
  'permissions',
  'featurePermissions',
  'workspaces',
  'memberOf',
  'skills',
  'deactivated',
] as const satisfies readonly (keyof UserInfo)[];
/** The roles that only administrators may give and take away. A deactivated user has none. */
const highRoles = (user: UserInfo | undefined) =>
  new Set(
    [...(user && !user.deactivated ? user.roles : [])].filter((role) => role !== 'User' && role !== 'TeamLeader'),
  );

/** Returns why `person` may not make this change to a profile, or undefined if they may. New users have no `before`. */
const refusalOf = (person: UserInfo, before: UserInfo | undefined, after: UserInfo) => {
  const isOwn = before?.id === person.id && rights.every((right) => same(before[right], after[right]));
  if (!isOwn && !UserInfoSyntax.managesUsers(person))
    return 'Only team leaders may change others, and what users may do';
  const isHigher = !same(highRoles(before), highRoles(after));
  return isHigher && !person.roles.has('Administrator') ? 'Only administrators may make or unmake others' : undefined;
};

export const users = [
  route({
    method: 'POST',
    path: path`/user`,
    body: UserInfo,
    answer: ({ company, person, body }) => {
      if (!isEmail(body.userName)) return refuse(400, 'The name of a user is an e-mail address');
      const existing = personNamed(company, body.userName);
      const refusal = refusalOf(person, undefined, body);
      if (refusal) return refuse(401, refusal);
      if (existing && !company.invited.has(existing.id)) return refuse(409, 'There is a user of this name');
      const user = { ...body, id: existing?.id ?? newId<'User'>() };
      company.invited.set(user.id, Date.now());
      putPerson(company, user);
      tellOfInvitations(company);
      return json(UserId, user.id);
    },
  }),
  route({
    method: 'PUT',
    path: path`/user`,
    body: UserInfo,
    answer: ({ company, person, body }) => {
      const before = known(company.people, body.id, 'user');
      const refusal = refusalOf(person, before, body);
      if (refusal) return refuse(401, refusal);
      for (const name of ['firstName', 'lastName'] as const) if (body[name] !== before[name]) written(body[name]);
      const namesake = personNamed(company, body.userName);
      if (namesake && namesake.id !== body.id) return refuse(409, 'There is another user of this name');
      putPerson(company, body);
      if (company.invited.has(body.id)) tellOfInvitations(company);
      return done;
    },
  }),
  route({
    method: 'DELETE',
    path: path`/user/${UserId}/cancel-invite`,
    answer: ({ company, person, at: [userId] }) => {
      known(company.invited, userId, 'invitation');
      const before = known(company.people, userId, 'user');
      const user = { ...before, deactivated: Date.now() };
      const refusal = refusalOf(person, before, user);
      if (refusal) return refuse(401, refusal);
      company.invited.delete(userId);
      company.people.delete(userId);
      company.channel.push(everyone, 'UserAndTeamProfileUpdate', { __tpe: 'UserInfoUpdate', user });
      tellOfInvitations(company);
      return done;
    },
  }),

  route({
    method: 'PUT',
    path: path`/user/aux/${UserAuxId}`,
    answer: ({ company, person, at: [auxId] }) => toAux(company, person, person.id, auxId),
  }),
  route({
    method: 'PUT',
    path: path`/user/${UserId}/aux/${UserAuxId}`,
    answer: ({ company, person, at: [userId, auxId] }) => toAux(company, person, userId, auxId),
  }),
  route({
    method: 'PUT',
    path: path`/user/ws/${WorkspaceId}/false`,
    answer: ({ company, person, at: [workspaceId] }) => toWorkspace(company, person, person.id, workspaceId),
  }),
  route({
    method: 'PUT',
    path: path`/user/${UserId}/ws/${WorkspaceId}/false`,
    answer: ({ company, person, at: [userId, workspaceId] }) => toWorkspace(company, person, userId, workspaceId),
  }),

  route({
    method: 'GET',
    path: path`/user/photo/${UserId}`,
    access: 'file',
    answer: ({ company, at: [userId] }) => {
      const { avatar, firstName } = known(company.people, userId, 'user');
      if (!avatar) return refuse(404, 'The user has no picture');
      const number = Number.parseInt(avatar.slice(-8), 16);
      return download({ mimeType: 'image/png', bytes: portrait(number, /[ay]$/.test(firstName)) });
    },
  }),
];
