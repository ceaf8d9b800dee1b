import { compareByText } from '../../core/compareByText';
import type { AvatarId, UserId } from '../../messages/shared/Ids';
import type { UserInfo } from '../../messages/user/UserInfo';
import * as UserInfoSyntax from '../../messages/user/UserInfoSyntax';
import type { UserStateInfo } from '../../services/userState/UserStateInfo';
import * as UserStateInfoSyntax from '../../services/userState/UserStateInfoSyntax';
import type { ContactUserListItem } from '../contact/ContactUserListItem';

/** The data needed to list the colleagues to whom a call can be transferred. */
export interface Colleagues {
  readonly users: ReadonlyMap<UserId, UserInfo>;
  readonly currentUserId: UserId;
  /** The avatars that are stored on the device. */
  readonly localAvatarIds: ReadonlySet<AvatarId>;
  /** The users who are in a call on their mobile phone. */
  readonly offHookUserIds: ReadonlySet<UserId>;
}
type Row = Omit<ContactUserListItem, 'selected'>;

const byLastName = compareByText(({ lastName }: UserInfo) => lastName);

/**
 * The colleagues who match the search and can take a call: they are at work, not on the phone and not `marked`.
 * Colleagues in a time-limited state, such as lunch, come last.
 */
export const listFreeColleagues = (
  { users, currentUserId, localAvatarIds, offHookUserIds }: Colleagues,
  states: Iterable<readonly [UserId, UserStateInfo]>,
  searchText?: string,
): readonly Row[] => {
  const matchesSearch = UserInfoSyntax.makeSearchFilter(searchText);
  const free = [...states].flatMap(([userId, userState]) => {
    const party = users.get(userId);
    const isBusy = userState.marked || offHookUserIds.has(userId) || userId === currentUserId;
    return party && !isBusy && matchesSearch(party) ? [{ party, userState }] : [];
  });
  return free
    .sort(
      (a, b) =>
        Number(UserStateInfoSyntax.hasLimit(a.userState)) - Number(UserStateInfoSyntax.hasLimit(b.userState)) ||
        byLastName(a.party, b.party),
    )
    .map(({ party, userState }) => ({
      party,
      userState,
      hasAvatar: UserInfoSyntax.hasStoredAvatar(localAvatarIds, party),
    }));
};
