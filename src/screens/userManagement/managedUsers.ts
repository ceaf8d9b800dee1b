import { byText } from '../../core/byText';
import { onceForEach } from '../../core/onceForEach';
import type { AvatarId, UserId } from '../../messages/shared/Ids';
import type { UserInfo } from '../../messages/user/UserInfo';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import type { UserManagementItem } from './UserManagementItem';

export interface ManagedUsers {
  readonly users: ReadonlyMap<UserId, UserInfo>;
  /** The pictures that lie on this phone. */
  readonly localAvatarIds: ReadonlySet<AvatarId>;
  /** Who has not joined yet. */
  readonly invitedUsers: readonly UserInfo[];
}

const byLastName = byText(onceForEach(({ lastName }: UserInfo) => lastName.toLowerCase()));

/** Everybody once: first those who are only invited, then the others. */
export const managedUsers = ({ users, localAvatarIds, invitedUsers }: ManagedUsers): readonly UserManagementItem[] => {
  const invited = new Set(invitedUsers.map(({ id }) => id));
  const item =
    (active: boolean) =>
    (user: UserInfo): UserManagementItem => ({
      userId: user.id,
      firstName: user.firstName,
      lastName: user.lastName,
      hasLocalAvatar: UserInfoSyntax.hasAvatarIn(localAvatarIds, user),
      active,
    });
  // An invitation may hold the name of before.
  const newest = invitedUsers.map((user) => users.get(user.id) ?? user);
  return [
    ...newest.sort(byLastName).map(item(false)),
    ...[...users.values()]
      .filter(({ id }) => !invited.has(id))
      .sort(byLastName)
      .map(item(true)),
  ];
};
