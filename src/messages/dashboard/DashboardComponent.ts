import { array, optional, record, type Type, taggedUnion, text, withDefault } from '../../core/Codec';
import { TeamId, WorkspaceId } from '../shared/Ids';
import { QvColor } from '../shared/QvColor';
import { NumericFormat } from '../statistics/NumericFormat';
import { RichCounter } from '../statistics/RichCounter';
import { SKeyQueryFilter } from '../statistics/SKeyQueryFilter';
import { StatisticsComputation } from '../statistics/StatisticsComputation';

const ComputedItem = record('ComputedItem', {
  computation: StatisticsComputation,
  icon: text,
  color: QvColor,
  label: text,
});

/** Whether a grid of phones shows all users or one team. */
const PhoneGridSettings = taggedUnion('PhoneGridSettings', { DisplayAll: {}, DisplayTeam: { teamId: TeamId } });

export const DashboardComponent = taggedUnion('DashboardComponent', {
  CounterComponent: {
    label: text,
    items: withDefault(array(ComputedItem), []),
    format: withDefault(NumericFormat, { __tpe: 'AsIs' }),
    workspaceId: optional(WorkspaceId),
  },
  SKeyCounter: {
    computation: StatisticsComputation,
    label: text,
    format: withDefault(NumericFormat, { __tpe: 'AsIs' }),
    queryFilter: withDefault(SKeyQueryFilter, { __tpe: 'NoKey' }),
    workspaceId: optional(WorkspaceId),
  },
  PhoneGrid: { displaySetting: withDefault(PhoneGridSettings, { __tpe: 'DisplayAll' }) },
  RichCounter,
});
export type DashboardComponent = Type<typeof DashboardComponent>;
