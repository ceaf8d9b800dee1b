import type { UserAndTeamProfileUpdate } from '../../src/messages/user/UserAndTeamProfileUpdate';
import type { UserInfo } from '../../src/messages/user/UserInfo';
import * as UserInfoSyntax from '../../src/messages/user/UserInfoSyntax';
import type { Company } from '../company/company';
import { clientsOf, everyone } from '../push';

export const invitations = ({ people, invited }: Company): UserAndTeamProfileUpdate => ({
  __tpe: 'InvitedUsers',
  invited: [...invited].map(([userId, at]) => [people.get(userId)!, at] as const),
});
/** Pushes the pending invitations to all users who may manage users. */
export const pushInvitations = (company: Company) =>
  company.channel.push(
    ({ userId }) => UserInfoSyntax.canManageUsers(company.people.get(userId)!),
    'UserAndTeamProfileUpdate',
    invitations(company),
  );

/** Stores a user profile and pushes it to everyone. Disconnects the user if they are deactivated. */
export const putPerson = (company: Company, user: UserInfo) => {
  company.people.set(user.id, user);
  company.channel.push(everyone, 'UserAndTeamProfileUpdate', { __tpe: 'UserInfoUpdate', user });
  company.channel.push(clientsOf(user.id), 'UserAndTeamProfileUpdate', { __tpe: 'UserProfileUpdate', user });
  if (!user.deactivated) return;
  company.userStates.delete(user.id);
  company.channel.disconnect(user.id);
};
