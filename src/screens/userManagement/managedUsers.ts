import { compareByText } from '../../core/compareByText';
import { memoizePerObject } from '../../core/memoizePerObject';
import type { AvatarId, UserId } from '../../messages/shared/Ids';
import type { UserInfo } from '../../messages/user/UserInfo';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import type { UserManagementItem } from './UserManagementItem';

export interface ManagedUsers {
  readonly users: ReadonlyMap<UserId, UserInfo>;
  /** The avatars that are stored on the device. */
  readonly localAvatarIds: ReadonlySet<AvatarId>;
  /** Users who have not joined yet. */
  readonly invitedUsers: readonly UserInfo[];
}

const byLastName = compareByText(memoizePerObject(({ lastName }: UserInfo) => lastName.toLowerCase()));

/** Lists invited users who have not joined yet, then all other users. Both groups are sorted by last name. */
export const toUserRows = ({ users, localAvatarIds, invitedUsers }: ManagedUsers): readonly UserManagementItem[] => {
  const invited = new Set(invitedUsers.map(({ id }) => id));
  const item =
    (active: boolean) =>
    (user: UserInfo): UserManagementItem => ({
      userId: user.id,
      firstName: user.firstName,
      lastName: user.lastName,
      hasLocalAvatar: UserInfoSyntax.hasStoredAvatar(localAvatarIds, user),
      active,
    });
  // The name in an invitation may be out of date.
  const currentProfiles = invitedUsers.map((user) => users.get(user.id) ?? user);
  return [
    ...currentProfiles.sort(byLastName).map(item(false)),
    ...[...users.values()]
      .filter(({ id }) => !invited.has(id))
      .sort(byLastName)
      .map(item(true)),
  ];
};
