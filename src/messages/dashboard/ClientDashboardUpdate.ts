import { array, instant, optional, type Type, taggedUnion, text, withDefault } from '../../core/Codec';
import { WorkspaceId } from '../shared/Ids';
import { SourceValues } from '../statistics/SourceValues';
import { DashboardComponent } from './DashboardComponent';

/** Push message with a dashboard's components, or with new values for them. */
export const ClientDashboardUpdate = taggedUnion('ClientDashboardUpdate', {
  DashboardState: { label: text, components: withDefault(array(DashboardComponent), []) },
  SourceUpdated: { at: instant, updated: SourceValues, workspaceId: optional(WorkspaceId) },
});
export type ClientDashboardUpdate = Type<typeof ClientDashboardUpdate>;
