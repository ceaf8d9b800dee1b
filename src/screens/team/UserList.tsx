import { HashMap } from '../../effect';
import type { AvatarId, UserId } from '../../messages/shared/Ids';
import type { UserInfo } from '../../messages/user/UserInfo';
import type { TeamScreenFilter } from '../../session/TeamScreenFilter';
import { ListHeader } from '../../ui/components/ListHeader';
import { SourcedComponent } from '../../ui/framework/kinds';
import { Labels } from '../../ui/labels/Labels';
import { SectionList } from '../../ui/native/SectionList';
import { Colors } from '../../ui/style/Colors';
import { UserListItem } from './UserListItem';
import { userGroups } from './userGroups';

export interface UserList {
  readonly users: ReadonlyMap<UserId, UserInfo>;
  readonly filter: TeamScreenFilter;
  /** The pictures that lie on this phone. */
  readonly localAvatarIds: ReadonlySet<AvatarId>;
  readonly currentUserId: UserId;
  /** Who is in a call on their mobile phone. */
  readonly offHookUserIds: ReadonlySet<UserId>;
}

const groupColours = { Available: Colors.green, Busy: Colors.orange, Unavailable: Colors.grayLight };

/** The colleagues, grouped by what they are doing now. */
export const UserList = SourcedComponent<UserList>()({
  displayName: 'UserList',
  source: ({ userStates }) => userStates.userStates,
  render: ({ props: { users, filter, localAvatarIds, currentUserId, offHookUserIds }, value = HashMap.empty() }) => (
    <SectionList
      keyboardDismissMode="interactive"
      keyboardShouldPersistTaps="handled"
      sections={userGroups(users, currentUserId, filter, value).map(({ group, members }) => ({
        key: group,
        meta: group,
        data: members.map(
          ({ user: { id, firstName, lastName, avatar }, info }): UserListItem => ({
            userId: id,
            firstName,
            lastName,
            ...(info && { stateIconKey: info.iconSetId }),
            groupColour: groupColours[group],
            hasLocalAvatar: avatar !== undefined && localAvatarIds.has(avatar),
            offHook: offHookUserIds.has(id),
          }),
        ),
      }))}
      keyExtractor={({ userId }) => userId}
      renderSectionHeader={({ section: { meta, data } }) => (
        <ListHeader title={Labels.team.stateGroupName(meta)} count={data.length} />
      )}
      renderItem={({ item }) => <UserListItem {...item} />}
    />
  ),
});
