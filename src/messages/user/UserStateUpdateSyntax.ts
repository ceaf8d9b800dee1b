import type { UserId, WorkspaceId } from '../shared/Ids';
import type { UserIn } from './UserIn';
import * as UserInSyntax from './UserInSyntax';
import type { UserStateUpdate } from './UserStateUpdate';

const stateOf = (update: UserStateUpdate, userId: UserId): UserIn | undefined => {
  switch (update.__tpe) {
    case 'UserStateUpdated':
      return update.userId === userId ? update.state : undefined;
    case 'ActiveUsers':
      return update.userState.get(userId);
    case 'UserSkillOverridden':
      return undefined;
  }
};

/**
 * Returns the open workspace that the user now works in, or `{}` if there is none. Returns undefined if the update does
 * not contain the user's state.
 */
export const openWorkspaceOf = (
  update: UserStateUpdate,
  userId: UserId,
): { readonly workspaceId?: WorkspaceId } | undefined => {
  const state = stateOf(update, userId);
  if (!state) return undefined;
  const workspaceId = UserInSyntax.openWorkspaceId(state);
  return workspaceId ? { workspaceId } : {};
};
