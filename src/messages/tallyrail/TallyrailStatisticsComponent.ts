import {
  array,
  boolean,
  double,
  enumeration,
  optional,
  record,
  type Type,
  taggedUnion,
  text,
  withDefault,
} from '../../core/Codec';
import { type SkillId, WorkspaceId } from '../shared/Ids';
import { QvColor } from '../shared/QvColor';
import { NumericFormat } from '../statistics/NumericFormat';
import { SKeyQueryFilter } from '../statistics/SKeyQueryFilter';
import { StatisticsComputation } from '../statistics/StatisticsComputation';

/** Whether to count the statistics of all users, or only those of the signed-in user. */
const sourceData = withDefault(enumeration('TallyrailStatisticsSource', 'AllUsers', 'CurrentUser'), 'CurrentUser');

const TallyrailComputedItem = record('TallyrailComputedItem', {
  computation: StatisticsComputation,
  icon: text,
  color: QvColor,
  sourceData,
  queryFilter: withDefault(SKeyQueryFilter, { __tpe: 'NoKey' }),
});

/** A component of the statistics bar. */
export const TallyrailStatisticsComponent = taggedUnion('TallyrailStatisticsComponent', {
  TallyrailCounterComponent: {
    label: text,
    items: withDefault(array(TallyrailComputedItem), []),
    format: withDefault(NumericFormat, { __tpe: 'AsIs' }),
    workspaceId: optional(WorkspaceId),
  },
  TallyrailSKeyCounter: {
    label: text,
    computation: StatisticsComputation,
    sourceData,
    queryFilter: withDefault(SKeyQueryFilter, { __tpe: 'Skills', skills: new Set<SkillId>() }),
    format: withDefault(NumericFormat, { __tpe: 'AsIs' }),
    workspaceId: optional(WorkspaceId),
  },
  TallyrailRichCounter: {
    label: text,
    computation: StatisticsComputation,
    sourceData,
    below: optional(double),
    above: optional(double),
    hasPieChart: withDefault(boolean, false),
    valueType: withDefault(NumericFormat, { __tpe: 'AsIs' }),
    queryFilter: withDefault(SKeyQueryFilter, { __tpe: 'NoKey' }),
    workspaceId: optional(WorkspaceId),
  },
});
export type TallyrailStatisticsComponent = Type<typeof TallyrailStatisticsComponent>;
