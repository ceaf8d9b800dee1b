import { record, type Type } from '../../core/Codec';
import { CustomerConfigId, WorkspaceId } from '../shared/Ids';

export const WorkspaceCoordinates = record('WorkspaceCoordinates', {
  ccId: CustomerConfigId,
  workspaceId: WorkspaceId,
});
export type WorkspaceCoordinates = Type<typeof WorkspaceCoordinates>;
