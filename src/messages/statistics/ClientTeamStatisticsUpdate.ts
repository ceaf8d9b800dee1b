import { array, instant, optional, type Type, taggedUnion, withDefault } from '../../core/Codec';
import { WorkspaceId } from '../shared/Ids';
import { RichCounter } from './RichCounter';
import { SourceValues } from './SourceValues';

/** Push message with the counters of a team's statistics, or with new values for them. */
export const ClientTeamStatisticsUpdate = taggedUnion('ClientTeamStatisticsUpdate', {
  TeamStatisticsState: { components: withDefault(array(RichCounter), []) },
  SourceUpdated: { at: instant, updated: SourceValues, workspaceId: optional(WorkspaceId) },
});
export type ClientTeamStatisticsUpdate = Type<typeof ClientTeamStatisticsUpdate>;
