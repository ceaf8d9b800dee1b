import type { ReactNode } from 'react';
import * as UserAuxTeamStateSyntax from '../../session/team/UserAuxTeamStateSyntax';
import { useSessionState } from '../../ui/framework/useSessionState';
import { Labels } from '../../ui/labels/Labels';
import { ListFace } from '../../ui/native/ListFace';

/** Who loses the right to manage users does not see the screen any more. */
export const forManagers =
  <P extends object>(Screen: (props: P) => ReactNode) =>
  (props: P) =>
    useSessionState(({ userAuxTeam }, userId) => UserAuxTeamStateSyntax.mayManageUsers(userAuxTeam, userId)) ? (
      <Screen {...props} />
    ) : (
      <ListFace text={Labels.whatToDo.Forbidden} />
    );
