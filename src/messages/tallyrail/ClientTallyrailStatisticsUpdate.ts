import { array, optional, type Type, taggedUnion, withDefault } from '../../core/Codec';
import { WorkspaceId } from '../shared/Ids';
import { SourceValues } from '../statistics/SourceValues';
import { TallyrailStatisticsComponent } from './TallyrailStatisticsComponent';

/** Push message with the components of the statistics bar, or with new values for them. */
export const ClientTallyrailStatisticsUpdate = taggedUnion('ClientTallyrailStatisticsUpdate', {
  TallyrailStatisticsState: { components: withDefault(array(TallyrailStatisticsComponent), []) },
  TallyrailSourceUpdated: { updated: SourceValues, workspaceId: optional(WorkspaceId) },
});
export type ClientTallyrailStatisticsUpdate = Type<typeof ClientTallyrailStatisticsUpdate>;
