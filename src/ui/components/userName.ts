import type { UserId } from '../../messages/shared/Ids';
import type { UserInfo } from '../../messages/user/UserInfo';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import { Labels } from '../labels/Labels';

/** "Me", or the full name of a colleague who is known. */
export const userName = (
  users: ReadonlyMap<UserId, UserInfo>,
  me: UserId,
  userId: UserId | undefined,
): string | undefined => {
  const user = userId && users.get(userId);
  return userId === me ? Labels.task.me : user && UserInfoSyntax.fullName(user);
};
