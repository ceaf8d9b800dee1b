import { instant, type Type, taggedUnion } from '../../core/Codec';
import { UserId } from '../shared/Ids';

const change = { by: UserId, at: instant };

/** The life-cycle stage of a workspace. */
export const WorkspaceStatus = taggedUnion('WorkspaceStatus', {
  Archived: change,
  Initializing: {},
  Shredded: change,
  Open: {},
  Suspended: change,
});
export type WorkspaceStatus = Type<typeof WorkspaceStatus>;
