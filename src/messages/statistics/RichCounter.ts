import { boolean, double, optional, record, type Type, text, tuple, withDefault } from '../../core/Codec';
import { WorkspaceId } from '../shared/Ids';
import { QvColor } from '../shared/QvColor';
import { NumericFormat } from './NumericFormat';
import { SKeyQueryFilter } from './SKeyQueryFilter';
import { StatisticsComputation } from './StatisticsComputation';

/** A counter on a dashboard or in the statistics of a team. */
export const RichCounter = record('RichCounter', {
  label: text,
  computation: StatisticsComputation,
  below: optional(double),
  above: optional(double),
  graphVertical: optional(boolean),
  valueType: withDefault(NumericFormat, { __tpe: 'AsIs' }),
  queryFilter: withDefault(SKeyQueryFilter, { __tpe: 'NoKey' }),
  icon: optional(tuple(text, QvColor)),
  workspaceId: optional(WorkspaceId),
});
export type RichCounter = Type<typeof RichCounter>;
