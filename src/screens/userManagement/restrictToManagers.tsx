import type { ReactNode } from 'react';
import * as UserAuxTeamStateSyntax from '../../session/team/UserAuxTeamStateSyntax';
import { useSessionState } from '../../ui/framework/useSessionState';
import { Labels } from '../../ui/labels/Labels';
import { ListPlaceholder } from '../../ui/native/list/ListPlaceholder';

/** Hides a screen from users without the right to manage others, even if they lose it while the screen is open. */
export const restrictToManagers =
  <P extends object>(Screen: (props: P) => ReactNode) =>
  (props: P) =>
    useSessionState(({ userAuxTeam }, userId) => UserAuxTeamStateSyntax.canManageUsers(userAuxTeam, userId)) ? (
      <Screen {...props} />
    ) : (
      <ListPlaceholder text={Labels.whatToDo.Forbidden} />
    );
