import type { UserId } from '../../src/messages/shared/Ids';
import type { Company, Usage } from '../company/company';

/** The time (ms) that a user has spent in each aux state and workspace, including the time in the current one. */
export const usageOf = ({ userStates, usage }: Company, userId: UserId): Usage => {
  const { aux, workspace } = usage.get(userId) ?? { aux: new Map(), workspace: new Map() };
  const stay = userStates.get(userId);
  const longer = <Place>(spent: ReadonlyMap<Place, number>, place: Place, since: number) =>
    new Map([...spent, [place, (spent.get(place) ?? 0) + Date.now() - since]]);
  return {
    aux: stay?.__tpe === 'Aux' ? longer(aux, stay.auxId, stay.since) : aux,
    workspace: stay?.__tpe === 'Workspace' ? longer(workspace, stay.workspaceId, stay.since) : workspace,
  };
};
