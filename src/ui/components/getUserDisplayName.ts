import type { UserId } from '../../messages/shared/Ids';
import type { UserInfo } from '../../messages/user/UserInfo';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import { Labels } from '../labels/Labels';

/** Returns "Me" for the signed-in user, otherwise the colleague's full name, or undefined for an unknown user. */
export const getUserDisplayName = (
  users: ReadonlyMap<UserId, UserInfo>,
  me: UserId,
  userId: UserId | undefined,
): string | undefined => {
  const user = userId && users.get(userId);
  return userId === me ? Labels.task.me : user && UserInfoSyntax.fullName(user);
};
