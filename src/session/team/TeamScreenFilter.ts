import type { SkillId } from '../../messages/shared/Ids';
import { type Editable, emptySelection } from '../Editable';

/** The filters of the team screen's list of colleagues. */
export interface TeamScreenFilter {
  readonly searchText?: string;
  readonly searchOpen: boolean;
  readonly skillFilter: Editable<ReadonlySet<SkillId>>;
}
export const initialTeamScreenFilter: TeamScreenFilter = { searchOpen: false, skillFilter: emptySelection };
